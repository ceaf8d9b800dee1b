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
import type { Notice, NoticeService } from '../../services/NoticeService';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import { SourcedComponent } from '../framework/kinds';
import { InteractiveContext, VisibleContext } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

/** Cuts a title to 80 characters. The name of a task can be pages long, and would fill the screen. */
const shortenTitle = (title: string) => title.replace(/^(.{80}).+$/su, '$1…');

export const getNoticeText = ({ text = Labels.noAnswer.yet, title }: Notice) =>
  title ? `${text} (${shortenTitle(title)})` : text;

interface NoticePlacement {
  readonly notices: NoticeService;
  /** The distance between notices and the top of the area. If undefined, notices appear at the bottom. */
  readonly top?: number | undefined;
}
interface NoticeBanner extends NoticePlacement {
  /** The `targetScreen` of each notice that already existed when the user came to this screen. */
  readonly earlierTargetScreens: readonly Route[];
}
const NoticeBanner = SourcedComponent<NoticeBanner>()({
  displayName: 'Notice',
  source: (_, { notices }) => notices.source,
  render: ({ props: { notices, top, earlierTargetScreens }, value: all = [] }) => {
    const notice = all.at(-1);
    if (!notice) return null;
    // A new notice covers the top of the screen, because moving the content would disturb the user. If the notice is
    // still there on the next screen, that screen moves its content down to make room. Screens with tabs (`top` > 0) do
    // not, because their tabs would move.
    const hasOwnSpace =
      top === 0 &&
      all.some(({ targetScreen }) => targetScreen && earlierTargetScreens.some(matchesRoute(targetScreen)));
    const isOverlay = top !== undefined && !hasOwnSpace;
    const text = getNoticeText(notice);
    const { open, targetScreen } = notice;
    const { open: openLabel, close } = Labels.iconButtons;
    const closeIcon = <Icon glyph={Icons.close} style={styles.icon} />;
    return (
      <View style={[styles.line, isOverlay && [styles.over, { top }]]}>
        <TouchableOpacity
          aria-label={`${text} ${open ? openLabel : close}`}
          onPress={() => Effect.andThen(targetScreen ? Effect.void : notices.dismissVisible, open ?? Effect.void)}
          style={styles.notice}
        >
          <Text style={styles.text}>{text}</Text>
          {open ? <Text style={styles.open}>{openLabel}</Text> : closeIcon}
        </TouchableOpacity>
        {open && targetScreen && (
          <TouchableOpacity
            aria-label={close}
            onPress={() => notices.dismissVisible}
            style={[Container.centered, styles.close]}
          >
            {closeIcon}
          </TouchableOpacity>
        )}
      </View>
    );
  },
});

const VisibleNotice = (placement: NoticePlacement) => {
  const [earlierRoutes] = useState(() => placement.notices.now().flatMap(({ targetScreen }) => targetScreen ?? []));
  return <NoticeBanner {...placement} earlierTargetScreens={earlierRoutes} />;
};
const NoticeIfVisible = (placement: NoticePlacement) => {
  const shown = useContext(VisibleContext);
  const inFront = useContext(InteractiveContext);
  return shown && inFront && <VisibleNotice {...placement} />;
};

/**
 * Connects each `BelowNotice` to the surrounding `NoticeArea`. While there is a visible `BelowNotice`, the area itself
 * shows no notices.
 */
const NoticeAreaContext = createContext<
  { readonly notices: NoticeService; readonly setVisibleBelowCount: Dispatch<SetStateAction<number>> } | undefined
>(undefined);

/**
 * Shows notices on a screen or in a drawer. If there is a visible `BelowNotice`, they appear above its buttons,
 * otherwise at `top` or at the bottom. A notice at the bottom shortens the scrolling content instead of covering it.
 */
export const NoticeArea = ({ notices, top, children }: NoticePlacement & { readonly children?: ReactNode }) => {
  const [visibleBelowCount, setVisibleBelowCount] = useState(0);
  const notice = visibleBelowCount === 0 && <NoticeIfVisible notices={notices} top={top} />;
  return (
    <NoticeAreaContext value={useMemo(() => ({ notices, setVisibleBelowCount }), [notices])}>
      {top !== undefined && notice}
      {children}
      {top === undefined && notice}
    </NoticeAreaContext>
  );
};

/**
 * Wraps the buttons at the bottom of a screen or drawer, and shows notices directly above them. In this position, a
 * notice covers no buttons, and rarely the content that the user has just changed.
 */
export const BelowNotice = ({ children }: { readonly children?: ReactNode }) => {
  const area = useContext(NoticeAreaContext);
  const setVisibleBelowCount = area?.setVisibleBelowCount;
  const isSeen = [useContext(VisibleContext), useContext(InteractiveContext)].every(Boolean);
  useLayoutEffect(() => {
    if (!isSeen || !setVisibleBelowCount) return;
    setVisibleBelowCount((below) => below + 1);
    return () => setVisibleBelowCount((below) => below - 1);
  }, [isSeen, setVisibleBelowCount]);
  return (
    <View style={styles.below}>
      {area && <NoticeIfVisible notices={area.notices} />}
      <NoticeAreaContext value={undefined}>{children}</NoticeAreaContext>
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
    minHeight: Dimensions.minTouchSize,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: Dimensions.space8,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.standard,
  },
  close: { width: Dimensions.minTouchSize },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 180, color: Colors.white, fontSize: FontSize.size15 },
  open: { color: Colors.white, fontSize: FontSize.size15, fontWeight: 'bold' },
  icon: { color: Colors.white, fontSize: FontSize.size20 },
});
