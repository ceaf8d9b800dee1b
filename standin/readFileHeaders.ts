import type { IncomingHttpHeaders } from 'node:http';
import { refuse } from './reply';

/** Reads the file name from a Content-Disposition header. `filename*` takes precedence: it allows all characters. */
const fileNameIn = (disposition = '') => {
  const found = /^attachment; filename="((?:[^"\\]|\\.)+)"(?:; filename\*=UTF-8''(\S+))?$/.exec(disposition);
  if (!found) return undefined;
  return found[2] ? decodeURIComponent(found[2]) : found[1]!.replace(/\\(.)/g, '$1');
};

/** Reads the name and MIME type of an uploaded file from the headers of its request. */
export const readFileHeaders = (headers: IncomingHttpHeaders) => ({
  fileName: fileNameIn(headers['content-disposition']) ?? refuse(400, 'Content-Disposition has no file name'),
  mimeType: headers['content-type'] ?? refuse(415, 'Content-Type is missing'),
});
