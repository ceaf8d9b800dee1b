import { change, withMember } from '../core/change';
import type { Editable } from './Editable';

export const displayValue = <A>({ value, edit }: Editable<A>): A => edit ?? value;

/** Confirms the selection: `edit`, if set, replaces `value`. */
export const toEditable = <A>(editable: Editable<A>): Editable<A> => ({ value: displayValue(editable) });

export const remove = <A>(editable: Editable<ReadonlySet<A>>, item: A): Editable<ReadonlySet<A>> =>
  change(editable, {
    value: withMember(editable.value, item, false),
    edit: editable.edit && withMember(editable.edit, item, false),
  });
