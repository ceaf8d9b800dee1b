/** What a browser gives the page, if it does: with all cookies blocked, much of it throws. */
export const allowed = <A>(ask: () => A): A | undefined => {
  try {
    return ask();
  } catch {
    return undefined;
  }
};
/** Then the page is a window by itself, and all that it keeps is gone when it is left. */
export const allowedStorage = () => allowed(() => localStorage);
