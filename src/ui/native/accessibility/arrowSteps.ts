/** How far each arrow key moves the focus in a vertical list. */
export const arrowSteps: ReadonlyMap<string, number> = new Map([
  ['ArrowDown', 1],
  ['ArrowUp', -1],
]);
