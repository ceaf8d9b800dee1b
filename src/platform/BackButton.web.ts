import { Effect } from '../effect';

// Each listener adds an entry to the browser's history, so that the back button does not leave the page.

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

/** Handles the browser's back button. Ignores the handler's result. Returns an effect that removes the handler. */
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
    // Modal `<dialog>` elements and input methods handle the Escape key themselves.
    if (event.key !== 'Escape' || !close || event.isComposing || document.querySelector('dialog:modal')) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) close();
  },
  true,
);

/**
 * Handles the Escape key, wherever the focus is. If there are several handlers, calls only the newest. Returns an
 * effect that removes the handler.
 */
export const listenToEscape = (handler: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    escapeHandlers.push(handler);
    return Effect.sync(() => escapeHandlers.splice(escapeHandlers.lastIndexOf(handler), 1));
  });

/** Does nothing, since a page cannot close itself. */
export const exitApp: Effect.Effect<void> = Effect.void;
