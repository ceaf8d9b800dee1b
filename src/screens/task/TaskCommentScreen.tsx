import { View } from 'react-native';
import type { Id } from '../../core/Id';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { AvatarId, TaskId, UserId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import { hasAvatarIn } from '../../messages/user/UserInfoSyntax';
import { getIdNow } from '../../platform/IdSource';
import { taskAttachment } from '../../services/files/DownloadFileRequest';
import { pickDocument } from '../../services/files/pickFile';
import { uploadTo } from '../../services/files/uploadTo';
import type { CommentsState } from '../../session/CommentsState';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { ClosedInput } from '../../ui/components/ClosedInput';
import { CounterDrawerButton } from '../../ui/components/CounterDrawerButton';
import { openFile } from '../../ui/components/openFile';
import { orTell } from '../../ui/components/orTell';
import { ResizableInput, type ResizableInputEvent } from '../../ui/components/ResizableInput';
import { SList, type SListEvent } from '../../ui/components/SList';
import type { Signal } from '../../ui/framework/component';
import { StateAndSignal, screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { TaskCommentItem, type TaskCommentItemEvent } from './TaskCommentItem';
import { TaskHeader } from './TaskHeader';

interface TaskCommentScreen extends Pick<CommentsState, 'comments' | 'pages' | 'sending'> {
  readonly taskId: TaskId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly userId: UserId;
  /** Nothing is said about a closed task any more. */
  readonly readOnly: boolean;
  /** The pictures of users that are on this phone. */
  readonly avatars: ReadonlySet<AvatarId>;
}
type TaskCommentEvent = SListEvent<TaskCommentItemEvent> | ResizableInputEvent;

const CommentList = SList<TaskCommentItem, TaskCommentItemEvent>({
  row: TaskCommentItem,
  key: ({ commentId }) => commentId,
  rowHeight: 90,
  newestLast: true,
});

const itemsOf = ({ comments, sending, users, userId, avatars }: TaskCommentScreen): readonly TaskCommentItem[] => {
  const hasAvatar = (by: TaskRequestOwner) => {
    const author = TaskRequestOwnerSyntax.userId(by);
    const user = author && users.get(author);
    return user !== undefined && hasAvatarIn(avatars, user);
  };
  const me: TaskRequestOwner = { __tpe: 'UserRequestOwner', userId };
  return [
    ...comments.map(
      ({ commentId, by, content }): TaskCommentItem => ({
        commentId,
        by,
        content,
        userId,
        users,
        hasAvatar: hasAvatar(by),
      }),
    ),
    ...sending.map(
      ({ id, text }): TaskCommentItem => ({
        commentId: id as Id,
        by: me,
        content: { __tpe: 'ClientTextContent', content: text, isPrivate: false },
        userId,
        users,
        hasAvatar: hasAvatar(me),
        sending: true,
      }),
    ),
  ];
};

interface InputProps extends Pick<TaskCommentScreen, 'taskId' | 'readOnly'> {
  readonly signal: Signal<ResizableInputEvent>;
}
/** Follows what is typed by itself, so that the comments need not. */
const CommentInput = ({ taskId, readOnly, signal }: InputProps) => {
  const { draft, returned } = useSessionState(({ tasks }) => {
    const written = TaskStateSyntax.commentsOf(tasks, taskId);
    return { draft: written.draft, returned: written.returned };
  });
  if (!readOnly) {
    return (
      <ResizableInput
        placeholder={Labels.task.commentText}
        sendLabel={Labels.task.send}
        attachEnabled
        draft={draft}
        returned={returned}
        signal={signal}
      />
    );
  }
  const remove = { __tpe: 'DraftChanged', text: '', ...(returned && { tookBack: returned.id }) } as const;
  return <ClosedInput unsent={[returned?.text, draft]} onRemove={() => signal(remove)} />;
};

/** What was said about a task, with the newest at the bottom. */
const TaskCommentScreen = StateAndSignal<TaskCommentScreen, TaskCommentEvent>()({
  displayName: 'TaskCommentScreen',
  initialState: () => ({ sent: 0 }),
  render: ({ props, state, send, modifyState }) => (
    <View style={Container.screenGray}>
      <CommentList
        label={Labels.task.comments}
        items={itemsOf(props)}
        pages={props.pages}
        topFor={state.sent}
        empty={{ text: Labels.task.noComments }}
        signal={send}
      />
      <CommentInput
        taskId={props.taskId}
        readOnly={props.readOnly}
        signal={(event) =>
          event.__tpe === 'PressedSend'
            ? Effect.andThen(
                modifyState(({ sent }) => ({ sent: sent + 1 })),
                send(event),
              )
            : send(event)
        }
      />
    </View>
  ),
});

/** Lets the user choose a file. It becomes a comment once the service has it. */
const sendFile = ({ runtime, state }: Session, taskId: TaskId) =>
  Effect.gen(function* () {
    const file = yield* pickDocument;
    if (!file) return;
    const id = (yield* getIdNow) as Id;
    const task = TaskStateSyntax.findTask(state.now().tasks, taskId);
    const about = task ? Labels.taskTitle(task) : '';
    const where = { commentOn: taskId, ...(task?.workspaceId && { workspaceId: task.workspaceId }) };
    yield* runtime.outgoingFiles.send({ ...file, ...uploadTo({ __tpe: 'TaskComment' }, id), ...where, about });
  });

export const taskCommentScreen: ScreenRow<'TaskComments'> = {
  screen: screen(
    TaskCommentScreen,
    ({ taskId }, { tasks, userAuxTeam, outgoingFiles }, userId) => {
      const { comments, pages, sending } = TaskStateSyntax.commentsOf(tasks, taskId);
      const task = TaskStateSyntax.findTask(tasks, taskId);
      const files = outgoingFiles.filter(({ commentOn }) => commentOn === taskId);
      return {
        taskId,
        comments,
        pages,
        sending: [...sending, ...files.map(({ id, fileName }) => ({ id, text: fileName }))],
        userId,
        users: userAuxTeam.users,
        readOnly: !task || task.result !== undefined,
        avatars: userAuxTeam.downloadedAvatars,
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
            return Effect.andThen(comments.takeBack(taskId, id), session.runtime.outgoingFiles.remove(id));
          }
          case 'DraftChanged':
            return comments.write(taskId, event.text, event.tookBack);
          case 'PressedSend':
            return orTell(
              session,
              comments.send(taskId, event.text),
              notDone.comment,
              'Unable to send comment',
              Logger.warn,
            );
          case 'OpenDocumentDialog':
            return orTell(session, sendFile(session, taskId), notDone.fileSent, 'Unable to send a file');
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
