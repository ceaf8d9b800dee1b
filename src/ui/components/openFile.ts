import type { DownloadFileRequest } from '../../services/files/DownloadFileRequest';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';
import { orTell } from './orTell';

/** Downloads an attachment and opens it in another app, or shows a notice if that fails. */
export const openFile = (host: Pick<SessionContext, 'runtime' | 'notices'>, file: DownloadFileRequest) =>
  orTell(host, host.runtime.fileDownload.open(file), Labels.notDone.file, 'Failed to open a file');
