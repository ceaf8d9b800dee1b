import { LegendList, type LegendListRef } from '@legendapp/list/react-native';
import {
  Fragment,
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
import { isDeepEqual } from '../../../core/isDeepEqual';
import { completePages, type PagesState } from '../../../core/Pages';
import { runInBackground } from '../../../core/work';
import { Effect } from '../../../effect';
import { isAndroid, isBrowser } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { VisibleContext } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { announce } from '../accessibility/announce';
import { Loading } from '../Loading';
import { QvLoader } from '../QvLoader';
import { TouchableOpacity } from '../TouchableOpacity';
import { useLatest } from '../useLatest';
import { ListPlaceholder } from './ListPlaceholder';
import { getListKeyboardProps, markRow } from './listKeyboard';
import { makeLoadErrorPlaceholder } from './placeholders';
import { useEditedRow } from './useEditedRow';

export interface List<Row> extends Pick<ListPlaceholder, 'dark'> {
  /** The list's name for screen readers in browsers. */
  readonly label?: string;
  readonly rows: readonly Row[];
  readonly keyOf: (row: Row) => string;
  /** Renders a row. Must depend only on `row`, because the list renders a row again only when `row` changes. */
  readonly renderRow: (row: Row) => ReactElement;
  /** Headings stay at the top while their rows scroll by. */
  readonly isHeading?: (row: Row) => boolean;
  /**
   * Shows the newest row at the bottom, like a chat. The list opens there, and scrolls to new rows unless the user has
   * scrolled up. Older pages load at the top.
   */
  readonly newestLast?: boolean;
  /**
   * Reuses the components of rows that scroll away, which is much faster. The rows must not have state, `source` or
   * `onMount`, because a reused component is not mounted again.
   */
  readonly recycleRows?: boolean;
  /** The approximate height of a row. */
  readonly rowHeight?: number;
  /** The index of the row at which the list opens, if not the first. */
  readonly initialIndex?: number;
  /** When this value changes, the list scrolls back to the top, or to the end with `newestLast`. */
  readonly scrollResetKey?: unknown;
  /** The user's search text. If there is one, screen readers announce the number of results. */
  readonly searchText?: string | undefined;
  /** True while the rows are still the results of an earlier search. */
  readonly isOutdated?: boolean;
  /** Which rows count as search results. By default, all except headings. */
  readonly isSearchResult?: (row: Row) => boolean;
  /** The loading state of a list that comes in pages. By default, the list is complete. */
  readonly pages?: PagesState;
  /** Shown if the list is complete but has no rows. */
  readonly empty?: ListPlaceholder;
  /** Loads the next page. Called for an empty list, near the last loaded row, and to retry after a failure. */
  readonly onLoadMore?: () => Action;
  /**
   * While the user scrolls up in a list with `newestLast`, the next page loads at this distance from the oldest loaded
   * row. The unit is the height of the list.
   */
  readonly prefetchDistance?: number;
  /** Returns the parts of the text that screen readers announce when a new row arrives below an existing one. */
  readonly getAnnouncement?: (row: Row) => readonly (string | undefined)[];
  /** The key of the newest row from the server. The user's unsent messages may follow below. */
  readonly newestKey?: string | undefined;
  /** Called once for each `newestKey`, as soon as its row is on the screen. */
  readonly onNewestSeen?: () => Action;
}

/** If more rows than this arrive at once, such as after a reconnect, screen readers announce none of these rows. */
const maxAnnouncedRows = 20;

/** Announces new rows, unless they arrive above the existing rows or while the list is hidden. */
const useRowAnnouncements = <Row,>({ rows, keyOf, getAnnouncement, pages = completePages }: List<Row>) => {
  const shown = useContext(VisibleContext);
  const knownKeys = useRef<ReadonlySet<string>>(undefined);
  useEffect(() => {
    if (!getAnnouncement) return;
    const before = knownKeys.current;
    const isOpen = shown && (rows.length > 0 || pages.__tpe === 'Complete');
    knownKeys.current = isOpen ? new Set(rows.map(keyOf)) : undefined;
    if (!isOpen || !before) return;
    let isBelow = before.size === 0 && rows.length <= maxAnnouncedRows;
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

/** Announces the number of results once per search, when the user has stopped typing and the results have loaded. */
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
    if (latest.current) runInBackground(latest.current(), 'Failed to load more rows');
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

/** Calls `onNewestSeen` once for each `newestKey`, as soon as its row is on the screen. */
const useNewestSeen = (list: ListRef, newestKey?: string, onNewestSeen?: () => Action) => {
  const shown = useContext(VisibleContext);
  const reportedKey = useRef<string>(undefined);
  const latest = useLatest(onNewestSeen);
  useEffect(() => {
    const listState = shown && latest.current && list.current?.getState();
    if (!listState) return;
    const reportIfAtEnd = (isAtEnd: boolean) => {
      if (!isAtEnd || reportedKey.current === newestKey) return;
      reportedKey.current = newestKey;
      runInBackground(latest.current!(), 'Failed to report the newest visible row');
    };
    reportIfAtEnd(listState.isAtEnd);
    return listState.listen('isAtEnd', reportIfAtEnd);
  }, [list, shown, newestKey, latest]);
};

/** False while the user has scrolled up in a list with `newestLast`, which then does not scroll to new rows. */
const useIsFollowingEnd = (list: ListRef, newestLast: boolean) => {
  const [isFollowing, setFollows] = useState(true);
  useEffect(() => {
    if (newestLast) return list.current?.getState().listen('isFollowingEnd', setFollows);
  }, [list, newestLast]);
  return isFollowing;
};

/**
 * On phones, the list ignores scrolling for a moment after older rows were added above. If the user stops it meanwhile,
 * part of it would stay blank. `cancelScroll` makes it render the rows at its real position. It also keeps the list from
 * scrolling to new rows for half a second, so it must not be called whenever a message arrives.
 */
const useScrollRecheck = (list: ListRef, oldestKey: string, newestLast: boolean) => {
  const before = useRef(oldestKey);
  useEffect(() => {
    if (!newestLast || isBrowser || oldestKey === before.current) return;
    before.current = oldestKey;
    const timer = setTimeout(() => {
      if (!list.current?.getState().isFollowingEnd) list.current?.cancelScroll();
    }, 200);
    return () => clearTimeout(timer);
  }, [list, oldestKey, newestLast]);
};

/** Whether a new row has arrived at the end since the user scrolled up. */
const useHasNewRowsBelow = (isFollowingEnd: boolean, lastKey: string) => {
  const seen = useRef(lastKey);
  if (isFollowingEnd) seen.current = lastKey;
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
 * Keeps the visible rows in place when rows above them change, except at the top of a list without `newestLast`, where
 * new rows should appear at once. If both neighbours of a row have changed, the row itself has moved, so the list does
 * not follow it.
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
/** After each page, loads another one if the last loaded row is still near the visible part of the list. */
const useLoadNextPage = (list: ListRef, { rows, canLoadMore, loadMore, newestLast, threshold }: NextPageOptions) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again after each page
  useEffect(() => {
    if (!canLoadMore) return;
    // The list knows its new height only one frame later.
    let look = requestAnimationFrame(() => {
      look = requestAnimationFrame(() => {
        const listState = list.current?.getState();
        if (newestLast ? listState?.isNearStart : listState?.isNearEnd) loadMore();
      });
    });
    return () => cancelAnimationFrame(look);
  }, [canLoadMore, rows, loadMore, newestLast, threshold]);

interface MemoizedRow {
  readonly row: unknown;
  readonly rowKey: string;
  readonly labels: typeof Labels;
  readonly render: () => ReactElement;
}
/**
 * Renders a row again only if it changed by value, because each update of the state creates new row objects.
 * With `recycleRows`, another row can take over the components of this one, unless the user has touched them. Otherwise,
 * lifting the finger from a row that was just removed would press the other row.
 */
const MemoizedRow = memo(
  ({ rowKey, render }: MemoizedRow) => {
    const touchedKey = useRef<string>(undefined);
    const mounts = useRef(0);
    if (touchedKey.current !== undefined && touchedKey.current !== rowKey) {
      touchedKey.current = undefined;
      mounts.current++;
    }
    return markRow(<Fragment key={mounts.current}>{render()}</Fragment>, () => {
      touchedKey.current = rowKey;
    });
  },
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
  // A hidden list keeps its old rows. It has no size in browsers, so new rows would get a height of 0, and React would
  // abort due to endless updates. A list that opens at its end keeps its first rows until it has scrolled there. New
  // rows before that would leave the list blank for a long time.
  const [isPositioned, setIsPositioned] = useState(!newestLast);
  const latest = useRef(latestRows);
  if (useContext(VisibleContext) && isPositioned) latest.current = latestRows;
  const rows = latest.current;

  const list = useRef<LegendListRef>(null);
  useScrollReset(list, scrollResetKey, newestLast);
  const scrollAnchor = useScrollAnchor(list, rows, keyOf, newestLast);
  const headingIndices = useMemo(
    () => isHeading && rows.flatMap((row, index) => (isHeading(row) ? [index] : [])),
    [rows, isHeading],
  );
  const latestRender = useLatest(renderRow);
  const renderItem = useCallback(
    ({ item }: { readonly item: Row }) => (
      <MemoizedRow row={item} rowKey={keyOf(item)} labels={Labels} render={() => latestRender.current(item)} />
    ),
    [latestRender, keyOf],
  );

  // `prefetchDistance` applies only after the user has scrolled up to older rows.
  const isFollowingEnd = useIsFollowingEnd(list, newestLast);
  const threshold = isFollowingEnd ? pageLoadDistance : prefetchDistance;
  useScrollRecheck(list, keyOf(rows[0]!), newestLast);
  const isNewBelow = useHasNewRowsBelow(isFollowingEnd, newestKey ?? keyOf(rows.at(-1)!));
  const canLoadMore = pages.__tpe === 'More';
  const loadMoreIfPossible = () => {
    if (canLoadMore) loadMore();
  };
  useLoadNextPage(list, { rows, canLoadMore, loadMore, newestLast, threshold });
  useNewestSeen(list, newestKey, onNewestSeen);

  const editedRow = useEditedRow(list, keyOf);
  // Android can scroll before it has laid out new rows, and then stops above them.
  const scrollToNewEnd = () =>
    requestAnimationFrame(() => {
      if (list.current?.getState().isFollowingEnd) void list.current.scrollToEnd({ animated: false });
    });

  const next = <NextPage pages={pages} dark={dark} {...(onLoadMore && { onLoadMore })} />;
  return (
    <>
      <LegendList
        ref={list}
        // On Android, screen readers could read this name instead of rows that cannot be pressed, such as messages.
        {...(isBrowser && label !== undefined ? { 'aria-label': label } : {})}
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
        {...(headingIndices &&
          isHeading && { stickyHeaderIndices: headingIndices, getItemType: (row: Row) => String(isHeading(row)) })}
        {...(newestLast
          ? {
              alignItemsAtEnd: true,
              initialScrollAtEnd: true,
              // New rows in the same frame would move the list away from its end.
              onReady: () => void requestAnimationFrame(() => setIsPositioned(true)),
              maintainScrollAtEnd: { animated: false },
              ...editedRow,
              ...(isBrowser || !isAndroid ? {} : { onContentSizeChange: scrollToNewEnd }),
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

/** The distance from the last loaded row at which the next page loads, in list heights. */
const pageLoadDistance = 0.9;

const styles = StyleSheet.create({
  // `scrollPaddingTop` prevents the sticky heading from covering a row that the user has focused by keyboard.
  list: { flex: 1, outlineOffset: -2, ...({ scrollPaddingTop: Dimensions.space32 } as object) },
  loader: { padding: Dimensions.space16 },
  /** The area above the oldest row. Its minimum height keeps the rows in place when the loader disappears. */
  above: { minHeight: 56, justifyContent: 'center' },
  newBelow: { minHeight: Dimensions.minTouchSize },
});
