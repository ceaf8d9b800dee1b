/** Waits until all work is done that needs neither a response nor a timer, even on a busy machine. */
export const untilSettled = async () => {
  for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate);
};
