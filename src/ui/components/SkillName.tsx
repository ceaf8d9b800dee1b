import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { SkillDot } from './SkillDot';

interface Props {
  readonly skill: SkillInfo;
  readonly style?: StyleProp<ViewStyle>;
  readonly textStyle?: StyleProp<TextStyle>;
}

/** The symbol and the name of a skill. */
export const SkillName = ({ skill, style, textStyle }: Props) => (
  <View style={[Container.row, styles.skill, style]}>
    <SkillDot skill={skill} size={16} />
    <Text style={[styles.name, textStyle]}>{skill.label}</Text>
  </View>
);

const styles = StyleSheet.create({ skill: { gap: Dimensions.space8 }, name: { flexShrink: 1 } });
