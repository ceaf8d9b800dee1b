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
import { isDeepEqual } from '../../core/isDeepEqual';
import { completePages, type PagesState } from '../../core/Pages';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { VisibleContext } from '../framework/useSessionState';
import { Labels } from '../labels/Labels';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { announce } from './announce';
import { ListPlaceholder } from './ListPlaceholder';
import { Loading } from './Loading';
import { getListKeyboardProps, markRow } from './listKeyboard';
import { makeLoadErrorPlaceholder } from './placeholders';
import { QvLoader } from './QvLoader';
import { TouchableOpacity } from './TouchableOpacity';
import { useLatest } from './useLatest';

export interface List<Row> extends Pick<ListPlaceholder, 'dark'> {
  /** The list's name for screen readers. */
  readonly label?: string;
  readonly rows: readonly Row[];
  readonly keyOf: (row: Row) => string;
  /** Renders a row. Must depend on the row alone: a row that is equal to its last version is not rendered again. */
  readonly renderRow: (row: Row) => ReactElement;
  /** Headings stay at the top while their rows scroll by. */
  readonly isHeading?: (row: Row) => boolean;
  /** As in a chat, opens at the end and follows new rows unless the user scrolled up. Older pages load at the top. */
  readonly newestLast?: boolean;
  /** Reuses the views of rows that scroll away. Much faster, but only for rows without state, source and mount hook. */
  readonly recycleRows?: boolean;
  /** The approximate height of a row. */
  readonly rowHeight?: number;
  /** The index of the row at which the list opens, if not the first. */
  readonly initialIndex?: number;
  /** When this value changes, the list scrolls back to the top, or to the end with `newestLast`. */
  readonly scrollResetKey?: unknown;
  /** The user's search text. If there is one, screen readers announce the number of results. */
  readonly searchText?: string | undefined;
  /** The rows are still the results of an earlier search. */
  readonly isOutdated?: boolean;
  /** Which rows count as search results. By default, all except headings. */
  readonly isSearchResult?: (row: Row) => boolean;
  /** The loading state of a list that comes in pages. By default, the list is complete. */
  readonly pages?: PagesState;
  /** Shown if the list is complete but has no rows. */
  readonly empty?: ListPlaceholder;
  /** Loads the next page. Called for an empty list, near the last loaded row, and to retry after a failure. */
  readonly onLoadMore?: () => Action;
  /** How far ahead older pages load while the user scrolls up from the newest row, in list heights. */
  readonly prefetchDistance?: number;
  /** The parts of the text that screen readers announce when the row arrives at the end of the open list. */
  readonly getAnnouncement?: (row: Row) => readonly (string | undefined)[];
  /** The key of the row that counts as the newest. Unsent messages may follow it. */
  readonly newestKey?: string | undefined;
  /** Called once for each newest row, as soon as the row is on the screen. */
  readonly onNewestSeen?: () => Action;
}

/** If more rows than this arrive at once, such as after a reconnect, none is announced. The user has to read them. */
const maxAnnouncedRows = 20;

/** Announces rows that are added below known ones. What arrives while the list is covered is not announced. */
const useRowAnnouncements = <Row,>({ rows, keyOf, getAnnouncement, pages = completePages }: List<Row>) => {
  const shown = useContext(VisibleContext);
  const knownKeys = useRef<ReadonlySet<string>>(undefined);
  useEffect(() => {
    if (!getAnnouncement) return;
    const before = knownKeys.current;
    const isOpen = shown && (rows.length > 0 || pages.__tpe === 'Complete');
    knownKeys.current = isOpen ? new Set(rows.map(keyOf)) : undefined;
    if (!isOpen || !before) return;
    let isBelow = before.size === 0;
    for (const row of rows.slice(-maxAnnouncedRows - 1)) {
      const wasThere = before.has(keyOf(row));
      const parts = isBelow && !wasThere ? getAnnouncement(row).filter(Boolean) : [];
      if (parts.length > 0) announce(parts.join(', '));
      isBelow ||= wasThere;
    }
  }, [rows, pages, shown, keyOf, getAnnouncement]);
};

/** How long the user must stop typing before the results are announced, in milliseconds. */
const typingPauseMs = 1_000;

/** Announces the number of results once per search, when the user has stopped typing and the results are there. */
const useResultAnnouncement = <Row,>({
  rows,
  pages = completePages,
  empty,
  searchText,
  isOutdated,
  ...list
}: List<Row>) => {
  const { isHeading, isSearchResult = (row) => !isHeading?.(row) } = list;
  const shown = useContext(VisibleContext);
  const announcedSearch = useRef<string>(undefined);
  const count = searchText ? rows.filter(isSearchResult).length : 0;
  const hasResult = !isOutdated && (count > 0 ? pages.__tpe !== 'Loading' : pages.__tpe === 'Complete');
  const result = count > 0 ? Labels.list.found(count, pages.__tpe === 'Complete') : empty?.text;
  useEffect(() => {
    if (!searchText) announcedSearch.current = undefined;
    if (!searchText || !shown || !hasResult || !result || announcedSearch.current === searchText) return;
    const timer = setTimeout(() => {
      announcedSearch.current = searchText;
      announce(result);
    }, typingPauseMs);
    return () => clearTimeout(timer);
  }, [shown, searchText, hasResult, result]);
};

/** A list that renders only the rows near the visible part, loads further pages, and explains why it is empty. */
export const List = <Row,>(props: List<Row>) => {
  const { rows, pages = completePages, empty, dark, searchText, onLoadMore } = props;
  const state = pages.__tpe;
  const isEmpty = rows.length === 0;
  const latest = useLatest(onLoadMore);
  const loadMore = useCallback(() => {
    if (latest.current) runInBackground(latest.current(), 'Failed loading more: ');
  }, [latest]);
  useEffect(() => {
    if (isEmpty && state === 'More') loadMore();
  }, [isEmpty, state, loadMore]);
  useRowAnnouncements(props);
  useResultAnnouncement(props);

  if (!isEmpty) return <Rows {...props} pages={pages} loadMore={loadMore} />;
  if (pages.__tpe === 'Failed')
    return <ListPlaceholder {...makeLoadErrorPlaceholder(pages.failure, onLoadMore)} dark={dark} />;
  if (state === 'Complete')
    return empty ? (
      <ListPlaceholder {...empty} dark={dark} isAnnouncedByParent={Boolean(searchText)} />
    ) : (
      <View style={Container.fill} />
    );
  return <Loading />;
};

/** Shown in place of the next page: a loader, or an error with a button to retry. */
const NextPage = ({
  pages,
  dark,
  onLoadMore,
}: Pick<List<never>, 'dark' | 'onLoadMore'> & { readonly pages: PagesState }) => {
  if (pages.__tpe === 'Loading') {
    return (
      <View style={[Container.centered, styles.loader]}>
        <QvLoader {...QvLoader.blue} />
      </View>
    );
  }
  return pages.__tpe === 'Failed' && onLoadMore ? (
    <ListPlaceholder {...makeLoadErrorPlaceholder(pages.failure, onLoadMore)} dark={dark} />
  ) : null;
};

type ListRef = RefObject<LegendListRef | null>;

/** Calls `onNewestSeen` once for each newest row, as soon as the row is on the screen. */
const useNewestSeen = (list: ListRef, lastKey?: string, onLastSeen?: () => Action) => {
  const shown = useContext(VisibleContext);
  const reportedKey = useRef<string>(undefined);
  const latest = useLatest(onLastSeen);
  useEffect(() => {
    const at = shown && latest.current && list.current?.getState();
    if (!at) return;
    const reportIfAtEnd = (isAtEnd: boolean) => {
      if (!isAtEnd || reportedKey.current === lastKey) return;
      reportedKey.current = lastKey;
      runInBackground(latest.current!(), 'Failed to tell what is on the screen');
    };
    reportIfAtEnd(at.isAtEnd);
    return at.listen('isAtEnd', reportIfAtEnd);
  }, [list, shown, lastKey, latest]);
};

/** Whether the list follows new rows at the end. False while the user has scrolled up to older ones. */
const useIsFollowingEnd = (list: ListRef, newestLast: boolean) => {
  const [isFollowing, setFollows] = useState(true);
  useEffect(() => {
    if (newestLast) return list.current?.getState().listen('isFollowingEnd', setFollows);
  }, [list, newestLast]);
  return isFollowing;
};

/** Whether a new row has arrived at the end since the user scrolled up. */
const useHasNewRowsBelow = (follows: boolean, lastKey: string) => {
  const seen = useRef(lastKey);
  if (follows) seen.current = lastKey;
  return seen.current !== lastKey;
};

/** Scrolls to the top, or to the end with `newestLast`, whenever `scrollResetKey` changes. */
const useScrollReset = (list: ListRef, scrollResetKey: unknown, newestLast: boolean) => {
  const mounted = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls only when `scrollResetKey` changes
  useLayoutEffect(() => {
    const at = { animated: false };
    if (mounted.current)
      void (newestLast ? list.current?.scrollToEnd(at) : list.current?.scrollToOffset({ offset: 0, ...at }));
    mounted.current = true;
  }, [scrollResetKey]);
};

/**
 * Keeps the visible rows in place when rows change above them. At the top, the list shows new rows instead. Only a row
 * that kept one of its neighbours serves as the anchor, because the list must not follow a row that moved elsewhere.
 */
const useScrollAnchor = <Row,>(list: ListRef, rows: readonly Row[], keyOf: List<Row>['keyOf'], newestLast: boolean) => {
  const before = useRef(rows);
  useLayoutEffect(() => {
    before.current = rows;
  });
  return useMemo(() => {
    const keyAt = (all: readonly Row[], index: number) => all[index] && keyOf(all[index]);
    const canAnchor = (row: Row, index: number, all: readonly Row[]) => {
      if (!newestLast && (list.current?.getState().scroll ?? 0) <= 0) return false;
      const key = keyOf(row);
      const was = before.current.findIndex((one) => keyOf(one) === key);
      return [-1, 1].some((step) => keyAt(before.current, was + step) === keyAt(all, index + step));
    };
    return { data: true, size: true, shouldRestorePosition: canAnchor };
  }, [list, keyOf, newestLast]);
};

interface NextPageOptions {
  readonly rows: readonly unknown[];
  /** There are more pages, and none is loading. */
  readonly canLoadMore: boolean;
  readonly loadMore: () => void;
  readonly newestLast: boolean;
  readonly threshold: number;
}
/** Loads another page if the user reached the end while a page was loading, or if the page did not fill the view. */
const useLoadNextPage = (list: ListRef, { rows, canLoadMore, loadMore, newestLast, threshold }: NextPageOptions) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again after each page
  useEffect(() => {
    if (!canLoadMore) return;
    // The list knows its new height only one frame later.
    let look = requestAnimationFrame(() => {
      look = requestAnimationFrame(() => {
        const at = list.current?.getState();
        if (newestLast ? at?.isNearStart : at?.isNearEnd) loadMore();
      });
    });
    return () => cancelAnimationFrame(look);
  }, [canLoadMore, rows, loadMore, newestLast, threshold]);

interface MemoizedRow {
  readonly row: unknown;
  readonly labels: typeof Labels;
  readonly draw: () => ReactElement;
}
/** Renders a row again only if it changed by value, because each update of the state creates new row objects. */
const MemoizedRow = memo(
  ({ draw }: MemoizedRow) => draw(),
  (before, now) => before.labels === now.labels && isDeepEqual(before.row, now.row),
);

const Rows = <Row,>({
  label,
  rows: latestRows,
  keyOf,
  renderRow,
  isHeading,
  newestLast = false,
  recycleRows = false,
  rowHeight = Dimensions.space48,
  initialIndex = 0,
  scrollResetKey,
  pages,
  dark,
  onLoadMore,
  prefetchDistance = pageLoadDistance,
  newestKey,
  onNewestSeen,
  loadMore,
}: List<Row> & { readonly pages: PagesState; readonly loadMore: () => void }) => {
  // Rows do not change while the list is hidden: browsers give it no size then, so new rows would get a height of 0,
  // and React would abort due to endless updates. Nor do they change until a list that opens at its end has found its
  // initial position, or it would stay blank for long.
  const [isPositioned, setIsPositioned] = useState(!newestLast);
  const latest = useRef(latestRows);
  if (useContext(VisibleContext) && isPositioned) latest.current = latestRows;
  const rows = latest.current;

  const list = useRef<LegendListRef>(null);
  useScrollReset(list, scrollResetKey, newestLast);
  const scrollAnchor = useScrollAnchor(list, rows, keyOf, newestLast);
  const headings = useMemo(
    () => isHeading && rows.flatMap((row, index) => (isHeading(row) ? [index] : [])),
    [rows, isHeading],
  );
  // With a new `renderItem`, the list would forget the heights that it has measured.
  const latestRender = useLatest(renderRow);
  const renderItem = useCallback(
    ({ item }: { readonly item: Row }) => (
      <MemoizedRow row={item} labels={Labels} draw={() => markRow(latestRender.current(item))} />
    ),
    [latestRender],
  );

  // Loads pages far ahead only while the user scrolls back.
  const follows = useIsFollowingEnd(list, newestLast);
  const threshold = follows ? pageLoadDistance : prefetchDistance;
  const isNewBelow = useHasNewRowsBelow(follows, newestKey ?? keyOf(rows.at(-1)!));
  const canLoadMore = pages.__tpe === 'More';
  const loadMoreIfPossible = () => {
    if (canLoadMore) loadMore();
  };
  useLoadNextPage(list, { rows, canLoadMore, loadMore, newestLast, threshold });
  useNewestSeen(list, newestKey, onNewestSeen);

  const next = <NextPage pages={pages} dark={dark} {...(onLoadMore && { onLoadMore })} />;
  return (
    <>
      <LegendList
        ref={list}
        {...(label !== undefined && { 'aria-label': label })}
        {...getListKeyboardProps(newestLast)}
        data={rows}
        keyExtractor={keyOf}
        renderItem={renderItem}
        recycleItems={recycleRows}
        // Renders all rows again when the language or time zone changes.
        extraData={Labels}
        estimatedItemSize={rowHeight}
        {...(initialIndex > 0 && { initialScrollIndex: { index: initialIndex, viewPosition: 0.5 } })}
        maintainVisibleContentPosition={scrollAnchor}
        {...(headings &&
          isHeading && { stickyHeaderIndices: headings, getItemType: (row: Row) => String(isHeading(row)) })}
        {...(newestLast
          ? {
              alignItemsAtEnd: true,
              initialScrollAtEnd: true,
              onReady: () => setIsPositioned(true),
              maintainScrollAtEnd: { animated: false },
              ListHeaderComponent: <View style={styles.above}>{next}</View>,
              onStartReached: loadMoreIfPossible,
              onStartReachedThreshold: threshold,
            }
          : { ListFooterComponent: next, onEndReached: loadMoreIfPossible, onEndReachedThreshold: threshold })}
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
const pageLoadDistance = 0.9;

const styles = StyleSheet.create({
  // Keeps rows that are focused by keyboard clear of the heading above them.
  list: { flex: 1, outlineOffset: -2, ...({ scrollPaddingTop: Dimensions.space32 } as object) },
  loader: { padding: Dimensions.space16 },
  /** Keeps its height when the loader disappears, so that the rows below stay in place. */
  above: { minHeight: 56, justifyContent: 'center' },
  newBelow: { minHeight: Dimensions.minTouchSize },
});
