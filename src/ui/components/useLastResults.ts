import { useRef } from 'react';
import { completePages, type PagesState } from '../../core/Pages';
import { useDelayedTrue } from '../native/useDelayedTrue';

/** How long to wait for a response before the loader appears, in milliseconds. Earlier, it would only flash. */
const loaderDelayMs = 500;

/**
 * Keeps the results of the previous query in a list until the response to the new one arrives or is late. Otherwise the
 * list would flash with each change of the query. `queryData` is anything that belongs to the current query, such as the
 * text for no results, and `answered` is its value for the results that are shown.
 */
export const useLastResults = <Q>(isOutdated: boolean, pages: PagesState, queryData: Q) => {
  const isLate = useDelayedTrue(isOutdated, loaderDelayMs);
  const keepsResults = isOutdated && !isLate && pages.__tpe !== 'Failed';
  const answered = useRef(queryData);
  if (!isOutdated) answered.current = queryData;
  return { isLate, pages: keepsResults ? completePages : pages, answered: answered.current };
};
