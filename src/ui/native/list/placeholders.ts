import type { FailureReason, RequestFailure } from '../../../core/RequestFailure';
import type { Action } from '../../framework/component';
import { Labels } from '../../labels/Labels';
import type { ListPlaceholder } from './ListPlaceholder';

const getAdvice = (reason: FailureReason) => {
  const { [reason]: advice, Broken: tryAgain } = Labels.whatToDo;
  return advice === tryAgain ? '' : ` ${advice}`; // the button already says "Try again"
};

/**
 * Says that content could not be loaded. If the content no longer exists, shows the text `gone` instead. Retries when
 * the user presses the button, and when the app reconnects.
 */
export const makeLoadErrorPlaceholder = (
  { reason }: Pick<RequestFailure, 'reason'>,
  tryAgain: (() => Action) | undefined,
  gone?: string,
): ListPlaceholder => ({
  text: (reason === 'Overtaken' && gone) || `${Labels.list.failed}${getAdvice(reason)}`,
  action: tryAgain && { title: Labels.list.tryAgain, onPress: tryAgain },
  retriesOnReconnect: true,
});

/** Says that a search has no results, and offers to clear it. */
export const makeNoResultsPlaceholder = (
  clearSearch: () => Action,
  text = Labels.list.nothingFound,
): ListPlaceholder => ({
  text,
  action: { title: Labels.list.clearSearch, onPress: clearSearch },
});
