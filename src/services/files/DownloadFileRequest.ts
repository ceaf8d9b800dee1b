import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { AddressBookId, CommunicationMessageId, ContactId, FacebookPsid } from '../../messages/shared/Ids';
import { contactPath } from '../api/AddressBookRouting';
import { chatPath } from '../api/MessagingRouting';
import { conversationPath } from '../api/MessengerConversationRouting';

/** An attachment to download: its path on the server, and the folder on this device to store it in. */
export interface DownloadFileRequest {
  readonly file: ClientFileContent;
  readonly path: string;
  readonly folder: string;
}

export const taskAttachment = (file: ClientFileContent): DownloadFileRequest => ({
  file,
  path: `task/file/${file.fileId}/stream`,
  folder: 'task-attachments',
});
export const emailAttachment = (file: ClientFileContent): DownloadFileRequest => ({
  file,
  path: `email/attachment/${file.fileId}`,
  folder: 'email-attachments',
});
export const messengerAttachment = (
  chatRoom: FacebookPsid,
  messageId: CommunicationMessageId,
  file: ClientFileContent,
): DownloadFileRequest => ({
  file,
  path: `${conversationPath(chatRoom)}/file/${messageId}/${file.fileId}`,
  folder: 'messenger-attachments',
});
/** An attachment in a chat between colleagues. */
export const chatAttachment = (
  room: RoomId,
  messageId: ClientRoomMessageId,
  file: ClientFileContent,
): DownloadFileRequest => ({
  file,
  path: `${chatPath(room)}/file/${messageId}/stream`,
  folder: 'chat-attachments',
});
export const contactNoteAttachment = (
  contactId: ContactId,
  abId: AddressBookId,
  file: ClientFileContent,
): DownloadFileRequest => ({
  file,
  path: `${contactPath(contactId, abId)}/note/file/${file.fileId}/stream`,
  folder: 'note-attachments',
});
