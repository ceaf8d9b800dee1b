import { int32, record, type Type, taggedUnion, text } from '../../core/Codec';
import { HashTagId } from './Ids';

export const HashTagValue = taggedUnion('HashTagValue', { StringValue: { string: text }, IntValue: { int: int32 } });
export type HashTagValue = Type<typeof HashTagValue>;

export const SkillHashTag = record('SkillHashTag', { hashTagId: HashTagId, option: int32 });
export type SkillHashTag = Type<typeof SkillHashTag>;

/** A label on a task, contact, note, e-mail or call. Its text is in the `HashTagConfig` with the same id. */
export const HashTag = taggedUnion('HashTag', {
  SimpleHashTag: { hashTagId: HashTagId },
  SkillHashTag,
  ValueHashTag: { hashTagId: HashTagId, value: HashTagValue },
});
export type HashTag = Type<typeof HashTag>;
