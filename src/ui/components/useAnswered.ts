import { useRef } from 'react';
import { complete, type Pages } from '../../core/Pages';
import { useLasting } from '../native/useLasting';

/** Quicker answers need no loader, which would only flash. */
const patience = 500;

/**
 * What a list has found stays until the next answer, unless that is late: else it would flash at each change of its query.
 * So does what was asked then, which tells why nobody was found.
 */
export const useAnswered = <Q>(isOutdated: boolean, pages: Pages, asked: Q) => {
  const isLate = useLasting(isOutdated, patience);
  const stays = isOutdated && !isLate && pages.__tpe !== 'Failed';
  const answered = useRef(asked);
  if (!isOutdated) answered.current = asked;
  return { isLate, pages: stays ? complete : pages, answered: answered.current };
};
