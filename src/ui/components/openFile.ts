import type { DownloadFileRequest } from '../../services/files/DownloadFileRequest';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';
import { runOrNotify } from './runOrNotify';

/** Downloads an attachment and opens it in another app, or shows a notice if that fails. */
export const openFile = (host: Pick<SessionContext, 'runtime' | 'notices'>, file: DownloadFileRequest) =>
  runOrNotify(host, host.runtime.fileDownload.open(file), Labels.notDone.file, 'Failed to open a file');
