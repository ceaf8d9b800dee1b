import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import type { ListFace } from './ListFace';

const whatToDo = (reason: FailureReason) => {
  const { [reason]: advice, Broken: tryAgain } = Labels.whatToDo;
  return advice === tryAgain ? '' : ` ${advice}`; // the button already says it
};

/** Says that content could not be loaded, or `gone` if it no longer exists. Retries by a button and on reconnect. */
export const notLoaded = (
  { reason }: Pick<RequestFailure, 'reason'>,
  tryAgain: (() => Action) | undefined,
  gone?: string,
): ListFace => ({
  text: (reason === 'Overtaken' && gone) || `${Labels.list.failed}${whatToDo(reason)}`,
  next: tryAgain && { title: Labels.list.tryAgain, press: tryAgain },
  waits: true,
});

/** Says that a search has no results, and offers to clear it. */
export const nothingFound = (clearSearch: () => Action, text = Labels.list.nothingFound): ListFace => ({
  text,
  next: { title: Labels.list.clearSearch, press: clearSearch },
});
