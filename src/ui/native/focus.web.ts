/** Gives the focus to the first that can take it: what is covered, or has gone, cannot. */
const focusFirst = (elements: readonly Element[]) => {
  for (const element of elements) {
    // Scrolling to a view that is still outside would move the page.
    (element as HTMLElement).focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
};

/** What has the focus, or had it last, and all around it that could, from the inside out. */
let holders: readonly Element[] = [];
/** The same of what had it before. */
let earlier: readonly Element[] = [];
/** The views that the focus was moved into, the latest first. */
let entered: readonly Element[] = [];

/**
 * Moves the focus into a view that can hold it, unless something in there has taken it already. The inner function moves
 * it back, also to where somebody wrote.
 */
export const enter = (view: unknown): (() => void) => {
  const element = view as Element;
  const isInside = document.activeElement !== element && element.contains(document.activeElement);
  const before = isInside ? earlier : holders;
  entered = [element, ...entered.filter((other) => other !== element && other.isConnected)];
  if (!isInside) focusFirst([element]);
  return () => {
    entered = entered.filter((other) => other !== element);
    focusFirst([...before, ...entered]);
  };
};

/** If nothing has the focus after this step, the view that it was moved into last takes it. */
export const findFocus = () =>
  queueMicrotask(() => {
    if (document.activeElement === document.body) focusFirst(entered);
  });

addEventListener('focusin', ({ target }) => {
  const around: Element[] = [];
  for (let at = target as Element | null | undefined; at; at = at.parentElement?.closest('[tabindex]')) around.push(at);
  [earlier, holders] = [holders, around];
});
/** The button that lost it by being disabled. */
let disabled: Element | undefined;

// When the focused thing goes, the focus passes to what it stood in, else it would begin anew at the top of the page.
new MutationObserver(() => {
  const [last] = holders;
  if (last?.isConnected === false) {
    // A dialog gives it back by itself.
    if (document.activeElement === document.body)
      focusFirst(last.closest('[aria-modal]') ? holders : [...holders, ...entered]);
  } else if (last?.matches(':disabled')) {
    disabled = last;
    focusFirst(holders);
  } else if (disabled?.matches(':enabled') && last?.contains(disabled)) {
    focusFirst([disabled]);
    disabled = undefined;
  }
}).observe(document, { childList: true, subtree: true, attributeFilter: ['disabled'] });
