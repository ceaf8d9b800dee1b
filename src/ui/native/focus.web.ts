// Scrolling to a view that is still outside would move the page.
const focus = (element: unknown) => (element as HTMLElement | null)?.focus({ preventScroll: true });

/** What has the focus, or had it last, and all around it that could, from the inside out. */
let holders: readonly Element[] = [];
const focusFirst = (elements: readonly Element[]) => focus(elements.find((element) => element.isConnected));

/** Moves the focus into a view that can hold it. The inner function moves it back, also to where somebody wrote. */
export const enter = (view: unknown): (() => void) => {
  const before = holders;
  focus(view);
  return () => focusFirst(before);
};

addEventListener('focusin', ({ target }) => {
  const around: Element[] = [];
  for (let at = target as Element | null | undefined; at; at = at.parentElement?.closest('[tabindex]')) around.push(at);
  holders = around;
});
// When the focused thing goes, the focus passes to what it stood in, else it would begin anew at the top of the page.
new MutationObserver(() => {
  if (document.activeElement === document.body && holders[0]?.isConnected === false) focusFirst(holders);
}).observe(document, { childList: true, subtree: true });
