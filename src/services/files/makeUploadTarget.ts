import { type Type, taggedUnion } from '../../core/Codec';
import type { Id } from '../../core/Id';
import { Base64Url, Effect } from '../../effect';
import { getIdNow } from '../../platform/IdSource';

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

const uploadPath = '/file-upload/upload/';

/** Returns the path and headers for uploading a file. The file's comment or note is created afterwards. */
export const makeUploadTarget = (space: FileSpace, id: Id) => ({
  id,
  path: `${uploadPath}${id}`,
  headers: [['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))]] as const,
});

/**
 * Returns the path for another attempt to upload a file. If the path contains an upload id, replaces it, because the
 * service may accept each id only once, even if the upload broke off.
 */
export const renewUploadPath = (path: string) =>
  Effect.map(getIdNow, (id) => (path.startsWith(uploadPath) ? `${uploadPath}${id}` : path));
