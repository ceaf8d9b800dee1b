import { endOfDay, startOfDay } from '../core/DateTimeUtil';
import type { SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import { repeatWithForegroundRestart } from '../platform/foreground';
import type { MainScreenState } from './MainScreenState';

/** Updates `today` at midnight, and whenever the app returns to the foreground. */
export const keepTodayCurrent = (state: SourceRef<MainScreenState>) =>
  repeatWithForegroundRestart(
    Effect.gen(function* () {
      const now = yield* Clock.currentTimeMillis;
      yield* state.part('today').set(startOfDay(now));
      yield* Effect.sleep(endOfDay(now) - now + 1000);
    }),
  );
