import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { isEndOfDay } from '../../core/DateTimeUtil';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import * as AssignableToSyntax from '../../messages/shared/AssignableToSyntax';
import type { HashTagId, SkillId, UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import * as CallTaskCompletedSyntax from '../../messages/task/CallTaskCompletedSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../messages/task/TaskAssigneeSyntax';
import * as TaskResultTypeSyntax from '../../messages/task/TaskResultTypeSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import { DetailRow } from '../../ui/components/DetailRow';
import { getUserDisplayName } from '../../ui/components/getUserDisplayName';
import { HashTagList } from '../../ui/components/hashTag/HashTagList';
import { SkillName } from '../../ui/components/SkillName';
import { RuntimeContext } from '../../ui/framework/component';
import { formatDuration } from '../../ui/labels/formatDuration';
import { Labels } from '../../ui/labels/Labels';
import { Hyperlink } from '../../ui/native/Hyperlink';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

export interface TaskFacts {
  readonly task: ClientUserTask;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  /** The customer, once loaded. */
  readonly contact?: Contact | undefined;
  /** True if the customer was deleted, or if the user has no permission to see them. */
  readonly contactRefused?: boolean | undefined;
  readonly hashTagConfigs: ReadonlyMap<HashTagId, HashTagConfig>;
}

interface UserRowProps extends Pick<TaskFacts, 'users' | 'currentUserId'> {
  readonly label: string;
  readonly userId: UserId | undefined;
}
/** A row that names a user and, for a colleague, opens their chat. Empty if the user is unknown. */
const UserRow = ({ label, userId, users, currentUserId }: UserRowProps) => {
  const { navigator } = useContext(RuntimeContext);
  if (!userId || !users.has(userId)) return null;
  const open = () => navigator.push({ __tpe: 'UserSingle', userId });
  return (
    <DetailRow label={label} color={Colors.green} onPress={userId === currentUserId ? undefined : open}>
      {getUserDisplayName(users, currentUserId, userId)}
    </DetailRow>
  );
};

const CustomerRow = ({ task, contact, contactRefused }: Pick<TaskFacts, 'task' | 'contact' | 'contactRefused'>) => {
  const { navigator } = useContext(RuntimeContext);
  const { customer, noContact } = Labels.task;
  if (!contact) {
    return (
      <DetailRow label={customer} color={Colors.grayDark}>
        {TaskRequestOwnerSyntax.contactId(task.owner) && !contactRefused ? '…' : noContact}
      </DetailRow>
    );
  }
  return (
    <DetailRow
      label={customer}
      color={Colors.green}
      onPress={() => navigator.push({ __tpe: 'ContactSingle', contactId: contact.id })}
    >
      {ContactSyntax.displayName(contact)}
    </DetailRow>
  );
};

/** The skills that a task requires, the result of its call, and its description. */
const Details = ({ task: { assignableTo, message, result }, skills }: Pick<TaskFacts, 'task' | 'skills'>) => {
  const needed = assignableTo ? [...AssignableToSyntax.skills(assignableTo)] : [];
  const call = result?.[1].__tpe === 'CallTaskCompleted' ? result[1] : undefined;
  if (needed.length === 0 && !message && !call) return null;
  return (
    <View style={styles.section}>
      {needed
        .flatMap((id) => skills.get(id) ?? [])
        .map((skill) => (
          <SkillName key={skill.id} skill={skill} style={styles.skill} textStyle={styles.skillName} />
        ))}
      {call && (
        <>
          <Text style={styles.text}>
            {Labels.task.duration} {formatDuration(CallTaskCompletedSyntax.duration(call), true)}
          </Text>
          <Text style={styles.text}>{Labels.callResultText(call)}</Text>
        </>
      )}
      {message && <Hyperlink style={styles.text}>{message.content}</Hyperlink>}
    </View>
  );
};

/** The facts of a task, such as its name, due date, assignee and customer. */
export const TaskFacts = ({ task, users, currentUserId, skills, hashTagConfigs, ...props }: TaskFacts) => {
  const { taskName, dueDate, assignedTo, createdBy } = Labels.task;
  const { due } = task.due;
  const closingHashTags = task.result && TaskResultTypeSyntax.hashTags(task.result[1]);
  const userRowProps = { users, currentUserId };
  return (
    <>
      {closingHashTags && (
        <View style={styles.section}>
          <HashTagList hashTags={closingHashTags} configs={hashTagConfigs} color={Colors.blue} />
        </View>
      )}
      <DetailRow label={taskName}>{Labels.taskTitle(task)}</DetailRow>
      <DetailRow label={dueDate}>{Labels.dateTimeFormat.formatDate(due, !isEndOfDay(due))}</DetailRow>
      <UserRow {...userRowProps} label={assignedTo} userId={TaskAssigneeSyntax.assignedUser(task.assignee)} />
      <UserRow {...userRowProps} label={createdBy} userId={TaskRequestOwnerSyntax.userId(task.owner)} />
      <CustomerRow task={task} contact={props.contact} contactRefused={props.contactRefused} />
      <Details task={task} skills={skills} />
    </>
  );
};

const styles = StyleSheet.create({
  section: {
    padding: Dimensions.space16,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  skill: { marginBottom: Dimensions.space8 },
  skillName: { color: Colors.black, fontSize: FontSize.size16 },
  text: { color: Colors.black, fontSize: FontSize.size15 },
});
