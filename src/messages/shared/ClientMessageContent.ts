import { boolean, int64, optional, record, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { fileName } from '../../core/fileNames';
import { FileId } from './Ids';

export const ClientTextContent = record('ClientTextContent', {
  content: text,
  isPrivate: withDefault(boolean, false),
});
export type ClientTextContent = Type<typeof ClientTextContent>;

export const ClientFileContent = record('ClientFileContent', {
  fileName,
  mimeType: text,
  size: int64,
  fileId: FileId,
  /** The id that an e-mail's HTML uses to refer to an embedded image. */
  contentId: optional(text),
});
export type ClientFileContent = Type<typeof ClientFileContent>;

/** The content of a chat message or comment: text or a file. */
export const ClientMessageContent = taggedUnion('ClientMessageContent', { ClientTextContent, ClientFileContent });
export type ClientMessageContent = Type<typeof ClientMessageContent>;
