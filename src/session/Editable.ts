/** A choice that holds, and beside it the one that a selector is just making. */
export interface Editable<A> {
  readonly value: A;
  readonly edit?: A;
}
/** For a choice of any kind of thing. */
export const nothingChosen: Editable<ReadonlySet<never>> = { value: new Set() };
