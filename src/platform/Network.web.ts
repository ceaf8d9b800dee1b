import { Effect } from '../effect';

const events = ['online', 'offline'];

export const isOffline = () => !navigator.onLine;

/** Calls `onChange` when the browser goes online or offline. Returns an effect that removes the listener. */
export const listen = (onChange: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    for (const event of events) window.addEventListener(event, onChange);
    return Effect.sync(() => {
      for (const event of events) window.removeEventListener(event, onChange);
    });
  });
