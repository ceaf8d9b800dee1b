import { json, optional, record, type Type, text } from './Codec';

/** What every pushed frame holds: the name of its type, by which somebody else reads the data. */
export const WSMessage = record('WSMessage', { __tpe: optional(text), data: json });
export type WSMessage = Type<typeof WSMessage>;
