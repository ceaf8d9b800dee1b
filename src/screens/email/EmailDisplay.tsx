import { type ComponentProps, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Logger } from '../../core/Logger';
import { Effect, Result } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import { androidApiLevel, isAndroid } from '../../platform/Platform';
import { emailAttachment } from '../../services/files/DownloadFileRequest';
import type { Route } from '../../services/navigation/Route';
import { composeEmail } from '../../session/email/composeEmail';
import type { OpenEmail } from '../../session/email/EmailState';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import type { Session } from '../../session/Session';
import { ActionButtons } from '../../ui/components/ActionButtons';
import { FileLinks } from '../../ui/components/files/FileLinks';
import { openFile } from '../../ui/components/files/openFile';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { useContacts } from '../../ui/components/useContacts';
import type { Action } from '../../ui/framework/component';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { HtmlView } from '../../ui/native/email/HtmlView';
import { MarkDown } from '../../ui/native/email/MarkDown';
import { Loading } from '../../ui/native/Loading';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { makeLoadErrorPlaceholder } from '../../ui/native/list/placeholders';
import { useDelayedTrue } from '../../ui/native/useDelayedTrue';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { EmailHeader } from './EmailHeader';
import type { KnownPeople } from './partyName';
import { refusalText } from './refusalText';
import { type NewEmailFor, replyOptionsFor } from './replyOptions';
import { useInlineImages } from './useInlineImages';

interface EmailDisplay extends OpenEmail, Omit<KnownPeople, 'contacts'> {}
type EmailDisplayEvent =
  | { readonly __tpe: 'TryAgain' }
  | { readonly __tpe: 'SelectFile'; readonly file: ClientFileContent }
  | ({ readonly __tpe: 'NewEmailFor' } & NewEmailFor);

const renderBody = (
  { emailMessageBody: body }: EmailMessage,
  pageProps: Omit<ComponentProps<typeof HtmlView>, 'html'>,
): ReactNode => {
  switch (body.__tpe) {
    case 'HtmlBody':
      return <HtmlView {...pageProps} html={body.body} style={styles.page} />;
    case 'MarkDownBody':
      return (
        <View style={styles.markdown}>
          <MarkDown>{body.body}</MarkDown>
        </View>
      );
    case 'PlainTextBody':
      return <Text style={styles.text}>{body.body}</Text>;
    default:
      return null;
  }
};

/** Loaded images are drawn within `imageDrawTimeMs`. After `maxImageWaitMs`, the file list stops waiting for images. */
const [imageDrawTimeMs, maxImageWaitMs] = [200, 5000];

interface ContentProps {
  readonly email: EmailMessage;
  readonly known: Omit<KnownPeople, 'contacts'>;
  readonly openFile: (file: ClientFileContent) => Action;
}
const Content = ({ email, known, openFile }: ContentProps) => {
  const { from, destination, sendState } = email;
  const contacts = [from, ...[...destination.values()].flat()].filter((party) => party.__tpe === 'ContactEndPoint');
  const found = useContacts(
    contacts[0]?.abId,
    contacts.map(({ contactId }) => contactId),
  );
  const { images, allTried, files } = useInlineImages(email);
  const isPage = email.emailMessageBody.__tpe === 'HtmlBody';
  // On Android, a page cannot scroll in a web view that is itself inside a `ScrollView`. So an e-mail that is too long for
  // its web view gets no `ScrollView`, except for its files. Before Android 8.1, no web view can grow with its page.
  const [scrollsInWebView, setScrollsInWebView] = useState(isAndroid && androidApiLevel < 27);
  const [Scroller, FileScroller] = scrollsInWebView && isPage ? [View, ScrollView] : [ScrollView, View];
  // The list of files waits for the final height of the text above. Otherwise the list would move as images load.
  const [isLoaded, setLoaded] = useState(false);
  const isDrawn = useDelayedTrue(isLoaded && allTried, imageDrawTimeMs);
  const isLate = useDelayedTrue(true, maxImageWaitMs);
  return (
    <Scroller style={Container.fill}>
      {sendState?.__tpe === 'SendFailed' && (
        <Text role="status" style={styles.failure}>
          {`${Labels.email.notSent} ${refusalText(sendState.err)}`}
        </Text>
      )}
      <EmailHeader email={email} known={{ ...known, contacts: found }} />
      {renderBody(email, {
        images,
        scrolls: scrollsInWebView,
        onLoad: () => setLoaded(true),
        onTooTall: () => setScrollsInWebView(isAndroid),
      })}
      {files.length > 0 && (!isPage || isDrawn || isLate) && (
        <FileScroller style={[styles.files, FileScroller === ScrollView && styles.scrollingFiles]}>
          <FileLinks files={files} signal={openFile} />
        </FileScroller>
      )}
    </Scroller>
  );
};

/** An e-mail, with buttons for replying and forwarding. */
const EmailDisplay = PropsAndSignal<EmailDisplay, EmailDisplayEvent>()({
  displayName: 'EmailDisplay',
  render: ({ props: { message, failure, ...known }, send }) => {
    if (failure)
      return (
        <ListPlaceholder {...makeLoadErrorPlaceholder(failure, () => send({ __tpe: 'TryAgain' }), Labels.email.gone)} />
      );
    if (!message) return <Loading />;
    return (
      <View style={Container.screen}>
        <Content email={message} known={known} openFile={(file) => send({ __tpe: 'SelectFile', file })} />
        <ActionButtons
          buttons={replyOptionsFor(message).map((answer) => ({
            label: Labels.email[answer.kind],
            onPress: () => send({ __tpe: 'NewEmailFor', ...answer }),
          }))}
        />
      </View>
    );
  },
});

/** Starts to load an e-mail, and returns without waiting for it. Once loaded, the e-mail is marked as read. */
const openEmail = ({ mailId, taskId }: Route<'EmailDetail'>, { runtime, state, run }: Session) => {
  const { emailDetail, markRead } = runtime.routing.email;
  /** Updates the screen. An e-mail that is already shown is never replaced with a spinner or an error. */
  const updateDisplayed = (openedEmail: OpenEmail) =>
    state
      .part('email')
      .update((email) =>
        openedEmail.message || !email.displayed.get(mailId)?.message
          ? EmailStateSyntax.storeOpenEmail(email, mailId, openedEmail)
          : email,
      );
  const loadEmail = Effect.gen(function* () {
    const result = yield* Effect.result(emailDetail(mailId, taskId));
    if (!state.now().email.displayed.has(mailId)) return; // the user has closed the screen
    if (Result.isFailure(result)) {
      Logger.error('Failed to load details for message', result.failure);
      return yield* updateDisplayed({ failure: result.failure });
    }
    yield* updateDisplayed({ message: result.success });
    const markResult = yield* Effect.result(markRead(mailId, taskId));
    if (Result.isFailure(markResult)) Logger.error('Failed to mark message as read', markResult.failure);
  });
  return Effect.andThen(updateDisplayed({}), run(loadEmail, 'Failed to load an e-mail'));
};

const EmailNavBar = ({ mailId }: { readonly mailId: CommunicationMessageId }) => {
  const subject = useSessionState(({ email }) => email.displayed.get(mailId)?.message?.subject);
  return <TitleNavBar title={subject || Labels.contact.email} isVisuallyHidden={!subject} />;
};

export const emailDisplay: ScreenDefinition<'EmailDetail'> = {
  prepare: openEmail,
  screen: connectScreen(
    EmailDisplay,
    ({ mailId }, { email, userAuxTeam }, currentUserId) => ({
      ...email.displayed.get(mailId),
      users: userAuxTeam.users,
      currentUserId,
    }),
    (route, session) => (event) => {
      switch (event.__tpe) {
        case 'TryAgain':
          return openEmail(route, session);
        case 'SelectFile':
          return openFile(session, emailAttachment(event.file));
        case 'NewEmailFor':
          return composeEmail(session, event.routeParameters, event.defaults);
      }
    },
  ),
  header: ({ mailId }) => <EmailNavBar mailId={mailId} />,
  openMode: 'InPlace',
};

const styles = StyleSheet.create({
  page: { marginTop: Dimensions.space16 },
  markdown: { margin: Dimensions.space8 },
  text: { margin: Dimensions.space16, color: Colors.black, fontSize: FontSize.size15 },
  failure: { padding: Dimensions.space16, color: Colors.red, fontSize: FontSize.size16 },
  files: {
    paddingHorizontal: Dimensions.space16,
    paddingVertical: Dimensions.space4,
    borderTopWidth: Dimensions.space1,
    borderTopColor: Colors.grayLight,
  },
  scrollingFiles: { flexGrow: 0, maxHeight: 3 * Dimensions.space48 }, // leaves room for the page
});
