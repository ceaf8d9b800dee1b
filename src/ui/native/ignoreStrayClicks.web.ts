const nameOf = (button: Element | null | undefined) => button?.ariaLabel ?? button?.textContent;

/**
 * The second click of a double click is meant for what the first one hit. If something else has come there meanwhile, it
 * presses nothing, unless that is the same button again: who clicks on "Back" twice goes back twice.
 */
export const ignoreStrayClicks = () => {
  let last: { readonly button: Element | null; readonly at: readonly [number, number] } | undefined;
  const hear = (event: MouseEvent) => {
    const before = last;
    const button = (event.target as Element).closest('[tabindex]');
    last = { button, at: [event.clientX, event.clientY] };
    // Taps on two buttons that stand side by side are also counted as a double click.
    const isStillThere = before?.button?.contains(document.elementFromPoint(...before.at));
    if (event.detail < 2 || isStillThere || nameOf(button) === nameOf(before?.button)) return;
    event.stopPropagation();
    event.preventDefault();
  };
  // So with a key that is still held when something else has taken the focus.
  let pressed: EventTarget | null;
  const hearKey = (event: KeyboardEvent) => {
    if (!event.repeat) pressed = event.target;
    else if (event.target !== pressed && [' ', 'Enter'].includes(event.key)) {
      event.stopPropagation();
      event.preventDefault();
    }
  };
  addEventListener('click', hear, true);
  addEventListener('keydown', hearKey, true);
  return () => {
    removeEventListener('click', hear, true);
    removeEventListener('keydown', hearKey, true);
  };
};
