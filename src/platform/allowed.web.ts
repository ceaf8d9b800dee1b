/** Returns what a browser API gives, or undefined if it throws, as many do when all cookies are blocked. */
export const tryBrowserApi = <A>(ask: () => A): A | undefined => {
  try {
    return ask();
  } catch {
    return undefined;
  }
};
/** Undefined if storage is blocked. Other windows are then unknown, and all data is lost when the page is closed. */
export const getAllowedStorage = () => tryBrowserApi(() => localStorage);
