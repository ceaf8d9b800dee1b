import { optional, record, type Type, text } from '../../core/Codec';

/** What is typed in the form of a user. */
export const EditedNames = record('EditedNames', { firstName: optional(text), lastName: optional(text) });
export type EditedNames = Type<typeof EditedNames>;
