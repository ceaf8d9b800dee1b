/** Where an arrow key leads among things that stand below each other. */
export const arrowSteps: ReadonlyMap<string, number> = new Map([
  ['ArrowDown', 1],
  ['ArrowUp', -1],
]);
