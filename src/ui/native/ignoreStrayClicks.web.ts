const nameOf = (button: Element | null | undefined) => button?.ariaLabel ?? button?.textContent;

const ignore = (event: Event) => {
  event.stopPropagation();
  event.preventDefault();
};

/**
 * Ignores the second click of a double click if the first one has put another button in its place, because the user did
 * not mean that button. One of the same name still works: a double click on "Back" goes back twice.
 */
const makeClickFilter = () => {
  let last: { readonly button: Element | null; readonly at: readonly [number, number] } | undefined;
  return (event: MouseEvent) => {
    const before = last;
    const button = (event.target as Element).closest('[tabindex]');
    last = { button, at: [event.clientX, event.clientY] };
    // Browsers also report taps on two adjacent buttons as a double click.
    const isStillThere = before?.button?.contains(document.elementFromPoint(...before.at));
    if (event.detail >= 2 && !isStillThere && nameOf(button) !== nameOf(before?.button)) ignore(event);
  };
};

/** Selectors for elements in which a held key may repeat: Enter writes new lines, and Space writes or scrolls. */
const repeatTargets = new Map([
  ['Enter', 'textarea'],
  [' ', '*'],
]);

/** Lets a held key press a button only once, and ignores its repeats in an element that takes the focus meanwhile. */
const makeKeyFilter = () => {
  let pressed: EventTarget | null;
  return (event: KeyboardEvent) => {
    const { key, repeat, target } = event;
    const texts = repeatTargets.get(key);
    if (!repeat) pressed = target;
    else if (texts && !(target === pressed && (target as Element).matches(texts))) ignore(event);
  };
};

/** Ignores clicks and held keys that would press a button by accident. Returns a function that ends this. */
export const ignoreStrayClicks = () => {
  const listeners = new AbortController();
  const before = { capture: true, signal: listeners.signal };
  addEventListener('click', makeClickFilter(), before);
  addEventListener('keydown', makeKeyFilter(), before);
  return () => listeners.abort();
};
