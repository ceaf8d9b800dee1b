import { useEffect, useReducer } from 'react';
import { Effect } from '../../effect';
import * as AppState from '../../platform/AppState';

/** The longest delay that a timer supports, in milliseconds. */
const longestWait = 2 ** 31 - 1;

/** Returns a function that renders the component again. */
export const useRedraw = (): (() => void) => useReducer((draws: number) => draws + 1, 0)[1];

/** Renders the component again at `moment`, and when the app becomes active, in case the phone slept past `moment`. */
export const useRedrawAt = (moment: number | undefined) => {
  const redraw = useRedraw();
  useEffect(() => {
    if (moment === undefined) return;
    const timer = setTimeout(redraw, Math.min(moment - Date.now(), longestWait));
    return () => clearTimeout(timer);
  });
  useEffect(() => {
    const stop = Effect.runSync(AppState.listen((state) => state === 'active' && redraw()));
    return () => Effect.runSync(stop);
  }, [redraw]);
};
