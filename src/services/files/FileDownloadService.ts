import { toSafeFileName } from '../../core/fileNames';
import { hasDotSegment, tokenHeader } from '../../core/HttpRequest';
import { url } from '../../core/HttpServer';
import type { HttpService, Token } from '../../core/HttpService';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { FileId, UserId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import * as FileTransfer from '../../platform/FileTransfer';
import { untilForeground } from '../../platform/foreground';
import { ExchangeFailure } from '../../platform/HttpExchange';
import { getIdNow } from '../../platform/IdSource';
import { openFile } from '../../platform/Opening';
import { isBrowser } from '../../platform/Platform';
import { failureReasonFromStatus, toFailureReason } from '../api/operation';
import type { DownloadFileRequest } from './DownloadFileRequest';

const fail = (reason: FailureReason, message: string) => Effect.fail<RequestFailure>({ reason, message });

/** Downloads a file into a folder and returns its path. Replaces a file of the same name only by a complete one. */
const download = (
  { server, text }: Token,
  path: string,
  folder: string,
  name: string,
): Effect.Effect<string, RequestFailure> =>
  Effect.gen(function* () {
    if (hasDotSegment(path)) return yield* fail('Refused', `Invalid file path: ${path}`);
    const temporary = `${Files.cacheDirectory}/${yield* getIdNow}`;
    const stored = `${folder}/${name}`;
    const store = Effect.andThen(Files.makeDirectory(folder), Files.rename(temporary, stored));
    const headers = [tokenHeader(text), ['Accept', '*/*']] as const;
    return yield* FileTransfer.download({ url: url(server, path), headers, path: temporary }).pipe(
      Effect.catch((failure) => fail(failure instanceof ExchangeFailure ? 'NotArrived' : 'Broken', failure.message)),
      Effect.flatMap(({ status }) =>
        // The original error is dropped, because it names the file, which must not be logged.
        status === 200
          ? Effect.catch(Effect.as(store, stored), () => fail('Broken', 'The file cannot be stored'))
          : fail(failureReasonFromStatus(status), `Unexpected status: ${status}`),
      ),
      Effect.ensuring(Effect.ignore(Files.remove(temporary))),
    );
  });

/** Returns the path of a file on this device. Downloads it only if it is not there yet. */
const downloadOnce = <E>(getToken: Effect.Effect<Token, E>, path: string, folder: string, name: string) =>
  Effect.gen(function* () {
    const stored = `${folder}/${name}`;
    if (yield* Effect.orElseSucceed(Files.exists(stored), () => false)) return stored;
    return yield* download(yield* getToken, path, folder, name);
  });

/** Downloads attachments and avatars from the service. */
export const makeFileDownloadService = (http: HttpService) => ({
  /**
   * Downloads an attachment and opens it, unless the user has signed out or `isWanted` returns false by then. The next
   * press opens the downloaded file at once.
   */
  open: ({ file, path, folder }: DownloadFileRequest, isWanted = () => true) =>
    Effect.gen(function* () {
      const user = yield* http.credentials;
      const getToken = Effect.mapError(http.token({ verify: true }), (failure) => ({
        reason: toFailureReason(failure),
        message: `Unable to get HTTP token: ${failure}`,
      }));
      // Each file has a folder of its own, since names are not unique.
      const fileFolder = `${Files.cacheDirectory}/${folder}/${file.fileId}`;
      const stored = yield* downloadOnce(getToken, path, fileFolder, toSafeFileName(file.fileName));
      if (!isBrowser) yield* untilForeground; // Android opens no files while the app is in the background
      // Logging out has deleted the user's files, but not this one.
      if ((yield* http.credentials) !== user) return yield* Effect.ignore(Files.remove(stored));
      if (isWanted()) yield* Effect.catch(openFile(stored, file.mimeType), ({ message }) => fail('NoApp', message));
    }),
  /** Returns the local path of an image in the text of an e-mail. Downloads the image if it is not there yet. */
  cachedEmailAttachment: (fileId: FileId, contentId: string, token: Token) =>
    downloadOnce(
      Effect.succeed(token),
      `email/attachment/${fileId}`,
      Files.cacheDirectory,
      `${fileId}_${toSafeFileName(contentId)}`,
    ),
  downloadAvatar: (userId: UserId, token: Token) =>
    download(token, `user/photo/${userId}`, `${Files.documentsDirectory}/avatars`, `${userId}.png`),
});
export type FileDownloadService = ReturnType<typeof makeFileDownloadService>;
