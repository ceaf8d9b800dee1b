/** Moves the focus into a view that can hold it. The inner function moves it back. */
export const enter = (view: unknown): (() => void) => {
  const before = document.activeElement;
  // Scrolling to a view that is still outside would move the page.
  const focus = (element: unknown) => (element as HTMLElement | null)?.focus({ preventScroll: true });
  focus(view);
  return () => focus(before);
};
