import { Effect } from '../../effect';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../LocalStorageRuntime';

/** Copies of picked files, pictures from e-mails, and attachments. What libraries keep beside them has other names. */
const own = /^[\da-f]{8}-|-attachments$/i;

/** Removes the files that were opened or picked. Those that wait for another user of this phone stay. */
export const clearFiles = Effect.gen(function* () {
  const waiting = yield* LocalStorageRuntime.allWriting;
  // Earlier releases kept attachments among the documents.
  for (const folder of [Files.cacheDirectory, Files.documentsDirectory]) {
    for (const name of yield* Files.list(folder)) {
      const isNeeded = waiting.some((text) => text.includes(`/${name}/`));
      if (own.test(name) && !isNeeded) yield* Files.remove(`${folder}/${name}`);
    }
  }
});
