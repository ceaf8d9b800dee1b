import { Effect } from '../effect';
import { cacheDirectory, list, remove, writeBlob } from './Files';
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
    document.body.append(input); // Safari forgets one that is not on the page
    input.click();
    return Effect.sync(() => input.remove());
  });

const folder = `${cacheDirectory}/picked`;
const day = 86_400_000;
const removeOld = Effect.flatMap(list(folder), (times) =>
  Effect.forEach(times, (time) => (Number(time) < Date.now() - day ? remove(`${folder}/${time}`) : Effect.void)),
);

const pickOf = (accept: string): Effect.Effect<PickedFile | undefined, Error> =>
  Effect.gen(function* () {
    const file = yield* choose(accept);
    if (!file) return undefined;
    yield* removeOld;
    const uri = `${folder}/${Date.now()}/file`;
    yield* writeBlob(uri, file);
    return { fileName: file.name, type: file.type || unknownType, uri, fileSize: file.size };
  });

/** Lets the user choose a file; undefined when they give up. */
export const pickDocument = pickOf('');
export const pickImage = pickOf('image/*');
