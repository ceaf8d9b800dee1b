import { int64, optional, record, type Type, text } from '../../core/Codec';
import { fileName } from '../../core/fileNames';
import { FileId } from '../shared/Ids';

export const MessageAttachmentData = record('MessageAttachmentData', {
  mediaType: text,
  size: int64,
  name: optional(fileName),
});
export type MessageAttachmentData = Type<typeof MessageAttachmentData>;

/** A file in a messenger message. `data` is absent until the service has processed the file. */
export const MessageAttachment = record('MessageAttachment', { fileId: FileId, data: optional(MessageAttachmentData) });
export type MessageAttachment = Type<typeof MessageAttachment>;
