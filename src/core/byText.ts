/** Orders things by a text of theirs: by code unit, not by the rules of a language. */
export const byText =
  <A>(textOf: (thing: A) => string) =>
  (a: A, b: A): number => {
    const [x, y] = [textOf(a), textOf(b)];
    return x === y ? 0 : x < y ? -1 : 1;
  };
