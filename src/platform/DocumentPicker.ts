import { errorCodes, isErrorWithCode, keepLocalCopy, pick, types } from '@react-native-documents/picker';
import type { Effect } from '../effect';
import { attempt } from './attempt';
import { type PickedFile, unknownMimeType } from './PickedFile';

const makePicker = (type: string): Effect.Effect<PickedFile | undefined, Error> =>
  attempt(async () => {
    const picked = await pick({ type }).catch((reason) => {
      if (isErrorWithCode(reason) && reason.code === errorCodes.OPERATION_CANCELED) return [];
      throw reason;
    });
    const file = picked[0];
    if (!file) return undefined;
    // The app uploads a copy, because the picked URI may expire before the upload and may not reveal the file's size.
    const [copy] = await keepLocalCopy({
      files: [{ uri: file.uri, fileName: 'file' }],
      destination: 'cachesDirectory',
    });
    if (copy.status === 'error') throw new Error('The file cannot be copied'); // the library's message quotes the name
    return {
      fileName: file.name ?? 'file',
      type: file.type ?? unknownMimeType,
      uri: copy.localUri,
      fileSize: file.size ?? 0,
    };
  });

/** Lets the user choose a file. Returns undefined if they cancel. */
export const pickDocument = makePicker(types.allFiles);
export const pickImage = makePicker(types.images);
