import { Effect } from '../../effect';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../LocalStorageRuntime';

/**
 * Names of copies of picked files, of images from e-mails, and of attachment folders. Files of libraries in the same
 * place have other names.
 */
const ownFileNames = /^[\da-f]{8}-|-attachments$/i;

/** Deletes all files that were downloaded or picked, except those that a user of this device still has to send. */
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
