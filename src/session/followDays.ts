import { endOfDay, startOfDay } from '../core/DateTimeUtil';
import type { SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import type { MainScreenState } from './MainScreenState';
import { repeatInFront } from './repeatInFront';

/** Updates `today` at midnight, and whenever the app returns to the foreground. */
export const followDays = (state: SourceRef<MainScreenState>) =>
  repeatInFront(
    Effect.gen(function* () {
      const now = yield* Clock.currentTimeMillis;
      yield* state.part('today').set(startOfDay(now));
      yield* Effect.sleep(endOfDay(now) - now + 1000);
    }),
  );
