import { StyleSheet, View } from 'react-native';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId } from '../../messages/shared/Ids';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { Icon } from '../../ui/components/Icon';
import { ListHeader } from '../../ui/components/ListHeader';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { connectScreen, Pure } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { type RoomEntry, roomEntries } from './roomEntries';

interface GroupChatScreen {
  /** The rooms that the signed-in user is a member of. */
  readonly rooms: ReadonlyMap<RoomGroupId, RoomInfo>;
  readonly today: number;
}

const isHeading = (entry: RoomEntry) => 'age' in entry;
const keyOf = (entry: RoomEntry) => ('age' in entry ? entry.age : entry.room);

/** The group rooms, with the most recently active ones first. Pressing a room opens its chat. */
const GroupChatScreen = Pure<GroupChatScreen>()({
  displayName: 'GroupChatScreen',
  render: ({ props: { rooms, today }, navigator }) => (
    <View style={Container.screen}>
      <List
        rows={roomEntries(rooms.values(), today)}
        keyOf={keyOf}
        isHeading={isHeading}
        empty={{ text: Labels.chat.noRooms }}
        renderRow={(entry) =>
          'age' in entry ? (
            <ListHeader title={Labels.chat[entry.age]} />
          ) : (
            <FixedHeightContainer
              text={entry.label}
              signal={() => navigator.push({ __tpe: 'GroupSingle', roomId: entry.room })}
            >
              <Icon glyph={Icons.group} style={styles.icon} />
            </FixedHeightContainer>
          )
        }
      />
    </View>
  ),
});

export const groupChatScreen: ScreenDefinition<'Groups'> = {
  screen: connectScreen(GroupChatScreen, (_, { messaging, today }) => ({ rooms: messaging.rooms, today })),
  header: () => <TitleNavBar leading="menu" title={Labels.navigation.groups} />,
  openMode: 'Once',
};

const styles = StyleSheet.create({
  icon: { marginRight: Dimensions.space8, color: Colors.green, fontSize: FontSize.size24 },
});
