import { boolean, record, type Type } from '../../core/Codec';

export const Permissions = record('Permissions', { read: boolean, write: boolean, execute: boolean });
export type Permissions = Type<typeof Permissions>;
