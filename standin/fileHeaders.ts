import type { IncomingHttpHeaders } from 'node:http';
import { refuse } from './reply';

/** The name in the quotes, or the one beyond ASCII that may follow it. */
const fileNameIn = (disposition = '') => {
  const found = /^attachment; filename="((?:[^"\\]|\\.)+)"(?:; filename\*=UTF-8''(\S+))?$/.exec(disposition);
  if (!found) return undefined;
  return found[2] ? decodeURIComponent(found[2]) : found[1]!.replace(/\\(.)/g, '$1');
};

/** What an upload says of its file. */
export const fileHeaders = (headers: IncomingHttpHeaders) => ({
  fileName: fileNameIn(headers['content-disposition']) ?? refuse(400, 'Content-Disposition names no file'),
  mimeType: headers['content-type'] ?? refuse(415, 'Content-Type is missing'),
});
