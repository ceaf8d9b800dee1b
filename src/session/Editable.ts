/** A selection from a picker. `value` is confirmed, `edit` is a new selection that the user has not confirmed yet. */
export interface Editable<A> {
  readonly value: A;
  readonly edit?: A;
}
export const emptySelection: Editable<ReadonlySet<never>> = { value: new Set() };
