import { useRef } from 'react';
import { complete, type Pages } from '../../core/Pages';
import { useLasting } from '../native/useLasting';

/** How long to wait for a response before the loader appears, in milliseconds. Earlier, it would only flash. */
const patience = 500;

/**
 * Keeps the results of the previous query in a list until the response to the new one arrives or is late. Otherwise the
 * list would flash with each change of the query. `asked` is anything that belongs to the current query, such as the
 * text for no results, and `answered` is its value for the results that are shown.
 */
export const useAnswered = <Q>(isOutdated: boolean, pages: Pages, asked: Q) => {
  const isLate = useLasting(isOutdated, patience);
  const stays = isOutdated && !isLate && pages.__tpe !== 'Failed';
  const answered = useRef(asked);
  if (!isOutdated) answered.current = asked;
  return { isLate, pages: stays ? complete : pages, answered: answered.current };
};
