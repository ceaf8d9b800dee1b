import { StyleSheet } from 'react-native';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import type { SkillId } from '../../../messages/shared/Ids';
import { Dimensions } from '../../style/Dimensions';
import { SkillDot } from '../SkillDot';
import { SelectorScreen } from './SelectorScreen';

export const SkillSelectorScreen = SelectorScreen<SkillId, SkillInfo>({
  key: ({ id }) => id,
  text: ({ label }) => label,
  renderSymbol: (skill) => <SkillDot skill={skill} size={16} style={styles.dot} />,
});

const styles = StyleSheet.create({ dot: { marginRight: Dimensions.space16 } });
