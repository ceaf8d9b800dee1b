import { Effect } from '../effect';

// The browser's back button removes one entry from the page's history, so there is one entry for each listener.

const listeners: (() => boolean)[] = [];
/** True while the browser goes back as requested by `syncHistory`. */
let isGoingBack = false;

const countHistoryEntries = () => (history.state as { readonly listeners?: number } | null)?.listeners ?? 0;
const syncHistory = () => {
  const missing = listeners.length - countHistoryEntries();
  if (isGoingBack || missing === 0) return;
  if (missing < 0) {
    isGoingBack = true;
    history.go(missing);
  } else {
    for (let count = countHistoryEntries() + 1; count <= listeners.length; count++)
      history.pushState({ listeners: count }, '');
  }
};

addEventListener('popstate', () => {
  if (isGoingBack || countHistoryEntries() > listeners.length) {
    isGoingBack = false;
    syncHistory();
  } else {
    for (const pressed of listeners.slice(countHistoryEntries()).reverse()) pressed();
  }
});
syncHistory(); // after a reload, the history may still have old entries

/** Handles the browser's back button. The result of the handler has no effect. Returns an effect that removes it. */
export const listen = (handler: () => boolean): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    listeners.push(handler);
    syncHistory();
    return Effect.sync(() => {
      listeners.splice(listeners.lastIndexOf(handler), 1);
      syncHistory();
    });
  });

const escapeHandlers: (() => void)[] = [];
addEventListener(
  'keydown',
  (event) => {
    const close = escapeHandlers.at(-1);
    // An open modal dialog of the browser and an input method handle the Escape key themselves.
    if (event.key !== 'Escape' || !close || event.isComposing || document.querySelector('dialog:modal')) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) close();
  },
  true,
);

/** Only the newest handler receives the Escape key, wherever the focus is. Returns an effect that removes it. */
export const listenToEscape = (handler: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    escapeHandlers.push(handler);
    return Effect.sync(() => escapeHandlers.splice(escapeHandlers.lastIndexOf(handler), 1));
  });

/** Does nothing, since a page cannot close itself. */
export const exitApp: Effect.Effect<void> = Effect.void;
