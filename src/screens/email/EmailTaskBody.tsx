import { useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Logger } from '../../core/Logger';
import { completePages, failedPages, loadingPages, type PagesState } from '../../core/Pages';
import { forEachValue } from '../../core/SourceRef';
import { runInBackground } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { AddressBookId, CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { useContacts } from '../../ui/components/useContacts';
import type { Props } from '../../ui/framework/component';
import { CurrentSession, useSessionState, VisibleContext } from '../../ui/framework/useSessionState';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { makeLoadErrorPlaceholder } from '../../ui/native/list/placeholders';
import { QvLoader } from '../../ui/native/QvLoader';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { EmailPreviewDisplay } from './EmailPreviewDisplay';
import { partyName } from './partyName';

export interface EmailTaskBody {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly taskId: TaskId;
  /** The newest e-mail to list. By default, the list contains all e-mails of the task. */
  readonly anchorMailId?: CommunicationMessageId;
  readonly currentUserId: UserId;
  readonly addressBookId: AddressBookId;
}

interface Thread {
  readonly pages: PagesState;
  /** Newest first. */
  readonly previews: readonly EmailPreview[];
  /** The e-mails that the user has read. Undefined until they are loaded. */
  readonly readMailIds?: ReadonlySet<CommunicationMessageId>;
}

/** Loads the thread whenever the screen becomes visible, the task changes, or the connection changes. */
const useThread = ({ taskId, anchorMailId }: EmailTaskBody) => {
  const { runtime, state } = useContext(CurrentSession);
  const shown = useContext(VisibleContext);
  const connectionId = useSessionState((state) => state.connectionId);
  const [thread, setThread] = useState<Thread>({ pages: loadingPages, previews: [] });
  const [attempt, setAttempt] = useState(0);
  const updateThread = (changes: Partial<Thread>) =>
    Effect.sync(() => setThread((before) => ({ ...before, ...changes })));

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new connection or attempt reloads the thread
  useEffect(() => {
    if (!shown) return;
    const { emailConversation, emailReads } = runtime.routing.email;
    const loadThread = Effect.gen(function* () {
      const found = yield* Effect.result(emailConversation(taskId, anchorMailId));
      if (Result.isFailure(found)) Logger.warn('Unable to retrieve previews', found.failure);
      yield* updateThread(
        Result.isSuccess(found)
          ? { pages: completePages, previews: found.success }
          : { pages: failedPages(found.failure) },
      );
      const reads = yield* Effect.result(emailReads(taskId));
      if (Result.isFailure(reads)) return Logger.warn('Unable to retrieve reads', reads.failure);
      yield* updateThread({ readMailIds: new Set(reads.success) });
    });
    let before: { readonly task: ClientUserTask | undefined } | undefined;
    // If the task changes several times during a request, the thread is reloaded only once afterwards.
    const reloadOnChange = forEachValue(state.source, ({ tasks }) => {
      const task = TaskStateSyntax.findTask(tasks, taskId);
      if (before && isDeepEqual(task, before.task)) return Effect.void;
      before = { task };
      return loadThread;
    });
    const reading = runInBackground(reloadOnChange, 'Failed to load an e-mail thread');
    return () => reading.interruptUnsafe();
  }, [shown, runtime, state, taskId, anchorMailId, connectionId, attempt]);

  const tryAgain = Effect.andThen(
    updateThread({ pages: loadingPages }),
    Effect.sync(() => setAttempt(attempt + 1)),
  );
  return { ...thread, tryAgain };
};

/** The thread of e-mails in a task. Signals the id of a pressed e-mail. */
export const EmailTaskBody = ({ signal, ...props }: Props<EmailTaskBody, CommunicationMessageId>) => {
  const { pages, previews, readMailIds, tryAgain } = useThread(props);
  const senders = previews.flatMap(({ from }) => (from.__tpe === 'ContactEndPoint' ? from.contactId : []));
  const known = { ...props, contacts: useContacts(props.addressBookId, senders) };
  return (
    <View style={styles.thread}>
      {previews.map((preview) => (
        <EmailPreviewDisplay
          key={preview.mailId}
          preview={preview}
          senderText={partyName(preview.from, known)}
          unread={readMailIds?.has(preview.mailId) === false}
          signal={signal}
        />
      ))}
      {previews.length === 0 && pages.__tpe === 'Loading' && (
        <View style={styles.loader}>
          <QvLoader {...QvLoader.small} />
        </View>
      )}
      {previews.length === 0 && pages.__tpe === 'Failed' && (
        <ListPlaceholder {...makeLoadErrorPlaceholder(pages.failure, () => tryAgain)} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  thread: { borderTopWidth: Dimensions.space1, borderTopColor: Colors.grayLight },
  loader: { padding: Dimensions.space16 },
});
