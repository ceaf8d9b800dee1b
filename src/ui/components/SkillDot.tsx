import { type StyleProp, View, type ViewStyle } from 'react-native';
import type { SkillInfo, SkillShape } from '../../messages/config/SkillInfo';
import { Pure } from '../framework/kinds';
import { Colors } from '../style/Colors';

export interface SkillDot {
  readonly skill: SkillInfo;
  readonly size: number;
  readonly style?: StyleProp<ViewStyle>;
}

/** Indexed by the skill's `colorScheme`. */
const coloursByScheme: readonly string[] = [
  Colors.salmon,
  Colors.peach,
  Colors.tan,
  Colors.yellowLight,
  Colors.lime,
  Colors.greenLight,
  Colors.greenMedium,
  Colors.aquamarine,
  Colors.blueLight,
  Colors.turquoise,
  Colors.cornflower,
  Colors.periwinkle,
  Colors.purple,
  Colors.orchid,
];

const square = (colour: string, size: number): ViewStyle => ({ width: size, height: size, backgroundColor: colour });
const shapes: Readonly<Record<SkillShape, (colour: string, size: number) => ViewStyle>> = {
  square,
  circle: (colour, size) => ({ ...square(colour, size), borderRadius: 50 }),
  triangle: (colour, size) => ({
    width: 0,
    height: 0,
    borderStyle: 'solid',
    borderLeftWidth: Math.floor(size / 2),
    borderRightWidth: Math.floor(size / 2),
    borderBottomWidth: size,
    borderLeftColor: Colors.transparent,
    borderRightColor: Colors.transparent,
    borderBottomColor: colour,
  }),
};

/** The symbol of a skill: a small shape in the skill's colour. */
export const SkillDot = Pure<SkillDot>()({
  displayName: 'SkillDot',
  render: ({ props: { skill, size, style } }) => (
    <View style={[shapes[skill.shape](coloursByScheme[skill.colorScheme] ?? Colors.salmon, size), style]} />
  ),
});
