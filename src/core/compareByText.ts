/** Returns a comparator that sorts items by the string from `textOf`: by character code, not by language rules. */
export const compareByText =
  <A>(textOf: (thing: A) => string) =>
  (a: A, b: A): number => {
    const [x, y] = [textOf(a), textOf(b)];
    return x === y ? 0 : x < y ? -1 : 1;
  };
