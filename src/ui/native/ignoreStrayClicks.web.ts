const nameOf = (button: Element | null | undefined) => button?.ariaLabel ?? button?.textContent;

const ignore = (event: Event) => {
  event.stopPropagation();
  event.preventDefault();
};

/**
 * The second click of a double click is meant for what the first one hit. If something else has come there meanwhile, it
 * presses nothing, unless that is the same button again: who clicks on "Back" twice goes back twice.
 */
const hearClicks = () => {
  let last: { readonly button: Element | null; readonly at: readonly [number, number] } | undefined;
  return (event: MouseEvent) => {
    const before = last;
    const button = (event.target as Element).closest('[tabindex]');
    last = { button, at: [event.clientX, event.clientY] };
    // Taps on two buttons that stand side by side are also counted as a double click.
    const isStillThere = before?.button?.contains(document.elementFromPoint(...before.at));
    if (event.detail >= 2 && !isStillThere && nameOf(button) !== nameOf(before?.button)) ignore(event);
  };
};

/** Where the keys that press a button go on while they are held: they write there, or scroll. */
const goesOnIn = new Map([
  ['Enter', 'textarea'],
  [' ', '*'],
]);

/** A held key presses once, and nothing at all that has taken the focus meanwhile. */
const hearKeys = () => {
  let pressed: EventTarget | null;
  return (event: KeyboardEvent) => {
    const { key, repeat, target } = event;
    const texts = goesOnIn.get(key);
    if (!repeat) pressed = target;
    else if (texts && !(target === pressed && (target as Element).matches(texts))) ignore(event);
  };
};

/** Lets no click and no held key press what its user did not mean. */
export const ignoreStrayClicks = () => {
  const listeners = new AbortController();
  const before = { capture: true, signal: listeners.signal };
  addEventListener('click', hearClicks(), before);
  addEventListener('keydown', hearKeys(), before);
  return () => listeners.abort();
};
