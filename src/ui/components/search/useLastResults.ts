import { useRef } from 'react';
import { completePages, type PagesState } from '../../../core/Pages';
import { useDelayedTrue } from '../../native/useDelayedTrue';

/** How long a response may take before the loader appears, in milliseconds. Without the delay, it would often flash. */
const loaderDelayMs = 500;

/**
 * Keeps the old results in a list for up to `loaderDelayMs` while a new query loads, so that the list does not flash
 * with each change of the query. A newly opened list does not show the results of the search before it was closed.
 * `queryData` is data about the current query, such as the text for an empty list. The returned `shownQueryData` is the
 * data about the query whose results are shown.
 */
export const useLastResults = <Q>(isOutdated: boolean, pages: PagesState, queryData: Q) => {
  const shownQueryData = useRef<Q>(undefined);
  if (!isOutdated) shownQueryData.current = queryData;
  const hidesOldRows = useDelayedTrue(isOutdated, loaderDelayMs) || shownQueryData.current === undefined;
  const keepsResults = isOutdated && !hidesOldRows && pages.__tpe !== 'Failed';
  return {
    hidesOldRows,
    pages: keepsResults ? completePages : pages,
    shownQueryData: shownQueryData.current ?? queryData,
  };
};
