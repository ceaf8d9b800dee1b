import { safeFileName } from '../../core/fileNames';
import { climbs, tokenHeader } from '../../core/HttpRequest';
import { url } from '../../core/HttpServer';
import type { HttpService, Token } from '../../core/HttpService';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Effect, Semaphore } from '../../effect';
import type { FileId, UserId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import * as FileTransfer from '../../platform/FileTransfer';
import { getIdNow } from '../../platform/IdSource';
import { openFile } from '../../platform/Opening';
import { reasonOf, reasonOfStatus } from '../api/operation';
import type { DownloadFileRequest } from './DownloadFileRequest';

const fail = (reason: FailureReason, message: string) => Effect.fail<RequestFailure>({ reason, message });

/** Downloads to a temporary place, so that what `keep` gives a name is always whole. */
const download = (
  { server, text }: Token,
  path: string,
  keep: (temporary: string) => Effect.Effect<string, Error>,
): Effect.Effect<string, RequestFailure> =>
  Effect.gen(function* () {
    if (climbs(path)) return yield* fail('Refused', `Not an address of a file: ${path}`);
    const temporary = `${Files.cacheDirectory}/${yield* getIdNow}`;
    const headers = [tokenHeader(text), ['Accept', '*/*']] as const;
    return yield* FileTransfer.download({ url: url(server, path), headers, path: temporary }).pipe(
      Effect.catch(({ message }) => fail('Unanswered', message)),
      Effect.flatMap(({ status }) =>
        status === 200
          ? Effect.catch(keep(temporary), () => fail('Broken', 'The file cannot be stored')) // its text has the name
          : fail(reasonOfStatus(status), `Unexpected status: ${status}`),
      ),
      Effect.ensuring(Effect.ignore(Files.remove(temporary))),
    );
  });

/** Replaces what has this name. */
const storeAs = (folder: string, name: string) => (temporary: string) =>
  Effect.gen(function* () {
    const path = `${folder}/${name}`;
    yield* Files.makeDirectory(folder);
    yield* Files.rename(temporary, path);
    return path;
  });

/** The name itself, then "name_(1).txt" and so on. */
const freeName = (folder: string, name: string) =>
  Effect.gen(function* () {
    const dot = name.lastIndexOf('.');
    const [base, extension] = dot === -1 ? [name, ''] : [name.slice(0, dot), name.slice(dot)];
    let free = name;
    for (let n = 1; yield* Files.exists(`${folder}/${free}`); n++) free = `${base}_(${n})${extension}`;
    return free;
  });

/** Fetches files of the service. None that is already on this phone is overwritten, apart from pictures of users. */
export const makeFileDownloadService = (http: HttpService) => {
  const naming = Semaphore.makeUnsafe(1);

  return {
    /** Fetches an attachment and shows it in another app, unless the user has signed out meanwhile. */
    open: ({ file, path, folder }: DownloadFileRequest) =>
      Effect.gen(function* () {
        const user = yield* http.credentials;
        const token = yield* Effect.mapError(http.token({ verify: true }), (failure) => ({
          reason: reasonOf(failure),
          message: `Unable to get HTTP token: ${failure}`,
        }));
        const into = `${Files.cacheDirectory}/${folder}`;
        const stored = yield* download(token, path, (temporary) =>
          naming.withPermit(
            Effect.flatMap(freeName(into, safeFileName(file.fileName)), (name) => storeAs(into, name)(temporary)),
          ),
        );
        if ((yield* http.credentials) !== user) return;
        yield* openFile(stored, file.mimeType); // fails where no app can show it
      }),
    /** Yields where an image within an e-mail lies, and fetches it only once. */
    cachedEmailAttachment: (fileId: FileId, contentId: string, token: Token) =>
      Effect.gen(function* () {
        const name = `${fileId}_${safeFileName(contentId)}`;
        const path = `${Files.cacheDirectory}/${name}`;
        if (yield* Files.exists(path)) return path;
        return yield* download(token, `email/attachment/${fileId}`, storeAs(Files.cacheDirectory, name));
      }),
    downloadAvatar: (userId: UserId, token: Token) =>
      download(token, `user/photo/${userId}`, storeAs(`${Files.documentsDirectory}/avatars`, `${userId}.png`)),
  };
};
export type FileDownloadService = ReturnType<typeof makeFileDownloadService>;
