import { compareIds } from '../../core/Id';
import type { PublicNumber } from '../call/CallLegContext';
import * as CallLegContextSyntax from '../call/CallLegContextSyntax';
import * as SessionDirectionSyntax from '../call/SessionDirectionSyntax';
import type { ClientUserTask } from './ClientUserTask';

/** Sorts tasks by due time, then by id. */
export const ordering = (a: ClientUserTask, b: ClientUserTask): number =>
  a.due.due - b.due.due || compareIds(a.id, b.id);

/** Whether two records are versions of the same task. */
export const keyEquality = (a: ClientUserTask, b: ClientUserTask): boolean => a.id === b.id;

export const dueMillis = (task: ClientUserTask): number => task.due.due;

/** Returns when a completed call was answered, or undefined if it was not. */
export const answeredAt = ({ result }: ClientUserTask): number | undefined => {
  const taskResult = result?.[1];
  return taskResult?.__tpe === 'CallTaskCompleted' && 'R' in taskResult.answered ? taskResult.answered.R : undefined;
};

export const isOutgoingCall = ({ tpe }: ClientUserTask): boolean =>
  tpe.__tpe === 'CallSessionTask' && SessionDirectionSyntax.isOriginating(tpe.direction);

/** Returns the public phone number at the other end of a call, if it is known. */
export const callParty = ({ tpe }: ClientUserTask): PublicNumber | undefined =>
  tpe.__tpe === 'CallSessionTask'
    ? CallLegContextSyntax.publicNumber(SessionDirectionSyntax.otherSide(tpe.direction))
    : undefined;
