import { changeField } from '../../core/change';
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

/** The parts of a session that the `work` of a push message can use. */
export interface SessionParts extends SessionContext {
  readonly feed: NotificationFeed;
  readonly avatars: Avatars;
  readonly taskList: TaskList;
  readonly openTasks: OpenTasks;
  readonly comments: Comments;
  readonly chats: Chats;
  readonly calls: Calls;
}

/** How the app handles one type of push message. */
export interface PushRow<M> {
  /** Changes the state synchronously, in the order in which messages arrive. */
  readonly change?: (state: MainScreenState, message: M, me: UserId) => MainScreenState;
  /** Runs in the background after `change`. A failure is logged, and does not undo the change. */
  readonly work?: (
    parts: SessionParts,
    message: M,
    states: { readonly before: MainScreenState; readonly after: MainScreenState },
  ) => Effect.Effect<unknown, unknown>;
}

/** Marks messages that this app does not use. They are only logged. */
export const unusedPush = undefined;

interface Member {
  readonly __tpe: string;
}
type Rows<M extends Member> = {
  readonly [N in M['__tpe']]: PushRow<Extract<M, { readonly __tpe: N }>> | typeof unusedPush;
};
type PushType = ServerMessage['type'];
type Message<T extends PushType> = Extract<ServerMessage, { readonly type: T }>['message'];

/**
 * The rows of each message type. A union type (`family`) has one row for each of its members. Any other type has a
 * single row, under the type's own name.
 */
export type PushTable = {
  readonly [T in PushType]:
    | (Message<T> extends Member ? Rows<Message<T>> : { readonly [N in T]: PushRow<Message<T>> })
    | typeof unusedPush;
};

/** Handles all members of a union type (`family`) with the same row of the push table. */
export const rowForAllMembers = <M extends Member>(
  family: { readonly Type: M; readonly members: object },
  row: PushRow<M>,
) => Object.fromEntries(Object.keys(family.members).map((name) => [name, row])) as unknown as Rows<M>;

/** Makes the `change` function of a row that changes only one field of the state. */
export const makeFieldUpdater =
  <K extends keyof MainScreenState, M>(
    field: K,
    by: (value: MainScreenState[K], message: M, me: UserId) => MainScreenState[K],
  ) =>
  (state: MainScreenState, message: M, me: UserId): MainScreenState =>
    changeField(state, field, (value) => by(value, message, me));
