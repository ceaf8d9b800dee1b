/** Lets everybody do what they can do without an answer or a while, however busy the machine is. */
export const settled = async () => {
  for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate);
};
