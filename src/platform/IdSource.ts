import './getRandomValues';
import { v1 } from 'uuid';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

const native = nativeModule<{ readonly getIdNow: () => Promise<string> }>('RNID');
const here = Effect.sync(() => v1());

/** A new time-based id in its canonical text form. */
export const getIdNow: Effect.Effect<string> = native
  ? Effect.catch(
      attempt(() => native.getIdNow()),
      () => here,
    )
  : here;
