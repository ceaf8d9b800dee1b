import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { endOfDay, startOfDay } from '../src/core/DateTimeUtil';
import { completePages } from '../src/core/Pages';
import { makeSourceRef } from '../src/core/SourceRef';
import { Effect } from '../src/effect';
import { UserNotificationType } from '../src/messages/feed/UserNotificationType';
import type { ClientRoomMessage } from '../src/messages/messaging/ClientRoomMessage';
import type { AddressBookId, CustomerConfigId, CxId, HashTagId, RoomGroupId, UserId } from '../src/messages/shared/Ids';
import { ClientUserTask } from '../src/messages/task/ClientUserTask';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { MobileRuntime } from '../src/services/MobileRuntime';
import { makeNoticeService } from '../src/services/NoticeService';
import type { Route } from '../src/services/navigation/Route';
import { initialMainScreenState } from '../src/session/MainScreenState';
import type { Session } from '../src/session/Session';
import { Avatar } from '../src/ui/components/Avatar';
import { NoticeArea } from '../src/ui/components/NoticeArea';
import { NoUsersDisplay } from '../src/ui/components/NoUsersDisplay';
import { CounterDrawerButton } from '../src/ui/components/navBar/CounterDrawerButton';
import { MainScreenNavBar, NavBarTextButton, NavBarTitle } from '../src/ui/components/navBar/MainScreenNavBar';
import { ChatNotificationItem } from '../src/ui/components/notification/ChatNotificationItem';
import { NotificationItem } from '../src/ui/components/notification/NotificationItem';
import { applySearchEvent } from '../src/ui/components/search/applySearchEvent';
import { SearchNavBar } from '../src/ui/components/search/SearchNavBar';
import { HashTagSelectorScreen } from '../src/ui/components/select/HashTagSelectorScreen';
import { ContextMenu } from '../src/ui/components/task/ContextMenu';
import { TaskList } from '../src/ui/components/task/TaskList';
import { type Action, RuntimeContext } from '../src/ui/framework/component';
import { CurrentSession } from '../src/ui/framework/useSessionState';
import { Labels } from '../src/ui/labels/Labels';
import { Button } from '../src/ui/native/Button';
import { read } from '../test/read';
import { NamedViews } from './NamedViews';
import { configs } from './samples';

const [me, eva, taskId, room] = ['1', '2', '3', '4'].map((n) => `0000000${n}-0000-11f0-8000-000000000000`) as [
  UserId,
  UserId,
  string,
  RoomGroupId,
];
const users = new Map([
  [me, { id: me, userName: 'ann', firstName: 'Ann', lastName: 'Lee' } as unknown as UserInfo],
  [eva, { id: eva, userName: 'eva', firstName: 'Eva', lastName: 'Malá' } as unknown as UserInfo],
]);

const now = Date.now();
const tasks = [
  { label: 'The router does not work', due: now - 3_600_000 },
  { label: 'Offer for a customer', due: now + 20_000 },
  { label: 'Closed already', due: endOfDay(now), result: [now, { __tpe: 'Completed', cancelled: false, hashTag: [] }] },
].map(({ due, ...task }, index) =>
  read(ClientUserTask, {
    ...{ id: `0000000${index}-0000-11f0-8000-000000000000`, owner: { __tpe: 'Anonymous' } },
    ...{ assignee: { __tpe: 'Assigned', userId: me }, due: { due }, tpe: { __tpe: 'ManualTask' }, ...task },
  }),
);
const taskNotifications = [
  { __tpe: 'CommentAppended', by: eva },
  { __tpe: 'TaskUpdated', by: { __tpe: 'Anonymous' }, update: { __tpe: 'LinkTask', otherTask: taskId } },
].map((what) => read(UserNotificationType, { taskId, ...what }));

const message = { content: { __tpe: 'ClientTextContent', content: 'Are you coming?' } } as ClientRoomMessage;
const chats: readonly ChatNotificationItem[] = [
  {
    notification: {
      ...{ __tpe: 'RoomNotification', message, unread: [message], count: 1 },
      room: { __tpe: 'UserPrivateRoom', from: eva, to: me },
    },
    user: users.get(eva),
    currentUser: me,
  },
  {
    notification: { __tpe: 'RoomInvitation', room, invitedBy: eva, label: 'Support' },
    user: users.get(eva),
    currentUser: me,
  },
];

const notices = makeNoticeService();
const state = makeSourceRef(initialMainScreenState('company' as CustomerConfigId, startOfDay(now)));

/** Shows the components that need the session of a signed-in user. */
export const SessionComponents = ({ say }: { readonly say: (what: string) => Action }) => {
  const [chosen, setChosen] = useState<ReadonlySet<HashTagId>>(new Set());
  const runtime = {
    notices,
    navigator: {
      push: ({ __tpe }: Route) => say(__tpe),
      ...{ popOrExit: say('Back'), openDrawer: (drawer: string) => say(`The ${drawer} drawer`) },
    },
  } as unknown as MobileRuntime;
  const session = { runtime, state, userId: me } as unknown as Session;
  const toggleConnection = state.update(({ connectionId, ...held }) =>
    connectionId ? { ...held, connectionProblem: 'Offline' } : { ...held, connectionId: 'c' as CxId },
  );

  const components: Readonly<Record<string, ReactNode>> = {
    MainScreenNavBar: (
      <View style={styles.apart}>
        <Button title="Connected, or not" onPress={() => toggleConnection} />
        <MainScreenNavBar leading="back">
          <NavBarTitle>{Labels.navigation.filtering}</NavBarTitle>
          <NavBarTextButton text={Labels.navigation.reset} signal={() => say('Reset')} />
          <ContextMenu options={['Edit', 'FollowUp']} signal={({ option }) => say(option)} />
          <CounterDrawerButton />
        </MainScreenNavBar>
        <SearchNavBar
          leading="menu"
          title={Labels.navigation.team}
          getSearch={({ teamFilter }) => teamFilter}
          signal={(event) =>
            state.update((main) => ({ ...main, teamFilter: applySearchEvent(event)(main.teamFilter) }))
          }
        />
      </View>
    ),
    NoticeArea: (
      <View style={styles.apart}>
        <Button
          title="Fail"
          onPress={() => notices.showNotice(`${Labels.notDone.call} ${Labels.whatToDo.Unanswered}`)}
        />
        <NoticeArea notices={notices} />
      </View>
    ),
    Avatar: <Avatar userId={eva} hasImage={false} />,
    TaskList: (
      <View style={styles.list}>
        <TaskList
          {...{ tasks, users, currentUserId: me, skills: new Map(), pages: completePages, scrollResetKey: 0 }}
          addressBookId={'company' as AddressBookId}
          empty={{ text: Labels.task.nothingDue }}
          onLoadMore={() => say('More')}
        />
      </View>
    ),
    NotificationItem: (
      <View>
        {taskNotifications.map((notification, index) => (
          <NotificationItem
            key={notification.__tpe}
            id={taskId as NotificationItem['id']}
            seen={index > 0}
            notification={notification}
            task={tasks[0]}
            originator={users.get(eva)}
            today={startOfDay(now)}
            signal={({ __tpe }) => say(__tpe)}
          />
        ))}
      </View>
    ),
    ChatNotificationItem: (
      <View>
        {chats.map((item) => (
          <ChatNotificationItem
            key={item.notification.__tpe}
            {...item}
            signal={({ accepted }) => say(accepted ? 'Accepted' : 'Rejected')}
          />
        ))}
      </View>
    ),
    SelectorScreen: (
      <View style={styles.list}>
        <HashTagSelectorScreen
          items={[...configs.values()]}
          selected={chosen}
          requireSelection
          confirmLabel={Labels.navigation.completeTask}
          signal={(event) =>
            event.__tpe === 'SelectedMultiple' ? Effect.sync(() => setChosen(event.keys)) : say(event.__tpe)
          }
        />
      </View>
    ),
    NoUsersDisplay: (
      <View style={styles.list}>
        <NoUsersDisplay />
      </View>
    ),
  };
  return (
    <RuntimeContext value={runtime}>
      <CurrentSession value={session}>
        <NamedViews views={components} />
      </CurrentSession>
    </RuntimeContext>
  );
};

const styles = StyleSheet.create({ apart: { gap: 8 }, list: { height: 240 } });
