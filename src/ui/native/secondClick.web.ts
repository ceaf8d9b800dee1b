/** For a view that has just come: the second click of a double click was meant for what stood there before. */
export const ignoreSecondClick = (view: unknown): (() => void) | undefined => {
  const element = view as HTMLElement;
  const hear = (event: MouseEvent) => {
    if (event.detail > 1) event.stopPropagation();
    else stop();
  };
  const stop = () => element.removeEventListener('click', hear, true);
  element.addEventListener('click', hear, true);
  return stop;
};
