import { StyleSheet, Text } from 'react-native';
import type { UserId } from '../../messages/shared/Ids';
import { Avatar } from '../../ui/components/Avatar';
import { Pure } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { FontSize } from '../../ui/style/FontSize';

export interface UserManagementItem {
  readonly userId: UserId;
  readonly firstName: string;
  readonly lastName: string;
  readonly hasLocalAvatar: boolean;
  /** False for invited users who have not joined yet. */
  readonly active: boolean;
}

/** A user in the list of all users. A press opens the form for editing them. */
export const UserManagementItem = Pure<UserManagementItem>()({
  displayName: 'UserManagementItem',
  render: ({ props: { userId, firstName, lastName, hasLocalAvatar, active }, navigator }) => (
    <TouchableOpacity onPress={() => navigator.push({ __tpe: 'UserEdit', userId })} style={Container.user}>
      <Avatar userId={userId} hasImage={hasLocalAvatar} />
      <Text numberOfLines={1} style={[styles.name, !active && styles.invited]}>
        {firstName} {lastName}
      </Text>
      {!active && <Text style={styles.hint}>{Labels.userManagement.invited}</Text>}
    </TouchableOpacity>
  ),
});

const styles = StyleSheet.create({
  name: { flexShrink: 1, maxWidth: '60%', marginRight: 'auto', color: Colors.grayUltraDark },
  invited: { color: Colors.grayLight },
  hint: { color: Colors.grayDark, fontSize: FontSize.size13 },
});
