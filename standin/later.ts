/** Lets something happen after a while, unless the process ends before. */
export const later = (milliseconds: number, act: () => void) => {
  setTimeout(act, milliseconds).unref();
};
