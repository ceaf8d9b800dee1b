import { Effect } from '../../effect';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../LocalStorageRuntime';

/**
 * Matches the app's own files: copies of picked files, images from e-mails, and folders of attachments. Libraries store
 * other files in the same folders, which must not be deleted.
 */
const ownFileNames = /^[\da-f]{8}-|-attachments$/i;

/** Deletes downloaded attachments and copies of picked files, except for files that a user has yet to send. */
export const clearFiles = Effect.gen(function* () {
  const storedDrafts = yield* LocalStorageRuntime.loadDraftsOfAllUsers;
  // Earlier releases stored attachments in the documents folder.
  for (const folder of [Files.cacheDirectory, Files.documentsDirectory]) {
    for (const name of yield* Files.list(folder)) {
      const isNeeded = storedDrafts.some((text) => text.includes(`/${name}/`));
      if (ownFileNames.test(name) && !isNeeded) yield* Files.remove(`${folder}/${name}`);
    }
  }
});
