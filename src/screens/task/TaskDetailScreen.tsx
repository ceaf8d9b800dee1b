import { StyleSheet, Text, View } from 'react-native';
import { changeField } from '../../core/change';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { map } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { ContactId, CxId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import * as TaskTypeSyntax from '../../messages/task/TaskTypeSyntax';
import { contactKey, findOpenContact } from '../../services/addressbook/ContactData';
import { taskAttachment } from '../../services/files/DownloadFileRequest';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import { closeUnusedContact } from '../../session/closeUnusedContact';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import * as CommentsStateSyntax from '../../session/task/CommentsStateSyntax';
import { findKnownTask } from '../../session/task/OpenTasks';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { FileUploadProgress, type FileUploadProgressEvent } from '../../ui/components/files/FileUploadProgress';
import { openFile } from '../../ui/components/files/openFile';
import { TouchableText } from '../../ui/components/TouchableText';
import type { Action, Self } from '../../ui/framework/component';
import { connectScreen, PropsAndSignal, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Loading } from '../../ui/native/Loading';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { makeLoadErrorPlaceholder } from '../../ui/native/list/placeholders';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { runInConversation } from '../messenger/conversation';
import { TaskHeader, TaskMenu } from './TaskHeader';
import { TaskView, type TaskViewEvent } from './TaskView';
import { completeTask } from './taskActions';
import { onTaskUploadEvent } from './taskFiles';

type DetailRoute = Route<'TaskDetail'>;

interface TaskDetailScreen extends Omit<TaskView, 'task' | 'contact' | 'contactRefused'> {
  readonly connectionId?: CxId | undefined;
  readonly task?: TaskView['task'] | undefined;
  /** Why the task could not be loaded or refreshed. */
  readonly failure?: RequestFailure | undefined;
  /** The task's files that are not uploaded yet. */
  readonly uploads: readonly OutgoingUpload[];
}
type TaskDetailEvent =
  | TaskViewEvent
  | FileUploadProgressEvent
  | { readonly __tpe: 'TryAgain' }
  | { readonly __tpe: 'CustomerNeeded'; readonly contactId: ContactId };

interface TaskCard extends TaskView {
  readonly connectionId: CxId | undefined;
}
const customerIdOf = ({ task }: TaskView) => TaskRequestOwnerSyntax.contactId(task.owner);
type Customer = Pick<TaskView, 'contact' | 'contactRefused'>;
const requestCustomer = ({ props, value, send }: Self<TaskCard, TaskDetailEvent, unknown, Customer>) => {
  const contactId = customerIdOf(props);
  return contactId && !value?.contact ? send({ __tpe: 'CustomerNeeded', contactId }) : Effect.void;
};

/** A task with its customer. Subscribes to the customer only when mounted, so `key` must change with the customer. */
const TaskCard = SourcedComponent<TaskCard, TaskDetailEvent>()({
  displayName: 'TaskCard',
  source: ({ addressBook }, props) => {
    const { addressBookId } = props;
    const contactId = customerIdOf(props);
    return map(addressBook.source, (data): Customer => {
      if (!contactId) return {};
      const failure = data.failures.get(contactKey(addressBookId, contactId));
      return {
        contact: findOpenContact(data, addressBookId, contactId)?.contact,
        contactRefused: failure !== undefined && isRefusal(failure),
      };
    });
  },
  onMount: requestCustomer,
  onReceiveProps: (self, { connectionId }) =>
    connectionId === self.props.connectionId ? Effect.void : requestCustomer(self),
  render: ({ props: { connectionId: _, ...card }, value, send }) => <TaskView {...card} {...value} signal={send} />,
});

/** The screen of a task. While the task is loading, shows the version that the app already has, if any. */
const TaskDetailScreen = PropsAndSignal<TaskDetailScreen, TaskDetailEvent>()({
  displayName: 'TaskDetailScreen',
  render: ({ props: { task, failure, connectionId, uploads, ...card }, send }) => {
    const tryAgain = () => send({ __tpe: 'TryAgain' });
    if (!task && !failure) return <Loading />;
    const shown = task && { ...card, task };
    return (
      <View style={Container.screen}>
        {task && failure && connectionId && (
          <View role="status" style={styles.old}>
            <Text style={styles.text}>{failure.reason === 'Overtaken' ? Labels.task.gone : Labels.task.mayBeOld}</Text>
            <TouchableText text={Labels.list.tryAgain} signal={tryAgain} />
          </View>
        )}
        {uploads.length > 0 && (
          <View style={styles.uploads}>
            <FileUploadProgress uploads={uploads} showCancel showRemove={false} showSendAgain signal={send} />
          </View>
        )}
        {shown ? (
          <TaskCard key={customerIdOf(shown)} {...shown} connectionId={connectionId} signal={send} />
        ) : (
          failure && <ListPlaceholder {...makeLoadErrorPlaceholder(failure, tryAgain, Labels.task.gone)} />
        )}
      </View>
    );
  },
});

/** Closes the task. If there are hashtags for closing such a task, opens the screen to select them first. */
const startCompletion = (session: Session, { taskId }: DetailRoute) =>
  Effect.suspend((): Action => {
    const state = session.state.now();
    const task = TaskStateSyntax.findTask(state.tasks, taskId);
    if (!task) return Effect.void;
    return MainScreenStateSyntax.offeredCloseHashTags(state, taskId).length > 0
      ? session.runtime.navigator.push({ __tpe: 'TaskCompleteWithHashTags', taskId, due: task.due.due })
      : completeTask(session, task);
  });

export const taskDetailScreen: ScreenDefinition<'TaskDetail'> = {
  // If `messageId` is set, opens that e-mail instead, unless the task is known to be something else, such as a chat.
  redirect: ({ taskId, messageId }, { state }) => {
    const task = findKnownTask(state.now(), taskId);
    const isMail = !task || TaskTypeSyntax.isEmailTask(task.tpe);
    return messageId && isMail ? { __tpe: 'EmailDetail', taskId, mailId: messageId } : undefined;
  },
  prepare: ({ taskId, workspaceId }, { openTasks }) => openTasks.open(taskId, workspaceId),
  screen: connectScreen(
    TaskDetailScreen,
    ({ taskId }, state, userId) => {
      const { tasks, userAuxTeam, configuration, addressBook, connectionId, today, outgoingFiles } = state;
      const task = TaskStateSyntax.findTask(tasks, taskId);
      const uploads = outgoingFiles.filter((file) => file.taskId === taskId);
      const isStored = (file: ClientFileContent) => uploads.every(({ id }) => id !== file.fileId);
      return {
        task: task && uploads.length > 0 ? changeField(task, 'files', (files) => files.filter(isStored)) : task,
        uploads,
        failure: tasks.details.get(taskId)?.failure,
        connectionId: MainScreenStateSyntax.isConnected(state) ? connectionId : undefined,
        currentUserId: userId,
        users: userAuxTeam.users,
        skills: configuration.skills,
        hashTagConfigs: configuration.hashTags,
        addressBookId: addressBook.addressBookId,
        today,
        hasUnsentComment:
          CommentsStateSyntax.keepUnsentComments(TaskStateSyntax.findComments(tasks, taskId)) !== undefined,
      };
    },
    (route, session) => (event) => {
      const { runtime, state, openTasks } = session;
      const { taskId, workspaceId } = route;
      switch (event.__tpe) {
        case 'MakeComplete':
          return startCompletion(session, route);
        case 'MessagesNeeded':
          return runInConversation(session, taskId, ({ load }) => load);
        case 'SelectFile':
          return openFile(session, taskAttachment(event.file));
        case 'SelectMail':
          return runtime.navigator.push({ __tpe: 'EmailDetail', taskId, mailId: event.mailId });
        case 'TryAgain':
          return openTasks.open(taskId, workspaceId);
        case 'CustomerNeeded':
          return runtime.addressBook.openContact(state.now().addressBook.addressBookId, event.contactId);
        default:
          return onTaskUploadEvent(session, taskId, event);
      }
    },
  ),
  header: ({ taskId }) => (
    <TaskHeader taskId={taskId}>
      <TaskMenu taskId={taskId} />
    </TaskHeader>
  ),
  noticeTop: 0,
  // Also releases the data of the task's customer, unless another screen still shows that customer.
  cleanUp: ({ taskId }, session) =>
    Effect.gen(function* () {
      const task = TaskStateSyntax.findTask((yield* session.state.get).tasks, taskId);
      yield* session.openTasks.close(taskId);
      const customer = task && TaskRequestOwnerSyntax.contactId(task.owner);
      if (customer) yield* closeUnusedContact(session, customer);
    }),
};

const styles = StyleSheet.create({
  old: {
    minHeight: Dimensions.space48,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'space-between',
    paddingLeft: Dimensions.standard,
    backgroundColor: Colors.yellowUltraLight,
  },
  text: { color: Colors.grayBlack },
  uploads: { borderBottomWidth: Dimensions.space1, borderBottomColor: Colors.grayLight },
});
