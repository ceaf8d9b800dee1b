import { Effect } from '../effect';

const state = () => (document.visibilityState === 'visible' ? 'active' : 'background');

export const current: Effect.Effect<'active' | 'background'> = Effect.sync(state);

/** Reports when the page is shown or hidden. Returns an effect that removes the listener. */
export const listen = (handler: (state: 'active' | 'background') => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const listener = () => handler(state());
    document.addEventListener('visibilitychange', listener);
    return Effect.sync(() => document.removeEventListener('visibilitychange', listener));
  });
