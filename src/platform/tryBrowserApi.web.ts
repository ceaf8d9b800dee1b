/** Calls a browser API. Returns undefined if it throws, as many APIs do when all cookies are blocked. */
export const tryBrowserApi = <A>(ask: () => A): A | undefined => {
  try {
    return ask();
  } catch {
    return undefined;
  }
};
/** Undefined if storage is blocked. The app then cannot find other windows, and loses its data when it is closed. */
export const getAllowedStorage = () => tryBrowserApi(() => localStorage);
