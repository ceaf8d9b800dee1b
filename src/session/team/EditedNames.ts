import { optional, record, type Type, text } from '../../core/Codec';

/** The names typed in a user form. */
export const EditedNames = record('EditedNames', { firstName: optional(text), lastName: optional(text) });
export type EditedNames = Type<typeof EditedNames>;
