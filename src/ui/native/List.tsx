import { LegendList, type LegendListRef } from '@legendapp/list/react-native';
import {
  memo,
  type ReactElement,
  type RefObject,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { complete, type Pages } from '../../core/Pages';
import { same } from '../../core/same';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { Shown } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { notLoaded } from './faces';
import { ListFace } from './ListFace';
import { Loading } from './Loading';
import { asRow, listKeyboard } from './listKeyboard';
import { QvLoader } from './QvLoader';
import { say } from './say';
import { TouchableOpacity } from './TouchableOpacity';
import { useLatest } from './useLatest';

export interface List<Row> extends Pick<ListFace, 'dark'> {
  /** Its name for screen readers. */
  readonly label?: string;
  readonly rows: readonly Row[];
  readonly keyOf: (row: Row) => string;
  /** Depends on the row alone: one that is equal to the last of its key is not drawn again. */
  readonly draw: (row: Row) => ReactElement;
  /** Headings stay at the top while their rows pass. */
  readonly isHeading?: (row: Row) => boolean;
  /** As in a chat: opens at the end, and stays there while the reader is there. More rows come at the top. */
  readonly newestLast?: boolean;
  /** Views that leave the screen get new rows: much cheaper, but only for rows without state, source or mount hook. */
  readonly recycle?: boolean;
  /** About how high a row is. */
  readonly rowHeight?: number;
  /** The place of the row at which it opens, if that is not the first. */
  readonly startAt?: number;
  /** Each new value leads back to the top, or to the newest row at the end. */
  readonly topFor?: unknown;
  /** What its user searches for there. It is said how much that has found. */
  readonly searchText?: string | undefined;
  /** The rows were found for something else. */
  readonly isOutdated?: boolean;
  /** Which rows count as found, if not all but the headings. */
  readonly isFound?: (row: Row) => boolean;
  /** How much there is of it; without it, all. */
  readonly pages?: Pages;
  /** For when there are no rows and none will come. */
  readonly empty?: ListFace;
  /** Asks for the next page: at the start, near the end, and again after a failure. */
  readonly onMore?: () => Action;
  /** How far above who reads back from the newest row the pages are to be there already, in heights of the list. */
  readonly readAhead?: number;
  /** What is said, in parts, of a row that comes at the end while the list is open. */
  readonly spoken?: (row: Row) => readonly (string | undefined)[];
  /** Which row counts as the last one. Below it may stand what was not sent. */
  readonly lastKey?: string | undefined;
  /** For each of them, once it is on the screen. */
  readonly onLastSeen?: () => Action;
}

/** More that comes at once was missed, and is left to be read. */
const mostSpoken = 20;

/** New is what comes below a row that was there already. It opens anew when it was covered. */
const useSpokenRows = <Row,>({ rows, keyOf, spoken, pages = complete }: List<Row>) => {
  const shown = useContext(Shown);
  const known = useRef<ReadonlySet<string>>(undefined);
  useEffect(() => {
    if (!spoken) return;
    const before = known.current;
    const isOpen = shown && (rows.length > 0 || pages.__tpe === 'Complete');
    known.current = isOpen ? new Set(rows.map(keyOf)) : undefined;
    if (!isOpen || !before) return;
    let isBelow = before.size === 0;
    for (const row of rows.slice(-mostSpoken - 1)) {
      const wasThere = before.has(keyOf(row));
      const parts = isBelow && !wasThere ? spoken(row).filter(Boolean) : [];
      if (parts.length > 0) say(parts.join(', '));
      isBelow ||= wasThere;
    }
  }, [rows, pages, shown, keyOf, spoken]);
};

/** Who types a search goes on sooner than this, in milliseconds. */
const pause = 1_000;

/** Says once for each search what it has found, when its user pauses and the answer is there. */
const useSpokenResult = <Row,>({ rows, pages = complete, empty, searchText, isOutdated, ...list }: List<Row>) => {
  const { isHeading, isFound = (row) => !isHeading?.(row) } = list;
  const shown = useContext(Shown);
  const said = useRef<string>(undefined);
  const count = searchText ? rows.filter(isFound).length : 0;
  const isThere = !isOutdated && (count > 0 ? pages.__tpe !== 'Loading' : pages.__tpe === 'Complete');
  const result = count > 0 ? Labels.list.found(count, pages.__tpe === 'Complete') : empty?.text;
  useEffect(() => {
    if (!searchText) said.current = undefined;
    if (!searchText || !shown || !isThere || !result || said.current === searchText) return;
    const timer = setTimeout(() => {
      said.current = searchText;
      say(result);
    }, pause);
    return () => clearTimeout(timer);
  }, [shown, searchText, isThere, result]);
};

/** Draws only the rows near the visible part, whatever their heights, and says why there are none. */
export const List = <Row,>(props: List<Row>) => {
  const { rows, pages = complete, empty, dark, searchText, onMore } = props;
  const state = pages.__tpe;
  const none = rows.length === 0;
  const latest = useLatest(onMore);
  const ask = useCallback(() => {
    if (latest.current) run(latest.current(), 'Failed loading more: ');
  }, [latest]);
  useEffect(() => {
    if (none && state === 'More') ask();
  }, [none, state, ask]);
  useSpokenRows(props);
  useSpokenResult(props);

  if (!none) return <Rows {...props} pages={pages} ask={ask} />;
  if (pages.__tpe === 'Failed') return <ListFace {...notLoaded(pages.failure, onMore)} dark={dark} />;
  if (state === 'Complete')
    return empty ? <ListFace {...empty} dark={dark} isSaid={Boolean(searchText)} /> : <View style={Container.fill} />;
  return <Loading />;
};

/** Stands where the next page will come. */
const NextPage = ({ pages, dark, onMore }: Pick<List<never>, 'dark' | 'onMore'> & { readonly pages: Pages }) => {
  if (pages.__tpe === 'Loading') {
    return (
      <View style={[Container.centered, styles.loader]}>
        <QvLoader {...QvLoader.blue} />
      </View>
    );
  }
  return pages.__tpe === 'Failed' && onMore ? <ListFace {...notLoaded(pages.failure, onMore)} dark={dark} /> : null;
};

type ListRef = RefObject<LegendListRef | null>;

/** Tells once for each last row that it is on the screen. */
const useLastSeen = (list: ListRef, lastKey?: string, onLastSeen?: () => Action) => {
  const shown = useContext(Shown);
  const told = useRef<string>(undefined);
  const latest = useLatest(onLastSeen);
  useEffect(() => {
    const at = shown && latest.current && list.current?.getState();
    if (!at) return;
    const look = (isAtEnd: boolean) => {
      if (!isAtEnd || told.current === lastKey) return;
      told.current = lastKey;
      run(latest.current!(), 'Failed to tell what is on the screen');
    };
    look(at.isAtEnd);
    return at.listen('isAtEnd', look);
  }, [list, shown, lastKey, latest]);
};

/** Whether who reads goes along with what comes at the end, or has turned to what came before. */
const useFollowsEnd = (list: ListRef, newestLast: boolean) => {
  const [follows, setFollows] = useState(true);
  useEffect(() => {
    if (newestLast) return list.current?.getState().listen('isFollowingEnd', setFollows);
  }, [list, newestLast]);
  return follows;
};

/** Whether a row has come at the end since the reader turned away from there. */
const useNewBelow = (follows: boolean, lastKey: string) => {
  const seen = useRef(lastKey);
  if (follows) seen.current = lastKey;
  return seen.current !== lastKey;
};

/** Leads to the top, or to the newest row at the end, with each new value. */
const useWayToTop = (list: ListRef, topFor: unknown, newestLast: boolean) => {
  const mounted = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new value is what counts
  useLayoutEffect(() => {
    const at = { animated: false };
    if (mounted.current)
      void (newestLast ? list.current?.scrollToEnd(at) : list.current?.scrollToOffset({ offset: 0, ...at }));
    mounted.current = true;
  }, [topFor]);
};

/**
 * What is read stays where it is; who is at the top stays there, and sees what is new. A row that went elsewhere has new
 * neighbours, and must not take the reader along.
 */
const useKeptPlace = <Row,>(list: ListRef, rows: readonly Row[], keyOf: List<Row>['keyOf'], newestLast: boolean) => {
  const before = useRef(rows);
  useLayoutEffect(() => {
    before.current = rows;
  });
  return useMemo(() => {
    const keyAt = (all: readonly Row[], index: number) => all[index] && keyOf(all[index]);
    const stayed = (row: Row, index: number, all: readonly Row[]) => {
      if (!newestLast && (list.current?.getState().scroll ?? 0) <= 0) return false;
      const key = keyOf(row);
      const was = before.current.findIndex((one) => keyOf(one) === key);
      return [-1, 1].some((step) => keyAt(before.current, was + step) === keyAt(all, index + step));
    };
    return { data: true, size: true, shouldRestorePosition: stayed };
  }, [list, keyOf, newestLast]);
};

interface Asking {
  readonly rows: readonly unknown[];
  /** There are more pages, and none is on its way. */
  readonly canAsk: boolean;
  readonly ask: () => void;
  readonly newestLast: boolean;
  readonly threshold: number;
}
/** The end may have been reached while a page was on its way, or the page was shorter than the window. */
const useNextPage = (list: ListRef, { rows, canAsk, ask, newestLast, threshold }: Asking) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked at after each page
  useEffect(() => {
    if (!canAsk) return;
    // The list knows its new height one frame later.
    let look = requestAnimationFrame(() => {
      look = requestAnimationFrame(() => {
        const at = list.current?.getState();
        if (newestLast ? at?.isNearStart : at?.isNearEnd) ask();
      });
    });
    return () => cancelAnimationFrame(look);
  }, [canAsk, rows, ask, newestLast, threshold]);

interface Drawn {
  readonly row: unknown;
  readonly labels: typeof Labels;
  readonly draw: () => ReactElement;
}
/** Rows are made anew each time. Only one that differs from what is on the screen is drawn again. */
const Drawn = memo(
  ({ draw }: Drawn) => draw(),
  (before, now) => before.labels === now.labels && same(before.row, now.row),
);

const Rows = <Row,>({
  label,
  rows: newest,
  keyOf,
  draw,
  isHeading,
  newestLast = false,
  recycle = false,
  rowHeight = Dimensions.space48,
  startAt = 0,
  topFor,
  pages,
  dark,
  onMore,
  readAhead = nearEnd,
  lastKey,
  onLastSeen,
  ask,
}: List<Row> & { readonly pages: Pages; readonly ask: () => void }) => {
  // In a browser a covered list has no size: new rows would count as 0 high, and React would give up in a loop.
  // And one that opens at its end would stay blank for long if its rows changed before it has found its place.
  const [placed, setPlaced] = useState(!newestLast);
  const latest = useRef(newest);
  if (useContext(Shown) && placed) latest.current = newest;
  const rows = latest.current;

  const list = useRef<LegendListRef>(null);
  useWayToTop(list, topFor, newestLast);
  const keptPlace = useKeptPlace(list, rows, keyOf, newestLast);
  const headings = useMemo(
    () => isHeading && rows.flatMap((row, index) => (isHeading(row) ? [index] : [])),
    [rows, isHeading],
  );
  // A new function would make the list forget the heights it knows.
  const drawNow = useLatest(draw);
  const renderItem = useCallback(
    ({ item }: { readonly item: Row }) => (
      <Drawn row={item} labels={Labels} draw={() => asRow(drawNow.current(item))} />
    ),
    [drawNow],
  );

  // Reads ahead only for who reads back.
  const follows = useFollowsEnd(list, newestLast);
  const threshold = follows ? nearEnd : readAhead;
  const isNewBelow = useNewBelow(follows, lastKey ?? keyOf(rows.at(-1)!));
  const canAsk = pages.__tpe === 'More';
  const reached = () => {
    if (canAsk) ask();
  };
  useNextPage(list, { rows, canAsk, ask, newestLast, threshold });
  useLastSeen(list, lastKey, onLastSeen);

  const next = <NextPage pages={pages} dark={dark} {...(onMore && { onMore })} />;
  return (
    <>
      <LegendList
        ref={list}
        {...(label !== undefined && { 'aria-label': label })}
        {...listKeyboard(newestLast)}
        data={rows}
        keyExtractor={keyOf}
        renderItem={renderItem}
        recycleItems={recycle}
        // Another language or time zone draws all rows again.
        extraData={Labels}
        estimatedItemSize={rowHeight}
        {...(startAt > 0 && { initialScrollIndex: { index: startAt, viewPosition: 0.5 } })}
        maintainVisibleContentPosition={keptPlace}
        {...(headings &&
          isHeading && { stickyHeaderIndices: headings, getItemType: (row: Row) => String(isHeading(row)) })}
        {...(newestLast
          ? {
              alignItemsAtEnd: true,
              initialScrollAtEnd: true,
              onReady: () => setPlaced(true),
              maintainScrollAtEnd: { animated: false },
              ListHeaderComponent: <View style={styles.above}>{next}</View>,
              onStartReached: reached,
              onStartReachedThreshold: threshold,
            }
          : { ListFooterComponent: next, onEndReached: reached, onEndReachedThreshold: threshold })}
        style={styles.list}
      />
      {isNewBelow && (
        <View role="status">
          <TouchableOpacity
            onPress={() => Effect.sync(() => void list.current?.scrollToEnd({ animated: false }))}
            style={[Container.centered, styles.newBelow]}
          >
            <Text style={Container.link}>{Labels.list.newBelow}</Text>
          </TouchableOpacity>
        </View>
      )}
    </>
  );
};

/** How far from the end more are asked for, in heights of the list. */
const nearEnd = 0.9;

const styles = StyleSheet.create({
  // Rows that are reached by key stay clear of the heading above them.
  list: { flex: 1, outlineOffset: -2, ...({ scrollPaddingTop: Dimensions.space32 } as object) },
  loader: { padding: Dimensions.space16 },
  /** Keeps its room when the loader goes, so that what is below stays where it is. */
  above: { minHeight: 56, justifyContent: 'center' },
  newBelow: { minHeight: Dimensions.target },
});
