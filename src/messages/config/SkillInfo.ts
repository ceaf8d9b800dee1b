import {
  boolean,
  duration,
  enumeration,
  int32,
  optional,
  record,
  type Type,
  text,
  withDefault,
} from '../../core/Codec';
import { SkillId } from '../shared/Ids';

export const SkillPriority = enumeration(
  'SkillPriority',
  'IfNoOthers',
  'Lowest',
  'Lower',
  'Low',
  'Less',
  'Normal',
  'More',
  'High',
  'Higher',
  'Highest',
  'OnlyThis',
);
export type SkillPriority = Type<typeof SkillPriority>;

export const SkillShape = enumeration('SkillShape', 'circle', 'square', 'triangle');
export type SkillShape = Type<typeof SkillShape>;

/** A field of expertise that users have and tasks require, such as a product or a language. */
export const SkillInfo = record('SkillInfo', {
  id: SkillId,
  label: text,
  /** The index of the skill's colour in a fixed palette. */
  colorScheme: int32,
  closeRTTaskManually: optional(duration),
  priority: withDefault(SkillPriority, 'Normal'),
  shape: withDefault(SkillShape, 'circle'),
  disableManualAssign: withDefault(boolean, false),
});
export type SkillInfo = Type<typeof SkillInfo>;
