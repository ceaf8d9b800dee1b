/** Calls `act` after a delay, without keeping the process alive until then. */
export const later = (milliseconds: number, act: () => void) => {
  setTimeout(act, milliseconds).unref();
};
