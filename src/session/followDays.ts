import { endOfDay, startOfDay } from '../core/DateTimeUtil';
import type { SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import type { MainScreenState } from './MainScreenState';
import { repeatInFront } from './repeatInFront';

/** Keeps `today` current for as long as it runs. */
export const followDays = (state: SourceRef<MainScreenState>) =>
  repeatInFront(
    Effect.gen(function* () {
      const now = yield* Clock.currentTimeMillis;
      yield* state.part('today').set(startOfDay(now));
      yield* Effect.sleep(endOfDay(now) - now + 1000);
    }),
  );
