/** A confirmed choice, and the unconfirmed one while its picker is open. */
export interface Editable<A> {
  readonly value: A;
  readonly edit?: A;
}
export const emptySelection: Editable<ReadonlySet<never>> = { value: new Set() };
