import { family, type Type } from '../../core/Codec';
import type { Id } from '../../core/Id';
import { Base64Url } from '../../effect';

/** What on the server a file belongs to. */
const FileSpace = family('FileSpace', {
  Messenger: {},
  EmailAttachment: {},
  AzureBotServices: {},
  ContactNote: {},
  TaskComment: {},
  BusinessChat: {},
});
type FileSpace = Type<typeof FileSpace>;

/** Where a file is sent that nothing on the service waits for yet. */
export const uploadTo = (space: FileSpace, id: Id) => ({
  id,
  path: `/file-upload/upload/${id}`,
  headers: [['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))]] as const,
});
