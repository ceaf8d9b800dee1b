import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import type { ListFace } from './ListFace';

const whatToDo = (reason: FailureReason) => {
  const { [reason]: advice, Broken: tryAgain } = Labels.whatToDo;
  return advice === tryAgain ? '' : ` ${advice}`; // the button says so
};

/** For what could not be read. It is tried again with the next connection. What is gone may have a text of its own. */
export const notLoaded = (
  { reason }: Pick<RequestFailure, 'reason'>,
  tryAgain: (() => Action) | undefined,
  gone?: string,
): ListFace => ({
  text: (reason === 'Overtaken' && gone) || `${Labels.list.failed}${whatToDo(reason)}`,
  next: tryAgain && { title: Labels.list.tryAgain, press: tryAgain },
  waits: true,
});

/** For a search without a hit. */
export const nothingFound = (clearSearch: () => Action, text = Labels.list.nothingFound): ListFace => ({
  text,
  next: { title: Labels.list.clearSearch, press: clearSearch },
});
