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

/** Where files are kept by what they belong to. */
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

/** Everything that was ever said with one customer on the messenger, in however many tasks. */
export interface Conversation {
  readonly contactId: ContactId;
  readonly gwId: GatewayId;
  readonly messages: readonly MessengerMessage[];
  /** What everybody had read when the company began, and how far the customer is. */
  readonly reads: ClientMessengerRoomReads;
  readonly readBy: ReadonlyMap<UserId, CommunicationMessageId>;
}

/** With the id that its author's app gave it: an edit changes the other one. */
export type Note = ClientNote & { readonly localId?: NoteId };

/** What colleagues said, the oldest first, and how far each has read. */
export interface Chat {
  readonly messages: readonly (ClientRoomMessage & { readonly clientId: ClientRoomMessageId })[];
  readonly reads: ReadonlyMap<UserId, ClientRoomMessageId>;
}
export interface Room {
  readonly id: RoomGroupId;
  readonly label: string;
  readonly owner: UserId;
  /** Whether each of them moderates it. */
  readonly members: ReadonlyMap<UserId, boolean>;
  /** Who has not answered yet, and by whom they were invited. */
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
  /** Who has handed the call over. It rings on both sides then. */
  readonly transferredFrom?: UserId;
  readonly transferredTo?: CallEndPoint;
  readonly skills: ReadonlySet<SkillId>;
  /** When it began to ring, and when it was answered. */
  readonly since: number;
  readonly connected?: number;
  /** Where it goes on for the other party. */
  readonly continuation?: CallContinuation;
}

/** Milliseconds spent in each place, without the present stay. */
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

/** All that the service knows of one customer company. What is changed here stays changed until the process ends. */
export interface Company {
  readonly people: Map<UserId, UserInfo>;
  /** What is kept of the passwords, by user name. */
  readonly verifiers: Map<string, Verifier>;
  /** Who has not accepted yet, and since when. */
  readonly invited: Map<UserId, number>;
  /** Who is not at work is in no place. */
  readonly places: Map<UserId, UserIn>;
  readonly usage: Map<UserId, Usage>;
  /** Who is on the phone. */
  readonly offHook: Set<UserId>;
  readonly savedQueries: Map<UserId, readonly SavedQuery[]>;

  /** As they are pushed, secrets included. */
  readonly gateways: ReadonlyMap<GatewayId, Json>;
  readonly mailAccounts: readonly MailAccount[];

  readonly contacts: Map<ContactId, Contact>;
  /** Both with the oldest first. */
  readonly contactHistory: Map<ContactId, readonly ContactHistoryEntry[]>;
  readonly notes: Map<ContactId, readonly Note[]>;

  readonly tasks: Map<TaskId, ClientUserTask>;
  /** A comment's index is its place in here, counted from one. */
  readonly comments: Map<TaskId, readonly AppendComment[]>;
  readonly emails: Map<TaskId, ReadonlyMap<CommunicationMessageId, Email>>;
  readonly conversations: Map<FacebookPsid, Conversation>;
  readonly calls: Map<CallSessionId, Call>;

  readonly rooms: Map<RoomGroupId, Room>;
  /** Group chats by their room, private ones by both users. */
  readonly chats: Map<string, Chat>;

  /** The newest first. */
  readonly notifications: Map<UserId, readonly UserClientNotification[]>;
  readonly lastFullAck: Map<UserId, ClientNotificationId>;

  readonly files: Map<FileId, StoredFile>;
  /** What continues a paged query, by path and cursor. */
  readonly cursors: Map<string, (count: number) => Reply>;
  readonly channel: ReturnType<typeof makeChannel>;
}

/** Under which its messages are kept: a private chat is the same from both sides. */
export const chatKey = (room: RoomId): string =>
  room.__tpe === 'SubscribedRoom' ? room.room : [room.from, room.to].sort().join(' ');

/** Whoever was invited as "Eva@example.com" signs in as "eva@example.com". */
export const personNamed = ({ people }: Company, userName: string) =>
  [...people.values()].find((person) => person.userName.toLowerCase() === userName.toLowerCase());
