import { useEffect, useReducer } from 'react';
import { Effect } from '../../effect';
import * as AppState from '../../platform/AppState';

/** The longest delay that a timer supports, in milliseconds. */
const maxTimerDelayMs = 2 ** 31 - 1;

/** Returns a function that renders the component again. */
export const useRerender = (): (() => void) => useReducer((draws: number) => draws + 1, 0)[1];

/** Renders the component again at `moment`, and when the app becomes active, in case the phone slept past `moment`. */
export const useRerenderAt = (moment: number | undefined) => {
  const rerender = useRerender();
  useEffect(() => {
    if (moment === undefined) return;
    const timer = setTimeout(rerender, Math.min(moment - Date.now(), maxTimerDelayMs));
    return () => clearTimeout(timer);
  });
  useEffect(() => {
    const stop = Effect.runSync(AppState.listen((state) => state === 'active' && rerender()));
    return () => Effect.runSync(stop);
  }, [rerender]);
};
