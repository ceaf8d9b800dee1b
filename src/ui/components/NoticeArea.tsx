import {
  createContext,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useContext,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { Notice, Notices } from '../../services/Notices';
import { type Route, sameAs } from '../../services/navigation/Route';
import { SourcedComponent } from '../framework/kinds';
import { InFront, Shown } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

/** Cuts a title to 80 characters. The name of a task can be pages long, and would fill the screen. */
const short = (title: string) => title.replace(/^(.{80}).+$/su, '$1…');

export const noticeText = ({ text = Labels.noAnswer.yet, title }: Notice) =>
  title ? `${text} (${short(title)})` : text;

interface Place {
  readonly notices: Notices;
  /** Shows notices over the content, at this distance from the top of the area. If undefined, at the bottom. */
  readonly top?: number | undefined;
}
interface Line extends Place {
  /** The `until` routes of the notices that were already there when the area came into view. */
  readonly before: readonly Route[];
}
const Line = SourcedComponent<Line>()({
  displayName: 'Notice',
  source: (_, { notices }) => notices.source,
  render: ({ props: { notices, top, before }, value: all = [] }) => {
    const notice = all.at(-1);
    if (!notice) return null;
    // A new notice covers content instead of moving what the user is reading. A notice that stays across screens would
    // cover the top of each of them, so the next screen makes room for it, unless there are tabs that would move.
    const hasRoom = top === 0 && all.some(({ until }) => until && before.some(sameAs(until)));
    const isOver = top !== undefined && !hasRoom;
    const text = noticeText(notice);
    const { open, until } = notice;
    const { open: toOpen, close } = Labels.iconButtons;
    const cross = <Icon glyph={Icons.close} style={styles.icon} />;
    return (
      <View style={[styles.line, isOver && [styles.over, { top }]]}>
        <TouchableOpacity
          aria-label={`${text} ${open ? toOpen : close}`}
          onPress={() => Effect.andThen(until ? Effect.void : notices.clear, open ?? Effect.void)}
          style={styles.notice}
        >
          <Text style={styles.text}>{text}</Text>
          {open ? <Text style={styles.open}>{toOpen}</Text> : cross}
        </TouchableOpacity>
        {open && until && (
          <TouchableOpacity aria-label={close} onPress={() => notices.clear} style={[Container.centered, styles.close]}>
            {cross}
          </TouchableOpacity>
        )}
      </View>
    );
  },
});

const InView = (place: Place) => {
  const [before] = useState(() => place.notices.now().flatMap(({ until }) => until ?? []));
  return <Line {...place} before={before} />;
};
const Placed = (place: Place) => {
  const shown = useContext(Shown);
  const inFront = useContext(InFront);
  return shown && inFront && <InView {...place} />;
};

/** The surrounding `NoticeArea`. With `count`, each visible `BelowNotice` adds itself to the area's counter. */
const Area = createContext<{ readonly notices: Notices; readonly count: Dispatch<SetStateAction<number>> } | undefined>(
  undefined,
);

/**
 * Shows notices on a screen or in a drawer: above the visible `BelowNotice` if there is one, otherwise at `top` or at
 * the bottom. A notice at the bottom shrinks the scrolling content, so nothing moves and everything can be reached.
 */
export const NoticeArea = ({ notices, top, children }: Place & { readonly children?: ReactNode }) => {
  const [below, count] = useState(0);
  const placed = below === 0 && <Placed notices={notices} top={top} />;
  return (
    <Area value={useMemo(() => ({ notices, count }), [notices])}>
      {top !== undefined && placed}
      {children}
      {top === undefined && placed}
    </Area>
  );
};

/**
 * Wraps the buttons at the bottom of an area, and shows notices directly above them. A notice there covers no button,
 * and rarely hides what has just changed.
 */
export const BelowNotice = ({ children }: { readonly children?: ReactNode }) => {
  const area = useContext(Area);
  const count = area?.count;
  const isSeen = [useContext(Shown), useContext(InFront)].every(Boolean);
  useLayoutEffect(() => {
    if (!isSeen || !count) return;
    count((below) => below + 1);
    return () => count((below) => below - 1);
  }, [isSeen, count]);
  return (
    <View style={styles.below}>
      {area && <Placed notices={area.notices} />}
      <Area value={undefined}>{children}</Area>
    </View>
  );
};

const styles = StyleSheet.create({
  over: { position: 'absolute', left: 0, right: 0, zIndex: 1 },
  below: { flexShrink: 1 },
  line: {
    flexDirection: 'row',
    // Separates the notice from a drawer, which is dark as well.
    borderColor: Colors.grayDark,
    borderTopWidth: Dimensions.space1,
    borderBottomWidth: Dimensions.space1,
    backgroundColor: Colors.grayBlack,
  },
  notice: {
    flex: 1,
    minHeight: Dimensions.target,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: Dimensions.space8,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.standard,
  },
  close: { width: Dimensions.target },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 180, color: Colors.white, fontSize: FontSize.size15 },
  open: { color: Colors.white, fontSize: FontSize.size15, fontWeight: 'bold' },
  icon: { color: Colors.white, fontSize: FontSize.size20 },
});
