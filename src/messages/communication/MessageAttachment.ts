import { int64, optional, record, type Type, text } from '../../core/Codec';
import { fileName } from '../../core/fileNames';
import { FileId } from '../shared/Ids';

export const MessageAttachmentData = record('MessageAttachmentData', {
  mediaType: text,
  size: int64,
  name: optional(fileName),
});
export type MessageAttachmentData = Type<typeof MessageAttachmentData>;

/** A file of a messenger message. It has no data until the service has looked into it. */
export const MessageAttachment = record('MessageAttachment', { fileId: FileId, data: optional(MessageAttachmentData) });
export type MessageAttachment = Type<typeof MessageAttachment>;
