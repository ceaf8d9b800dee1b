import { errorCodes, isErrorWithCode, keepLocalCopy, pick, types } from '@react-native-documents/picker';
import type { Effect } from '../effect';
import { attempt } from './attempt';
import { type PickedFile, unknownType } from './PickedFile';

const pickOf = (type: string): Effect.Effect<PickedFile | undefined, Error> =>
  attempt(async () => {
    const picked = await pick({ type }).catch((reason) => {
      if (isErrorWithCode(reason) && reason.code === errorCodes.OPERATION_CANCELED) return [];
      throw reason;
    });
    const file = picked[0];
    if (!file) return undefined;
    // The picked address may stop working before the upload, and does not always tell its length.
    const [copy] = await keepLocalCopy({
      files: [{ uri: file.uri, fileName: 'file' }],
      destination: 'cachesDirectory',
    });
    if (copy.status === 'error') throw new Error('The file cannot be copied'); // its text has the name
    return {
      fileName: file.name ?? 'file',
      type: file.type ?? unknownType,
      uri: copy.localUri,
      fileSize: file.size ?? 0,
    };
  });

/** Lets the user choose a file; undefined when they give up. */
export const pickDocument = pickOf(types.allFiles);
export const pickImage = pickOf(types.images);
