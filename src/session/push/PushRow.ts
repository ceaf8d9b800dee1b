import { changeIn } from '../../core/change';
import type { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { ServerMessage } from '../../services/ServerMessage';
import type { Calls } from '../call/Calls';
import type { Chats } from '../chat/Chats';
import type { NotificationFeed } from '../feed/NotificationFeed';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import type { Comments } from '../task/Comments';
import type { OpenTasks } from '../task/OpenTasks';
import type { TaskList } from '../task/TaskList';
import type { Avatars } from '../team/Avatars';

/** Who does the work that pushes cause. */
export interface PushWorkers extends SessionContext {
  readonly feed: NotificationFeed;
  readonly avatars: Avatars;
  readonly taskList: TaskList;
  readonly openTasks: OpenTasks;
  readonly comments: Comments;
  readonly chats: Chats;
  readonly calls: Calls;
}

/** What a pushed message leads to. */
export interface PushRow<M> {
  /** Made at once, in the order in which messages arrive. */
  readonly change?: (state: MainScreenState, message: M, me: UserId) => MainScreenState;
  /** Begins right after the change and goes on by itself; its failure undoes nothing. */
  readonly work?: (
    workers: PushWorkers,
    message: M,
    states: { readonly before: MainScreenState; readonly after: MainScreenState },
  ) => Effect.Effect<unknown, unknown>;
}

/** Stands in place of a row where this app has nothing to do: such a message is only logged. */
export const forOtherApps = undefined;

interface Member {
  readonly __tpe: string;
}
type Rows<M extends Member> = {
  readonly [N in M['__tpe']]: PushRow<Extract<M, { readonly __tpe: N }>> | typeof forOtherApps;
};
type Pushed = ServerMessage['type'];
type Message<T extends Pushed> = Extract<ServerMessage, { readonly type: T }>['message'];

/** Each member of a family has its row. A type that is no family has one under its own name. */
export type PushTable = {
  readonly [T in Pushed]:
    | (Message<T> extends Member ? Rows<Message<T>> : { readonly [N in T]: PushRow<Message<T>> })
    | typeof forOtherApps;
};

/** The same row for every member of a family. */
export const each = <M extends Member>(family: { readonly Type: M; readonly members: object }, row: PushRow<M>) =>
  Object.fromEntries(Object.keys(family.members).map((name) => [name, row])) as unknown as Rows<M>;

/** A change of one part of the state. */
export const part =
  <K extends keyof MainScreenState, M>(
    field: K,
    by: (value: MainScreenState[K], message: M, me: UserId) => MainScreenState[K],
  ) =>
  (state: MainScreenState, message: M, me: UserId): MainScreenState =>
    changeIn(state, field, (value) => by(value, message, me));
