import { StyleSheet, View } from 'react-native';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { Icon } from '../../ui/components/Icon';
import { ListHeader } from '../../ui/components/ListHeader';
import { Pure } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/List';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { type RoomEntry, roomEntries } from './roomEntries';

export interface GroupChatScreen {
  /** Those that the signed-in user is in. */
  readonly rooms: ReadonlyMap<RoomGroupId, RoomInfo>;
  readonly today: number;
}

export const groupChatProps = (_: Route<'Groups'>, { messaging, today }: MainScreenState): GroupChatScreen => ({
  rooms: messaging.rooms,
  today,
});

const isHeading = (entry: RoomEntry) => 'age' in entry;
const keyOf = (entry: RoomEntry) => ('age' in entry ? entry.age : entry.room);

/** The group rooms, by when something last happened there. A press opens one. */
export const GroupChatScreen = Pure<GroupChatScreen>()({
  displayName: 'GroupChatScreen',
  render: ({ props: { rooms, today }, navigator }) => (
    <View style={Container.screen}>
      <List
        rows={roomEntries(rooms.values(), today)}
        keyOf={keyOf}
        isHeading={isHeading}
        empty={{ text: Labels.chat.noRooms }}
        draw={(entry) =>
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

const styles = StyleSheet.create({
  icon: { marginRight: Dimensions.space8, color: Colors.green, fontSize: FontSize.size24 },
});
