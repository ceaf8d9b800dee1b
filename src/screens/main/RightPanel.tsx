import { StyleSheet, View } from 'react-native';
import type { UserId } from '../../messages/shared/Ids';
import type { TaskNotificationState } from '../../session/feed/TaskNotificationState';
import * as TaskNotificationStateSyntax from '../../session/feed/TaskNotificationStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { ChatRoomInvitationResult } from '../../ui/components/notification/ChatNotificationItem';
import { RightTabBar } from '../../ui/components/notification/RightTabBar';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TabView } from '../../ui/native/TabView';
import type { TabState } from '../../ui/native/tabs';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { ChatNotificationPanel } from './ChatNotificationPanel';
import { TaskNotificationPanel, type TaskNotificationPanelEvent } from './TaskNotificationPanel';

export interface RightPanel extends ChatNotificationPanel {
  readonly feed: TaskNotificationState;
  /** Start of the current day, in milliseconds since 1970. */
  readonly today: number;
}
export type RightPanelEvent =
  | TaskNotificationPanelEvent
  | { readonly __tpe: 'RightPanelInvitationResult'; readonly result: ChatRoomInvitationResult };

export const rightPanelProps = (
  { taskNotifications, today, userAuxTeam, messaging }: MainScreenState,
  userId: UserId,
): RightPanel => {
  const { privateUnread, roomNotifications, rooms } = messaging;
  return {
    feed: taskNotifications,
    today,
    users: userAuxTeam.users,
    privateUnread,
    roomNotifications,
    rooms,
    currentUser: userId,
  };
};

/** The notifications drawer: tasks in one tab, unread chats and room invitations in the other. */
export const RightPanel = StateAndSignal<RightPanel, RightPanelEvent>()({
  displayName: 'RightPanel',
  initialState: (): TabState => ({ index: 0, routes: ['rpanel-notifications', 'rpanel-chat'] }),
  render: ({ props: { feed, today, ...chats }, state, send, modifyState }) => {
    const { tasksTab, chatTab } = Labels.notificationPanel;
    const select = (index: number) => modifyState((tabs) => ({ ...tabs, index }));
    return (
      <View style={styles.panel}>
        <TabView
          lazy
          swipeEnabled={false}
          navigationState={state}
          onIndexChange={select}
          renderScene={(route) =>
            route === 'rpanel-notifications' ? (
              <TaskNotificationPanel feed={feed} users={chats.users} today={today} signal={send} />
            ) : (
              <ChatNotificationPanel
                {...chats}
                signal={(result) => send({ __tpe: 'RightPanelInvitationResult', result })}
              />
            )
          }
        >
          <RightTabBar
            selectedIndex={state.index}
            tabs={[
              [tasksTab, TaskNotificationStateSyntax.countUnseen(feed)],
              [chatTab, chats.privateUnread.size + chats.roomNotifications.size],
            ]}
            signal={select}
          />
        </TabView>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  panel: { flex: 1, borderLeftWidth: Dimensions.space1, borderLeftColor: Colors.grayDark },
});
