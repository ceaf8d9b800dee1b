import { StyleSheet, Text } from 'react-native';
import type { UserId } from '../../messages/shared/Ids';
import { Avatar } from '../../ui/components/Avatar';
import { Icon } from '../../ui/components/Icon';
import { Pure } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import type { UserListGroup } from '../../ui/labels/UserListGroup';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';

export interface UserListItem {
  readonly userId: UserId;
  readonly firstName: string;
  readonly lastName: string;
  /** Missing if the user is not at work, or if the app does not know the user's state. */
  readonly stateIconKey?: number;
  readonly stateName?: string;
  readonly group: UserListGroup;
  readonly hasLocalAvatar: boolean;
  /** Whether the user is in a call on their mobile phone. */
  readonly offHook: boolean;
}

const colours = { Available: Colors.green, Busy: Colors.orange, Unavailable: Colors.grayLight };

/** A colleague in the team list. Pressing the row opens the chat with them. */
export const UserListItem = Pure<UserListItem>()({
  displayName: 'UserListItem',
  render: ({ props, navigator }) => (
    <TouchableOpacity
      aria-label={[
        `${props.firstName} ${props.lastName}`,
        ...(props.stateName ? [props.stateName] : []),
        ...(props.offHook ? [Labels.team.onThePhone] : []),
      ].join(', ')}
      onPress={() => navigator.push({ __tpe: 'UserSingle', userId: props.userId })}
      style={Container.user}
    >
      <Avatar userId={props.userId} hasImage={props.hasLocalAvatar} />
      <Text numberOfLines={1} style={styles.name}>
        {props.firstName} {props.lastName}
      </Text>
      {props.stateIconKey !== undefined && (
        <Icon
          glyph={props.offHook ? Icons.inCall : Icons.byKey(props.stateIconKey)}
          style={[styles.icon, { color: colours[props.group] }]}
        />
      )}
    </TouchableOpacity>
  ),
});

const styles = StyleSheet.create({
  name: { flex: 1, color: Colors.grayBlack },
  icon: { marginLeft: Dimensions.space8, fontSize: FontSize.size24 },
});
