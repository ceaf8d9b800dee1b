import { Effect } from '../effect';
import { cacheDirectory, writeBlob } from './Files';
import { getIdNow } from './IdSource';
import { type PickedFile, unknownMimeType } from './PickedFile';

const chooseFile = (accept: string) =>
  Effect.callback<File | undefined>((resume) => {
    const input = document.createElement('input');
    Object.assign(input, { type: 'file', accept, hidden: true });
    const end = () => {
      input.remove();
      resume(Effect.succeed(input.files?.[0]));
    };
    input.onchange = end;
    input.oncancel = end;
    document.body.append(input); // Safari discards inputs that are not on the page
    input.click();
    return Effect.sync(() => input.remove());
  });

const makePicker = (accept: string): Effect.Effect<PickedFile | undefined, Error> =>
  Effect.gen(function* () {
    const file = yield* chooseFile(accept);
    if (!file) return undefined;
    const uri = `${cacheDirectory}/${yield* getIdNow}/file`;
    yield* writeBlob(uri, file);
    return { fileName: file.name, type: file.type || unknownMimeType, uri, fileSize: file.size };
  });

/** Lets the user choose a file. Returns undefined if they cancel. */
export const pickDocument = makePicker('');
export const pickImage = makePicker('image/*');
