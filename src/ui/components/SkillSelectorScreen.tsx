import { ScrollView, StyleSheet, View } from 'react-native';
import { withMember } from '../../core/change';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { SkillId } from '../../messages/shared/Ids';
import { PropsAndSignal } from '../framework/kinds';
import { Button } from '../native/Button';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FixedHeightContainer } from './FixedHeightContainer';
import { SkillDot } from './SkillDot';

export interface SkillSelectorScreen {
  readonly skills: readonly SkillInfo[];
  /** Without it, the first skill that is pressed is the choice. */
  readonly selected?: ReadonlySet<SkillId>;
  readonly confirmLabel: string;
}
export type SkillSelectorScreenEvent =
  | { readonly __tpe: 'SkillSelectedSingle'; readonly skillId: SkillId }
  /** All that are chosen now. */
  | { readonly __tpe: 'SkillSelectedMultiple'; readonly skillIds: ReadonlySet<SkillId> }
  | { readonly __tpe: 'SkillSelectedConfirmed' };

/** Only tells what is pressed; whoever opened it keeps the choice. */
export const SkillSelectorScreen = PropsAndSignal<SkillSelectorScreen, SkillSelectorScreenEvent>()({
  displayName: 'SkillSelectorScreen',
  render: ({ props: { skills, selected, confirmLabel }, send }) => (
    <View style={Container.screenGray}>
      <ScrollView style={Container.fill}>
        {[...skills]
          .sort((a, b) => (a.label === b.label ? 0 : a.label < b.label ? -1 : 1))
          .map((skill) => (
            <FixedHeightContainer
              key={skill.id}
              text={skill.label}
              {...(selected && { checked: selected.has(skill.id) })}
              signal={() =>
                send(
                  selected
                    ? {
                        __tpe: 'SkillSelectedMultiple',
                        skillIds: withMember(selected, skill.id, !selected.has(skill.id)),
                      }
                    : { __tpe: 'SkillSelectedSingle', skillId: skill.id },
                )
              }
            >
              <SkillDot skill={skill} size={16} style={styles.dot} />
            </FixedHeightContainer>
          ))}
      </ScrollView>
      {selected && (
        <View style={styles.footer}>
          <Button title={confirmLabel} onPress={() => send({ __tpe: 'SkillSelectedConfirmed' })} />
        </View>
      )}
    </View>
  ),
});

const styles = StyleSheet.create({
  dot: { marginRight: Dimensions.space16 },
  footer: { padding: Dimensions.standard },
});
