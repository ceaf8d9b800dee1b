import { Effect } from '../effect';
import { cacheDirectory, writeBlob } from './Files';
import { getIdNow } from './IdSource';
import { type PickedFile, unknownType } from './PickedFile';

const choose = (accept: string) =>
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

const pickOf = (accept: string): Effect.Effect<PickedFile | undefined, Error> =>
  Effect.gen(function* () {
    const file = yield* choose(accept);
    if (!file) return undefined;
    const uri = `${cacheDirectory}/${yield* getIdNow}/file`;
    yield* writeBlob(uri, file);
    return { fileName: file.name, type: file.type || unknownType, uri, fileSize: file.size };
  });

/** Lets the user choose a file. Returns undefined if they cancel. */
export const pickDocument = pickOf('');
export const pickImage = pickOf('image/*');
