import { json, optional, record, type Type, text } from './Codec';

/** A push message. `__tpe` names its type, which tells the receiver how to read `data`. */
export const WSMessage = record('WSMessage', { __tpe: optional(text), data: json });
export type WSMessage = Type<typeof WSMessage>;
