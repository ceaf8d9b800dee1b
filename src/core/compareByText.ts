/** Returns a comparator that sorts items by a text, in the order of code units, not by the rules of a language. */
export const compareByText =
  <A>(textOf: (thing: A) => string) =>
  (a: A, b: A): number => {
    const [x, y] = [textOf(a), textOf(b)];
    return x === y ? 0 : x < y ? -1 : 1;
  };
