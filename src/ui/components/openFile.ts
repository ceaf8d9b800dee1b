import type { DownloadFileRequest } from '../../services/files/DownloadFileRequest';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';
import { orTell } from './orTell';

/** Shows an attachment in another app, or tells that it cannot be had. */
export const openFile = (host: Pick<SessionContext, 'runtime' | 'notices'>, file: DownloadFileRequest) =>
  orTell(host, host.runtime.fileDownload.open(file), Labels.notDone.file, 'Failed to open a file');
