import { idOf } from '../../src/core/Id';
import { FileId } from '../../src/messages/shared/Ids';
import { newId } from '../company/newId';
import { json, refused } from '../reply';
import { bytes, path, route } from '../route';

const spaces = ['Messenger', 'EmailAttachment', 'AzureBotServices', 'ContactNote', 'TaskComment', 'BusinessChat'];
/** The spaces by the header's text: Base64 for addresses, with padding, of compact JSON. */
const spaceOf = new Map(
  spaces.map((__tpe) => {
    const text = Buffer.from(JSON.stringify({ __tpe })).toString('base64');
    return [text.replaceAll('+', '-').replaceAll('/', '_'), __tpe];
  }),
);

/** The name in the quotes, or the one beyond ASCII that may follow it. */
const fileNameIn = (disposition = '') => {
  const found = /^attachment; filename="((?:[^"\\]|\\.)+)"(?:; filename\*=UTF-8''(\S+))?$/.exec(disposition);
  if (!found) return undefined;
  return found[2] ? decodeURIComponent(found[2]) : found[1]!.replace(/\\(.)/g, '$1');
};

export const files = [
  route({
    method: 'POST',
    path: path`/file-upload/upload/${idOf('FileUpload')}`,
    access: 'file',
    body: bytes,
    answer: ({ company, headers, body }) => {
      const space = spaceOf.get(String(headers['x-quelvan-file-space']));
      const fileName = fileNameIn(headers['content-disposition']);
      const mimeType = headers['content-type'];
      if (!space) return refused(400, 'x-quelvan-file-space names no file space');
      if (!fileName) return refused(400, 'Content-Disposition names no file');
      if (!mimeType) return refused(415, 'Content-Type is missing');
      const fileId: FileId = newId();
      company.files.set(fileId, { space, fileName, mimeType, bytes: body });
      return json(FileId, fileId);
    },
  }),
  route({
    method: 'GET',
    path: path`/task/file/${FileId}/stream`,
    access: 'file',
    answer: ({ company, at: [fileId] }) => {
      const file = company.files.get(fileId);
      return file?.space === 'TaskComment'
        ? { status: 200, headers: { 'Content-Type': file.mimeType }, body: file.bytes }
        : refused(404, 'No such file');
    },
  }),
];
