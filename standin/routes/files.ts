import { idCodecOf } from '../../src/core/Id';
import { FileId } from '../../src/messages/shared/Ids';
import { fileSpaces } from '../company/company';
import { newId } from '../company/newId';
import { readFileHeaders } from '../readFileHeaders';
import { json, makeErrorReply } from '../reply';
import { bytes, path, route } from '../route';

/** File spaces, keyed by their value in the request header: compact JSON in URL-safe Base64 with padding. */
const spacesByHeader = new Map(
  fileSpaces.map((__tpe) => {
    const text = Buffer.from(JSON.stringify({ __tpe })).toString('base64');
    return [text.replaceAll('+', '-').replaceAll('/', '_'), __tpe];
  }),
);

export const files = [
  route({
    method: 'POST',
    path: path`/file-upload/upload/${idCodecOf('FileUpload')}`,
    access: 'file',
    body: bytes,
    respond: ({ company, headers, body }) => {
      const space = spacesByHeader.get(String(headers['x-quelvan-file-space']));
      if (!space) return makeErrorReply(400, 'x-quelvan-file-space is missing or unknown');
      const fileId: FileId = newId();
      company.files.set(fileId, { space, ...readFileHeaders(headers), bytes: body });
      return json(FileId, fileId);
    },
  }),
];
