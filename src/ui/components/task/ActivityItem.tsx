import { StyleSheet, Text, View } from 'react-native';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import * as AssignableToSyntax from '../../../messages/shared/AssignableToSyntax';
import type { SkillId } from '../../../messages/shared/Ids';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import { Pure } from '../../framework/kinds';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import type { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { SkillDot } from '../SkillDot';

export interface ActivityItem {
  readonly icon: Icons;
  readonly color: string;
  /** The meaning of the icon and its colour for screen readers, such as "Overdue, E-mail". */
  readonly state: string;
  readonly title: string;
  readonly subtitle?: string;
  readonly dimmed?: boolean;
  /** Text at the end of the row, such as the due time. */
  readonly trailing?: string;
  readonly task: ClientUserTask;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
}

/** The row of a task in a list. A press opens the task. */
export const ActivityItem = Pure<ActivityItem>()({
  displayName: 'ActivityItem',
  render: ({ props: { icon, color, state, title, subtitle, dimmed, trailing, task, skills }, navigator }) => {
    const { id, workspaceId, assignableTo } = task;
    const needed = assignableTo
      ? [...AssignableToSyntax.skills(assignableTo)].flatMap((id) => skills.get(id) ?? [])
      : [];
    return (
      <TouchableOpacity
        onPress={() => navigator.push({ __tpe: 'TaskDetail', taskId: id, ...(workspaceId && { workspaceId }) })}
        style={styles.row}
      >
        <Icon glyph={icon} aria-label={state} style={[styles.icon, { color }]} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          <View style={styles.second}>
            {subtitle ? (
              <Text numberOfLines={2} style={[styles.subtitle, dimmed && styles.dimmed]}>
                {subtitle}
              </Text>
            ) : null}
            {needed.length > 0 && (
              <View role="img" aria-label={needed.map(({ label }) => label).join(', ')} style={styles.skills}>
                {needed.map((skill) => (
                  <SkillDot key={skill.id} skill={skill} size={12} />
                ))}
              </View>
            )}
          </View>
        </View>
        <Text style={styles.trailing}>{trailing}</Text>
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.standard,
    paddingHorizontal: Dimensions.standard,
    paddingVertical: Dimensions.space8,
    backgroundColor: Colors.white,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  icon: { fontSize: FontSize.size24 },
  texts: { flex: 1 },
  title: { color: Colors.grayBlack, fontSize: FontSize.size15 },
  second: { flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8 },
  subtitle: { color: Colors.grayBlack, fontSize: FontSize.size13, flexShrink: 1 },
  dimmed: { color: Colors.grayDark },
  skills: { flexDirection: 'row', flexWrap: 'wrap', gap: Dimensions.space4 },
  trailing: { color: Colors.grayDark },
});
