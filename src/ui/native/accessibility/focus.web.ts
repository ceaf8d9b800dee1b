/** Focuses the first element that can take the focus. Skips covered and removed elements. */
const focusFirst = (elements: readonly Element[]) => {
  for (const element of elements) {
    // Scrolling to a view that is still outside the screen would move the whole page.
    (element as HTMLElement).focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
};

/** The element that has or last had the focus, followed by its focusable ancestors. */
let focusPath: readonly Element[] = [];
/** The value of `focusPath` before the focus last moved. */
let previousFocusPath: readonly Element[] = [];
/** The views passed to `moveFocusInto`, latest first. The function that it returns removes the view. */
let enteredViews: readonly Element[] = [];

/**
 * Moves the focus to a view, unless an element within the view already has it. The returned function moves the focus
 * back to where it was.
 */
export const moveFocusInto = (view: unknown): (() => void) => {
  const element = view as Element;
  const isInside = document.activeElement !== element && element.contains(document.activeElement);
  const before = isInside ? previousFocusPath : focusPath;
  enteredViews = [element, ...enteredViews.filter((other) => other !== element && other.isConnected)];
  if (!isInside) focusFirst([element]);
  return () => {
    enteredViews = enteredViews.filter((other) => other !== element);
    focusFirst([...before, ...enteredViews]);
  };
};

/** If no element has the focus after the current event, focuses the latest of `enteredViews` that can take it. */
export const restoreLostFocus = () =>
  queueMicrotask(() => {
    if (document.activeElement === document.body) focusFirst(enteredViews);
  });

addEventListener('focusin', ({ target }) => {
  const around: Element[] = [];
  for (let at = target as Element | null | undefined; at; at = at.parentElement?.closest('[tabindex]')) around.push(at);
  [previousFocusPath, focusPath] = [focusPath, around];
});
/** The button that lost the focus because it was disabled. Gets the focus back when it is enabled again. */
let disabledButton: Element | undefined;

// When the focused element is removed or disabled, the closest focusable ancestor takes the focus. Otherwise, no
// element would have the focus.
new MutationObserver(() => {
  const [last] = focusPath;
  if (last?.isConnected === false) {
    // When a dialog closes, it returns the focus by itself, so the `enteredViews` must not take the focus.
    if (document.activeElement === document.body)
      focusFirst(last.closest('[aria-modal]') ? focusPath : [...focusPath, ...enteredViews]);
  } else if (last?.matches(':disabled')) {
    disabledButton = last;
    focusFirst(focusPath);
  } else if (disabledButton?.matches(':enabled') && last?.contains(disabledButton)) {
    focusFirst([disabledButton]);
    disabledButton = undefined;
  }
}).observe(document, { childList: true, subtree: true, attributeFilter: ['disabled'] });
