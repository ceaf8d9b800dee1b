import type { SkillId, TaskId, UserId } from '../../src/messages/shared/Ids';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskResultType } from '../../src/messages/task/TaskResultType';
import { taskDefaults } from '../../src/messages/task/taskDefaults';
import type { Chance } from './chance';
import { tag } from './configuration';
import { ago, day, hour } from './times';

type Optional = 'owner' | 'assignableTo' | 'files' | 'linked' | 'subscribed' | 'hashTags' | 'workspaceId';

/** A sample task, without the fields that `makeTask` fills in. */
export interface TaskDraft extends Partial<Pick<ClientUserTask, Optional>> {
  readonly id?: TaskId;
  readonly label: string;
  readonly tpe: ClientUserTask['tpe'];
  readonly due: number;
  readonly assignee?: UserId;
  /** The user who offers the task to colleagues. */
  readonly offeredBy?: UserId;
  readonly text?: string;
  readonly skills?: readonly SkillId[];
  readonly closedAt?: number;
  /** The result of a closed task, by default `Completed`. */
  readonly result?: TaskResultType;
}

export const makeTask = (chance: Chance, draft: TaskDraft): ClientUserTask => {
  const { id, label, tpe, due, assignee, offeredBy, text, skills = [], closedAt, result, ...more } = draft;
  const made = Math.min(due - chance.below(48) * hour, ago(chance.below(day)));
  return {
    ...taskDefaults,
    id: id ?? chance.id(made),
    label,
    ...(assignee && { assignee: { __tpe: 'Assigned', userId: assignee } }),
    ...(offeredBy && { assignee: { __tpe: 'Offered', by: offeredBy } }),
    ...(skills.length > 0 && { assignableTo: { __tpe: 'Skills', skill: new Set(skills) } }),
    due: { due },
    ...(text && { message: { content: text, isPrivate: false } }),
    tpe,
    ...(closedAt && {
      result: [closedAt, result ?? { __tpe: 'Completed', cancelled: false, hashTag: new Set([tag('solved')]) }],
    }),
    ...more,
  };
};
