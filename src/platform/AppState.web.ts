import { Effect } from '../effect';

const state = () => (document.visibilityState === 'visible' ? 'active' : 'background');

export const current: Effect.Effect<'active' | 'background'> = Effect.sync(state);

/** Tells when the page is shown and when it is hidden. The inner effect removes the listener. */
export const listen = (handler: (state: 'active' | 'background') => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const listener = () => handler(state());
    document.addEventListener('visibilitychange', listener);
    return Effect.sync(() => document.removeEventListener('visibilitychange', listener));
  });
