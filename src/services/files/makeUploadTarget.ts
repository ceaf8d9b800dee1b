import { type Type, taggedUnion } from '../../core/Codec';
import type { Id } from '../../core/Id';
import { Base64Url } from '../../effect';

/** The kind of object that an uploaded file belongs to on the server. */
const FileSpace = taggedUnion('FileSpace', {
  Messenger: {},
  EmailAttachment: {},
  AzureBotServices: {},
  ContactNote: {},
  TaskComment: {},
  BusinessChat: {},
});
type FileSpace = Type<typeof FileSpace>;

/** Returns the path and headers for uploading a file. The file's comment or note is created afterwards. */
export const makeUploadTarget = (space: FileSpace, id: Id) => ({
  id,
  path: `/file-upload/upload/${id}`,
  headers: [['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))]] as const,
});
