const nameOf = (button: Element | null | undefined) => button?.ariaLabel ?? button?.textContent;

const ignore = (event: Event) => {
  event.stopPropagation();
  event.preventDefault();
};

/**
 * Ignores the second click of a double click if the first click has put another button in the same place, because the
 * user did not mean that button. A button of the same name still works: a double click on "Back" goes back twice.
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

/** Where a held key may repeat: Enter in text areas, to add lines; Space in any element, to type or to scroll. */
const repeatTargets = new Map([
  ['Enter', 'textarea'],
  [' ', '*'],
]);

/** Lets a held key press only one button, once. If this moves the focus, the newly focused button ignores the key. */
const makeKeyFilter = () => {
  let pressed: EventTarget | null;
  return (event: KeyboardEvent) => {
    const { key, repeat, target } = event;
    const repeatSelector = repeatTargets.get(key);
    if (!repeat) pressed = target;
    else if (repeatSelector && !(target === pressed && (target as Element).matches(repeatSelector))) ignore(event);
  };
};

/** Ignores clicks and held keys that would press a button by accident, until the returned function is called. */
export const ignoreStrayClicks = () => {
  const listeners = new AbortController();
  const listenerOptions = { capture: true, signal: listeners.signal };
  addEventListener('click', makeClickFilter(), listenerOptions);
  addEventListener('keydown', makeKeyFilter(), listenerOptions);
  return () => listeners.abort();
};
