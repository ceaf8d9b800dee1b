import { View } from 'react-native';
import { isRefusal } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { AvatarId, TaskId, UserId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { taskAttachment } from '../../services/files/DownloadFileRequest';
import { makeUploadTarget } from '../../services/files/makeUploadTarget';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import { pickDocument } from '../../services/files/pickFile';
import { nextId } from '../../services/LoggedUser';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { Session } from '../../session/Session';
import type { CommentsState } from '../../session/task/CommentsState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { FileUploadProgress, type FileUploadProgressEvent } from '../../ui/components/files/FileUploadProgress';
import { openFile } from '../../ui/components/files/openFile';
import { ClosedInput } from '../../ui/components/message/ClosedInput';
import { ResizableInput, type ResizableInputEvent } from '../../ui/components/message/ResizableInput';
import { CounterDrawerButton } from '../../ui/components/navBar/CounterDrawerButton';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { SList, type SListEvent } from '../../ui/components/SList';
import type { Signal } from '../../ui/framework/component';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { getSpokenComment, TaskCommentItem, type TaskCommentItemEvent } from './TaskCommentItem';
import { TaskHeader } from './TaskHeader';

interface TaskCommentScreen extends Pick<CommentsState, 'items' | 'pages' | 'pending' | 'sendCount'> {
  readonly taskId: TaskId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly userId: UserId;
  /** True if the task is closed or cannot be found. Closed tasks accept no comments. */
  readonly readOnly: boolean;
  /** The avatars that are stored on the device. */
  readonly avatars: ReadonlySet<AvatarId>;
  /** The files that become comments after their upload. */
  readonly uploads: readonly OutgoingUpload[];
}
type TaskCommentEvent = SListEvent<TaskCommentItemEvent> | FileUploadProgressEvent | ResizableInputEvent;

const CommentList = SList<TaskCommentItem, TaskCommentItemEvent>({
  row: TaskCommentItem,
  key: ({ commentId }) => commentId,
  rowHeight: 90,
  newestLast: true,
  getAnnouncement: getSpokenComment,
});

const toCommentItems = ({ items, pending, users, userId, avatars }: TaskCommentScreen): readonly TaskCommentItem[] => {
  const hasAvatar = (by: TaskRequestOwner) => {
    const author = TaskRequestOwnerSyntax.userId(by);
    const user = author && users.get(author);
    return user !== undefined && UserInfoSyntax.hasStoredAvatar(avatars, user);
  };
  const me: TaskRequestOwner = { __tpe: 'UserRequestOwner', userId };
  return [
    ...items.map(
      ({ commentId, by, content }): TaskCommentItem => ({
        commentId,
        by,
        content,
        userId,
        users,
        hasAvatar: hasAvatar(by),
      }),
    ),
    ...pending.map(
      ({ id, content, isAccepted }): TaskCommentItem => ({
        commentId: id,
        by: me,
        content,
        userId,
        users,
        hasAvatar: hasAvatar(me),
        ...(!isAccepted && { sending: true }),
      }),
    ),
  ];
};

interface InputProps extends Pick<TaskCommentScreen, 'taskId' | 'readOnly'> {
  readonly signal: Signal<ResizableInputEvent>;
}
/** The input for a new comment. Only this component subscribes to the draft, so typing does not re-render the list. */
const CommentInput = ({ taskId, readOnly, signal }: InputProps) => {
  const draft = useSessionState(({ tasks }) => TaskStateSyntax.findComments(tasks, taskId).draft);
  if (!readOnly) {
    return (
      <ResizableInput
        placeholder={Labels.task.commentText}
        sendLabel={Labels.task.send}
        attachEnabled
        draft={draft}
        signal={signal}
      />
    );
  }
  return <ClosedInput unsentDraft={draft} onRemove={() => signal({ __tpe: 'DraftChanged', text: '' })} />;
};

/** The comments on a task, newest at the bottom, with an input for the next one. */
const TaskCommentScreen = PropsAndSignal<TaskCommentScreen, TaskCommentEvent>()({
  displayName: 'TaskCommentScreen',
  render: ({ props, send }) => (
    <View style={Container.screenGray}>
      <CommentList
        label={Labels.task.comments}
        items={toCommentItems(props)}
        pages={props.pages}
        scrollResetKey={props.sendCount}
        empty={{ text: Labels.task.noComments }}
        signal={send}
      />
      {props.uploads.length > 0 && (
        <FileUploadProgress uploads={props.uploads} showCancel showRemove={false} showSendAgain signal={send} />
      )}
      <CommentInput taskId={props.taskId} readOnly={props.readOnly} signal={send} />
    </View>
  ),
});

/** Lets the user pick a file, which becomes a comment after its upload. */
const pickAndSendFile = ({ runtime, state }: Session, taskId: TaskId) =>
  Effect.gen(function* () {
    const file = yield* pickDocument;
    if (!file) return;
    const id = yield* nextId(runtime.loggedUser);
    const task = TaskStateSyntax.findTask(state.now().tasks, taskId);
    const about = task ? Labels.taskTitle(task) : '';
    const where = { commentOn: taskId, ...(task?.workspaceId && { workspaceId: task.workspaceId }) };
    yield* runtime.outgoingFiles.send({ ...file, ...makeUploadTarget({ __tpe: 'TaskComment' }, id), ...where, about });
  });

export const taskCommentScreen: ScreenDefinition<'TaskComments'> = {
  screen: connectScreen(
    TaskCommentScreen,
    ({ taskId }, { tasks, userAuxTeam, outgoingFiles }, userId) => {
      const { items, pages, pending, sendCount = 0 } = TaskStateSyntax.findComments(tasks, taskId);
      const task = TaskStateSyntax.findTask(tasks, taskId);
      const opened = tasks.details.get(taskId);
      const isLoading = !task && opened !== undefined && !(opened.failure && isRefusal(opened.failure));
      return {
        taskId,
        items,
        pages,
        pending: pending.filter(({ hiddenBy }) => !hiddenBy),
        sendCount,
        userId,
        users: userAuxTeam.users,
        // After a restart, the user can go on writing while the task is being loaded, even without a connection.
        readOnly: !isLoading && (!task || task.result !== undefined),
        avatars: userAuxTeam.downloadedAvatars,
        uploads: outgoingFiles.filter(({ commentOn }) => commentOn === taskId),
      };
    },
    ({ taskId }, session) =>
      (event) => {
        const { comments } = session;
        const { notDone } = Labels;
        switch (event.__tpe) {
          case 'SLEndReached':
            return comments.loadOlder(taskId);
          case 'SLEventSeen': {
            if (event.event.__tpe === 'FileSelected') return openFile(session, taskAttachment(event.event.file));
            const { id } = event.event;
            return comments.change(taskId, (commentsState) => UnsentMessagesSyntax.withdrawMessage(commentsState, id));
          }
          case 'CancelFileUpload':
            return session.runtime.outgoingFiles.remove(event.uploadId);
          case 'SendFileAgain':
            return session.runtime.outgoingFiles.retryUpload(event.uploadId);
          case 'DraftChanged':
            return comments.saveDraft(taskId, event.text);
          case 'PressedSend':
            return comments.send(taskId, event.text);
          case 'OpenDocumentDialog':
            return runOrNotify(session, pickAndSendFile(session, taskId), notDone.fileSent, 'Unable to send a file');
          default:
            return Effect.void;
        }
      },
  ),
  header: ({ taskId }) => (
    <TaskHeader taskId={taskId}>
      <CounterDrawerButton />
    </TaskHeader>
  ),
  noticeTop: 0,
};
