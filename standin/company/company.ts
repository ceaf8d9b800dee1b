import type { Json } from '../../src/core/Codec';
import type { ClientNote } from '../../src/messages/addressbook/ClientNote';
import type { ContactHistoryEntry } from '../../src/messages/addressbook/ContactHistoryEntry';
import type { CallEndPoint } from '../../src/messages/call/CallEndPoint';
import type { ClientMessengerRoomReads } from '../../src/messages/communication/ClientMessengerRoomReads';
import type { MessengerMessage } from '../../src/messages/communication/MessengerMessage';
import type { Contact } from '../../src/messages/contact/Contact';
import type { EmailMessage } from '../../src/messages/email/EmailMessage';
import type { ClientNotificationId, UserClientNotification } from '../../src/messages/feed/UserClientNotification';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import type {
  CallSessionId,
  CommunicationMessageId,
  ContactId,
  FacebookPsid,
  FileId,
  GatewayId,
  MailAccountName,
  NoteId,
  RoomGroupId,
  SavedQueryId,
  SkillId,
  TaskId,
  UserAuxId,
  UserId,
  WorkspaceId,
} from '../../src/messages/shared/Ids';
import type { AppendComment } from '../../src/messages/task/ClientTaskNotification';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskQuery } from '../../src/messages/task/TaskQuery';
import type { CallContinuation } from '../../src/messages/task/TaskResultType';
import type { UserIn } from '../../src/messages/user/UserIn';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import type { makeChannel } from '../push';
import type { Reply } from '../reply';
import type { Verifier } from '../srp';

/** What an uploaded file can belong to. `Chat` is not listed, because files in chats have their own upload path. */
export const fileSpaces = [
  'Messenger',
  'EmailAttachment',
  'AzureBotServices',
  'ContactNote',
  'TaskComment',
  'BusinessChat',
] as const;
export type FileSpace = (typeof fileSpaces)[number] | 'Chat';

export interface StoredFile {
  readonly space: FileSpace;
  readonly fileName: string;
  readonly mimeType: string;
  readonly bytes: Uint8Array;
}

export interface Email {
  readonly message: EmailMessage;
  readonly sent: number;
  readonly readBy: ReadonlySet<UserId>;
}

/** All messenger messages with one customer, across all tasks. */
export interface Conversation {
  readonly contactId: ContactId;
  readonly gwId: GatewayId;
  readonly messages: readonly MessengerMessage[];
  /** The last messages that the customer has read and received. `userRead` applies to users who are not in `readBy`. */
  readonly reads: ClientMessengerRoomReads;
  readonly readBy: ReadonlyMap<UserId, CommunicationMessageId>;
}

/** A note with the id that its author's app chose. Unlike `updateId`, this id stays when the note is edited. */
export type Note = ClientNote & { readonly localId?: NoteId };

/** A chat between colleagues: its messages, oldest first, and the last message that each user has read. */
export interface Chat {
  readonly messages: readonly (ClientRoomMessage & { readonly clientId: ClientRoomMessageId })[];
  readonly reads: ReadonlyMap<UserId, ClientRoomMessageId>;
}
export interface Room {
  readonly id: RoomGroupId;
  readonly label: string;
  readonly owner: UserId;
  /** The members. The value is true for moderators. */
  readonly members: ReadonlyMap<UserId, boolean>;
  /** Users with a pending invitation, each with the user who invited them. */
  readonly invited: ReadonlyMap<UserId, UserId>;
}

export interface MailAccount {
  readonly gwId: GatewayId;
  readonly address: MailAccountName;
  readonly skill: SkillId;
  readonly workspaceId?: WorkspaceId;
  readonly signature: string;
}

export interface Call {
  readonly by: UserId;
  readonly party: CallEndPoint;
  /** The user who transferred the call. A transferred call is incoming for both sides. */
  readonly transferredFrom?: UserId;
  readonly transferredTo?: CallEndPoint;
  readonly skills: ReadonlySet<SkillId>;
  /** When the call started. */
  readonly since: number;
  /** When the two sides were connected. Absent while the call is ringing. */
  readonly connected?: number;
  /** The call in which the other party continues after a transfer. */
  readonly continuation?: CallContinuation;
}

/** The time (ms) that a user has spent in each workspace, and in each aux state, such as lunch. */
export interface Usage {
  readonly aux: ReadonlyMap<UserAuxId, number>;
  readonly workspace: ReadonlyMap<WorkspaceId, number>;
}

export interface SavedQuery {
  readonly queryId: SavedQueryId;
  readonly label: string;
  readonly query: TaskQuery;
  readonly default: boolean;
}

/** All data of one customer company, kept only in memory. */
export interface Company {
  readonly people: Map<UserId, UserInfo>;
  /** Password verifiers, keyed by user name. */
  readonly verifiers: Map<string, Verifier>;
  /** Users who have not accepted their invitation yet, with the time of the invitation. */
  readonly invited: Map<UserId, number>;
  /** The current state of each user who is at work. */
  readonly userStates: Map<UserId, UserIn>;
  /** The usage of each user until their current state began. `usageOf` adds the time since then. */
  readonly usage: Map<UserId, Usage>;
  /** The users who are on the phone. */
  readonly offHook: Set<UserId>;
  readonly savedQueries: Map<UserId, readonly SavedQuery[]>;

  /** The gateways as raw JSON, as pushed to clients, including secrets. */
  readonly gateways: ReadonlyMap<GatewayId, Json>;
  readonly mailAccounts: readonly MailAccount[];

  readonly contacts: Map<ContactId, Contact>;
  /** The changes of each contact, oldest first. */
  readonly contactHistory: Map<ContactId, readonly ContactHistoryEntry[]>;
  /** The notes about each contact, oldest first. */
  readonly notes: Map<ContactId, readonly Note[]>;

  readonly tasks: Map<TaskId, ClientUserTask>;
  /** The comments on each task, oldest first. The index of a comment is its position here, counted from one. */
  readonly comments: Map<TaskId, readonly AppendComment[]>;
  readonly emails: Map<TaskId, ReadonlyMap<CommunicationMessageId, Email>>;
  readonly conversations: Map<FacebookPsid, Conversation>;
  readonly calls: Map<CallSessionId, Call>;

  readonly rooms: Map<RoomGroupId, Room>;
  /** Chats by `chatKey`. */
  readonly chats: Map<string, Chat>;

  /** The notifications of each user, newest first. */
  readonly notifications: Map<UserId, readonly UserClientNotification[]>;
  readonly lastFullAck: Map<UserId, ClientNotificationId>;

  readonly files: Map<FileId, StoredFile>;
  /** Functions that return the next page of a query's results. The key is the request's path followed by the cursor. */
  readonly nextPageByCursor: Map<string, (count: number) => Reply>;
  readonly channel: ReturnType<typeof makeChannel>;
}

/** Returns the key of a chat in `Company.chats`, which is the same for both users of a private chat. */
export const chatKey = (room: RoomId): string =>
  room.__tpe === 'SubscribedRoom' ? room.room : [room.from, room.to].sort().join(' ');

/** Finds a user by user name, ignoring case: users invited as "Eva@example.com" may sign in as "eva@example.com". */
export const findUserByName = ({ people }: Company, userName: string) =>
  [...people.values()].find((person) => person.userName.toLowerCase() === userName.toLowerCase());
