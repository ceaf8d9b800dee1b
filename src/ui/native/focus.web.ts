/** Focuses the first element that accepts the focus. Covered and removed elements do not. */
const focusFirst = (elements: readonly Element[]) => {
  for (const element of elements) {
    // Scrolling to a view that is still outside the screen would move the whole page.
    (element as HTMLElement).focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
};

/** The element that has or last had the focus, followed by its focusable ancestors. */
let holders: readonly Element[] = [];
/** The value of `holders` before the focus last moved. */
let earlier: readonly Element[] = [];
/** The views into which `enter` moved the focus, latest first. */
let entered: readonly Element[] = [];

/**
 * Moves the focus to a view, unless an element within the view already has it. The returned function moves the focus
 * back to where it was, even to a text input.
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

/** If no element has the focus after the current event, focuses the view that `enter` focused last. */
export const findFocus = () =>
  queueMicrotask(() => {
    if (document.activeElement === document.body) focusFirst(entered);
  });

addEventListener('focusin', ({ target }) => {
  const around: Element[] = [];
  for (let at = target as Element | null | undefined; at; at = at.parentElement?.closest('[tabindex]')) around.push(at);
  [earlier, holders] = [holders, around];
});
/** The button that lost the focus because it was disabled. Gets the focus back when it is enabled again. */
let disabled: Element | undefined;

// When the focused element is removed or disabled, its parent takes the focus. Otherwise, Tab would start at the top.
new MutationObserver(() => {
  const [last] = holders;
  if (last?.isConnected === false) {
    // In a dialog, no entered view may take the focus: the dialog returns the focus by itself when it closes.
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
