import './getRandomValues';
import { v1, v4 } from 'uuid';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

interface RNID {
  readonly getIdNow: () => Promise<string>;
  readonly getIdForTimestamp: (millis: number) => Promise<string>;
  readonly getRandomId: () => Promise<string>;
}
const native = nativeModule<RNID>('RNID');

const makeId = (callNative: (module: RNID) => Promise<string>, generate: () => string): Effect.Effect<string> => {
  const made = Effect.sync(generate);
  return native
    ? Effect.catch(
        attempt(() => callNative(native)),
        () => made,
      )
    : made;
};

/** Creates a time-based id, in canonical form. */
export const getIdNow = makeId(
  (module) => module.getIdNow(),
  () => v1(),
);
let idCount = 0;
/** Creates an id with the given time (Unix ms). Ids with the same time sort in the order in which they were created. */
export const getIdForTimestamp = (millis: number) =>
  makeId(
    (module) => module.getIdForTimestamp(millis),
    () => v1({ msecs: millis, nsecs: idCount++ % 10_000 }),
  );
/** Creates a random id, which does not reveal when it was created. */
export const getRandomId = makeId(
  (module) => module.getRandomId(),
  () => v4(),
);
