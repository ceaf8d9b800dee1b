import { Effect } from '../effect';

// The browser's back button takes away one entry of the page's history. So there is one for each listener.

const listeners: (() => boolean)[] = [];
/** Until the browser has gone back as it was asked to. */
let returning = false;

const entries = () => (history.state as { readonly listeners?: number } | null)?.listeners ?? 0;
const adjust = () => {
  const missing = listeners.length - entries();
  if (returning || missing === 0) return;
  if (missing < 0) {
    returning = true;
    history.go(missing);
  } else {
    for (let count = entries() + 1; count <= listeners.length; count++) history.pushState({ listeners: count }, '');
  }
};

addEventListener('popstate', () => {
  if (returning || entries() > listeners.length) {
    returning = false;
    adjust();
  } else {
    for (const pressed of listeners.slice(entries()).reverse()) pressed();
  }
});
adjust(); // the page may have been loaded again

/** The handler says whether it did something. The inner effect removes it. */
export const listen = (handler: () => boolean): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    listeners.push(handler);
    adjust();
    return Effect.sync(() => {
      listeners.splice(listeners.lastIndexOf(handler), 1);
      adjust();
    });
  });

const layers: (() => void)[] = [];
addEventListener(
  'keydown',
  (event) => {
    const close = layers.at(-1);
    // The browser's own dialogs lie above all others, and an input method takes the key for itself.
    if (event.key !== 'Escape' || !close || event.isComposing || document.querySelector('dialog:modal')) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) close();
  },
  true,
);

/** Only the newest handler hears the Escape key, wherever the focus is. The inner effect removes it. */
export const listenToEscape = (handler: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    layers.push(handler);
    return Effect.sync(() => layers.splice(layers.lastIndexOf(handler), 1));
  });

/** No page can close itself. */
export const exitApp: Effect.Effect<void> = Effect.void;
