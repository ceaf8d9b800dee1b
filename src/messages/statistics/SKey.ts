import { type Codec, type MemberOf, mapCodec, optional, text } from '../../core/Codec';
import { id } from '../../core/Id';
import { JsonFailure } from '../../core/JsonFailure';
import { HashTagId, SkillId, UserAuxId, UserId, WorkspaceId } from '../shared/Ids';

/** The fields of each type of key, in the order in which the key string contains their values. */
const keyFields = {
  NoKey: {},
  SkillKey: { skillId: SkillId, id: optional(id) },
  UserKey: { userId: UserId },
  ContactKey: { first: id, second: id },
  UserAuxKeyOfUser: { userId: UserId, auxId: optional(UserAuxId) },
  UserAuxKeyOfAux: { auxId: UserAuxId },
  UserWorkSpaceKey: { userId: UserId, workspaceId: WorkspaceId },
  WorkSpaceKey: { workspaceId: WorkspaceId },
  UserHashTagKeyOfUser: { userId: UserId, hashTagId: HashTagId, value: optional(text) },
  HashTagKey: { hashTagId: HashTagId, value: optional(text) },
};
type Kind = keyof typeof keyFields;

/**
 * A statistics key: the user, skill or other object that a number was counted for. In JSON, each key is a property
 * name: a prefix, then the values separated by "|". For example, "SKsales" stands for the skill "sales".
 */
export type SKey = MemberOf<typeof keyFields>;

const readKey = (kind: Kind, parts: readonly string[]): SKey | JsonFailure => {
  const key: Record<string, unknown> = { __tpe: kind };
  const fields: [string, Codec<unknown>][] = Object.entries(keyFields[kind]);
  for (const [index, [name, codec]] of fields.slice(0, parts.length).entries()) {
    const value = codec.read(parts[index]);
    if (value instanceof JsonFailure) return value;
    key[name] = value;
  }
  return key as SKey;
};

/** Splits the values of a key string, and drops empty values at the end. */
const splitValues = (values: string): readonly string[] => {
  const kept = values.replace(/\|+$/, '');
  return kept === '' && values !== '' ? [] : kept.split('|');
};

export const fromKeyString = (key: string): SKey | JsonFailure => {
  const values = key.slice(2);
  const parts = splitValues(values);
  const isPair = parts.length === 2;
  switch (key.slice(0, 2)) {
    case 'SK':
      return readKey('SkillKey', isPair ? parts : [values]);
    case 'UK':
    case 'UA':
    case 'UO':
    case 'US':
    case 'UF':
      return readKey('UserKey', [values]);
    case 'CK':
      return isPair ? readKey('ContactKey', parts) : new JsonFailure('Invalid id : ', { value: key });
    case 'XU':
      return readKey('UserAuxKeyOfUser', isPair ? parts : [values]);
    case 'XA':
      return readKey('UserAuxKeyOfAux', [values]);
    case 'WU':
      return isPair
        ? readKey('UserWorkSpaceKey', parts)
        : new JsonFailure('Unexpected SKey for WU : ', { value: values });
    case 'WS':
      return readKey('WorkSpaceKey', [values]);
    case 'HU':
      return parts.length >= 2
        ? readKey('UserHashTagKeyOfUser', parts)
        : new JsonFailure('Invalid id : ', { value: key });
    case 'HT':
      return parts.length >= 1
        ? readKey('HashTagKey', parts)
        : new JsonFailure('Invalid number of parameters for HT skey : ', { value: key });
    default:
      return { __tpe: 'NoKey' };
  }
};

const prefixes: Readonly<Record<Kind, string>> = {
  NoKey: '',
  SkillKey: 'SK',
  UserKey: 'UK',
  ContactKey: 'CK',
  UserAuxKeyOfUser: 'XU',
  UserAuxKeyOfAux: 'XA',
  UserWorkSpaceKey: 'WU',
  WorkSpaceKey: 'WS',
  UserHashTagKeyOfUser: 'HU',
  HashTagKey: 'HT',
};
const toKeyString = (key: SKey): string => {
  const values = Object.keys(keyFields[key.__tpe]).flatMap(
    (name) => (key as Readonly<Record<string, string>>)[name] ?? [],
  );
  if (values.length > 1 && values.at(-1) === '') values.push('-'); // so that `splitValues` keeps the empty last value
  return prefixes[key.__tpe] + values.join('|');
};

export const SKey = mapCodec(text, 'SKey', fromKeyString, toKeyString);
