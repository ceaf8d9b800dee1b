const nameOf = (element: Element | null | undefined) => element?.ariaLabel ?? element?.textContent;

/**
 * The second click of a double click is meant for what the first one hit. If something else has come there meanwhile, it
 * presses nothing, unless that is the same button again: who clicks on "Back" twice goes back twice.
 */
export const ignoreStrayClicks = () => {
  let clicked: Element | null | undefined;
  const hear = (event: MouseEvent) => {
    const before = clicked;
    clicked = (event.target as Element).closest('[tabindex]');
    if (event.detail < 2 || clicked === before || nameOf(clicked) === nameOf(before)) return;
    event.stopPropagation();
    event.preventDefault();
  };
  addEventListener('click', hear, true);
  return () => removeEventListener('click', hear, true);
};
