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
  /** The list's name for screen readers. */
  readonly label?: string;
  readonly rows: readonly Row[];
  readonly keyOf: (row: Row) => string;
  /** Renders a row. Must depend on the row alone: a row that is equal to its last version is not rendered again. */
  readonly draw: (row: Row) => ReactElement;
  /** Headings stay at the top while their rows scroll by. */
  readonly isHeading?: (row: Row) => boolean;
  /** As in a chat, opens at the end and follows new rows unless the user scrolled up. Older pages load at the top. */
  readonly newestLast?: boolean;
  /** Reuses the views of rows that scroll away. Much faster, but only for rows without state, source and mount hook. */
  readonly recycle?: boolean;
  /** The approximate height of a row. */
  readonly rowHeight?: number;
  /** The index of the row at which the list opens, if not the first. */
  readonly startAt?: number;
  /** When this value changes, the list scrolls back to the top, or to the end with `newestLast`. */
  readonly topFor?: unknown;
  /** The user's search text. If there is one, screen readers announce the number of results. */
  readonly searchText?: string | undefined;
  /** The rows are still the results of an earlier search. */
  readonly isOutdated?: boolean;
  /** Which rows count as search results. By default, all except headings. */
  readonly isFound?: (row: Row) => boolean;
  /** The loading state of a list that comes in pages. By default, the list is complete. */
  readonly pages?: Pages;
  /** Shown if the list is complete but has no rows. */
  readonly empty?: ListFace;
  /** Loads the next page. Called for an empty list, near the last loaded row, and to retry after a failure. */
  readonly onMore?: () => Action;
  /** How far ahead older pages load while the user scrolls up from the newest row, in list heights. */
  readonly readAhead?: number;
  /** The parts of the text that screen readers announce when the row arrives at the end of the open list. */
  readonly spoken?: (row: Row) => readonly (string | undefined)[];
  /** The key of the row that counts as the newest. Unsent messages may follow it. */
  readonly lastKey?: string | undefined;
  /** Called once for each newest row, as soon as the row is on the screen. */
  readonly onLastSeen?: () => Action;
}

/** If more rows than this arrive at once, such as after a reconnect, none is announced. The user has to read them. */
const mostSpoken = 20;

/** Announces rows that are added below known ones. What arrives while the list is covered is not announced. */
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

/** How long the user must stop typing before the results are announced, in milliseconds. */
const pause = 1_000;

/** Announces the number of results once per search, when the user has stopped typing and the results are there. */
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

/** A list that renders only the rows near the visible part, loads further pages, and explains why it is empty. */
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

/** Shown in place of the next page: a loader, or an error with a button to retry. */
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

/** Calls `onLastSeen` once for each newest row, as soon as the row is on the screen. */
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

/** Whether the list follows new rows at the end. False while the user has scrolled up to older ones. */
const useFollowsEnd = (list: ListRef, newestLast: boolean) => {
  const [follows, setFollows] = useState(true);
  useEffect(() => {
    if (newestLast) return list.current?.getState().listen('isFollowingEnd', setFollows);
  }, [list, newestLast]);
  return follows;
};

/** Whether a new row has arrived at the end since the user scrolled up. */
const useNewBelow = (follows: boolean, lastKey: string) => {
  const seen = useRef(lastKey);
  if (follows) seen.current = lastKey;
  return seen.current !== lastKey;
};

/** Scrolls to the top, or to the end with `newestLast`, whenever `topFor` changes. */
const useWayToTop = (list: ListRef, topFor: unknown, newestLast: boolean) => {
  const mounted = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls only when `topFor` changes
  useLayoutEffect(() => {
    const at = { animated: false };
    if (mounted.current)
      void (newestLast ? list.current?.scrollToEnd(at) : list.current?.scrollToOffset({ offset: 0, ...at }));
    mounted.current = true;
  }, [topFor]);
};

/**
 * Keeps the visible rows in place when rows change above them. At the top, the list shows new rows instead. Only a row
 * that kept one of its neighbours serves as the anchor, because the list must not follow a row that moved elsewhere.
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
  /** There are more pages, and none is loading. */
  readonly canAsk: boolean;
  readonly ask: () => void;
  readonly newestLast: boolean;
  readonly threshold: number;
}
/** Loads another page if the user reached the end while a page was loading, or if the page did not fill the view. */
const useNextPage = (list: ListRef, { rows, canAsk, ask, newestLast, threshold }: Asking) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again after each page
  useEffect(() => {
    if (!canAsk) return;
    // The list knows its new height only one frame later.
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
/** Renders a row again only if it changed by value, because each update of the state creates new row objects. */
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
  // Rows do not change while the list is hidden: browsers give it no size then, so new rows would get a height of 0,
  // and React would abort due to endless updates. Nor do they change until a list that opens at its end has found its
  // initial position, or it would stay blank for long.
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
  // With a new `renderItem`, the list would forget the heights that it has measured.
  const drawNow = useLatest(draw);
  const renderItem = useCallback(
    ({ item }: { readonly item: Row }) => (
      <Drawn row={item} labels={Labels} draw={() => asRow(drawNow.current(item))} />
    ),
    [drawNow],
  );

  // Loads pages far ahead only while the user scrolls back.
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
        // Renders all rows again when the language or time zone changes.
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

/** The distance from the end at which the next page loads, in list heights. */
const nearEnd = 0.9;

const styles = StyleSheet.create({
  // Keeps rows that are focused by keyboard clear of the heading above them.
  list: { flex: 1, outlineOffset: -2, ...({ scrollPaddingTop: Dimensions.space32 } as object) },
  loader: { padding: Dimensions.space16 },
  /** Keeps its height when the loader disappears, so that the rows below stay in place. */
  above: { minHeight: 56, justifyContent: 'center' },
  newBelow: { minHeight: Dimensions.target },
});
