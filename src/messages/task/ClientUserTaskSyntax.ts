import { compareIds } from '../../core/Id';
import type { PublicNumber } from '../call/CallLegContext';
import * as CallLegContextSyntax from '../call/CallLegContextSyntax';
import * as SessionDirectionSyntax from '../call/SessionDirectionSyntax';
import type { ClientUserTask } from './ClientUserTask';

/** Earlier due first. */
export const ordering = (a: ClientUserTask, b: ClientUserTask): number =>
  a.due.due - b.due.due || compareIds(a.id, b.id);

/** Whether two records are versions of one task. */
export const keyEquality = (a: ClientUserTask, b: ClientUserTask): boolean => a.id === b.id;

export const dueMillis = (task: ClientUserTask): number => task.due.due;

/** When a finished call was answered. */
export const answeredAt = ({ result }: ClientUserTask): number | undefined => {
  const how = result?.[1];
  return how?.__tpe === 'CallTaskCompleted' && 'R' in how.answered ? how.answered.R : undefined;
};

export const isOutgoingCall = ({ tpe }: ClientUserTask): boolean =>
  tpe.__tpe === 'CallSessionTask' && SessionDirectionSyntax.isOriginating(tpe.direction);

/** The outside party of a call. */
export const callParty = ({ tpe }: ClientUserTask): PublicNumber | undefined =>
  tpe.__tpe === 'CallSessionTask'
    ? CallLegContextSyntax.publicNumber(SessionDirectionSyntax.otherSide(tpe.direction))
    : undefined;
