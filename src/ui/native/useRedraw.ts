import { useEffect, useReducer } from 'react';
import { Effect } from '../../effect';
import * as AppState from '../../platform/AppState';

/** A timer cannot wait any longer. */
const longestWait = 2 ** 31 - 1;

/** Draws the component again. */
export const useRedraw = (): (() => void) => useReducer((draws: number) => draws + 1, 0)[1];

/** Draws the component again at that moment, and then at the next one. A phone that has slept may be past it. */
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
