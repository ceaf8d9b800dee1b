import { isDeepEqual } from '../../../core/isDeepEqual';
import { Effect } from '../../../effect';
import type { DownloadFileRequest } from '../../../services/files/DownloadFileRequest';
import type { SessionContext } from '../../../session/SessionContext';
import { Labels } from '../../labels/Labels';
import { runOrNotify } from '../runOrNotify';

/**
 * Downloads an attachment and opens it in another app, or shows a notice if that fails. If the user has gone to another
 * screen by then, only stores the file for the next press.
 */
export const openFile = (host: Pick<SessionContext, 'runtime' | 'notices' | 'state'>, file: DownloadFileRequest) =>
  Effect.suspend(() => {
    const getScreen = () => host.state.now().navigationState.at(-1);
    const pressedOn = getScreen();
    const open = host.runtime.fileDownload.open(file, () => isDeepEqual(getScreen(), pressedOn));
    return runOrNotify(host, open, Labels.notDone.file, 'Failed to open a file');
  });
