import type { AssignableTo } from '../shared/AssignableTo';
import * as AssignableToSyntax from '../shared/AssignableToSyntax';
import type { HashTagAction, HashTagCondition, HashTagConfig } from './HashTagConfig';

/** The part of a task that decides which hashtags are offered. */
interface Task {
  readonly assignableTo?: AssignableTo;
}

const isSatisfiedBy = ({ requireSkills }: HashTagCondition, { assignableTo }: Task): boolean => {
  const skills = assignableTo && AssignableToSyntax.skills(assignableTo);
  return [...requireSkills].every((skill) => skills?.has(skill));
};

const isApplicableTo = (action: HashTagAction, task: Task): boolean => isSatisfiedBy(action.condition, task);

const isLinkValued = ({ tpe }: HashTagConfig): boolean =>
  tpe.__tpe === 'ValueHashTag' && tpe.valueType.__tpe === 'LinkValueType';

/** Whether the user can choose this hashtag when closing the task. */
export const isOfferedOnTaskClose = (config: HashTagConfig, task: Task): boolean =>
  config.active &&
  config.scope === 'CloseTask' &&
  !isLinkValued(config) &&
  (config.actions.length === 0 || config.actions.some((action) => isApplicableTo(action, task)));
