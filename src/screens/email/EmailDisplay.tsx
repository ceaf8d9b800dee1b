import { type ReactNode, useState } from 'react';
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
import { FileLinks } from '../../ui/components/FileLinks';
import { openFile } from '../../ui/components/openFile';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { useContacts } from '../../ui/components/useContacts';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal, screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { notLoaded } from '../../ui/native/faces';
import { HtmlView } from '../../ui/native/HtmlView';
import { ListFace } from '../../ui/native/ListFace';
import { Loading } from '../../ui/native/Loading';
import { MarkDown } from '../../ui/native/MarkDown';
import { useLasting } from '../../ui/native/useLasting';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { EmailHeader } from './EmailHeader';
import { answersTo, type NewEmailFor } from './emailAnswers';
import type { Known } from './partyName';
import { refusalText } from './refusalText';
import { useInlineImages } from './useInlineImages';

interface EmailDisplay extends OpenEmail, Omit<Known, 'contacts'> {}
type EmailDisplayEvent =
  | { readonly __tpe: 'TryAgain' }
  | { readonly __tpe: 'SelectFile'; readonly file: ClientFileContent }
  | ({ readonly __tpe: 'NewEmailFor' } & NewEmailFor);

/** Before Android 8.1, web views cannot be as tall as their page, so the page scrolls inside them. */
const pagesScroll = isAndroid && androidApiLevel < 27;

const bodyOf = (
  { emailMessageBody: body }: EmailMessage,
  images: ReadonlyMap<string, string>,
  onLoad: () => void,
): ReactNode => {
  switch (body.__tpe) {
    case 'HtmlBody':
      return <HtmlView html={body.body} images={images} scrolls={pagesScroll} style={styles.page} onLoad={onLoad} />;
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

/** How long images take to be drawn after loading, and how long to wait for images that never load (ms). */
const [moment, patience] = [200, 5000];

interface ContentProps {
  readonly email: EmailMessage;
  readonly known: Omit<Known, 'contacts'>;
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
  const Scroller = pagesScroll && isPage ? View : ScrollView;
  // The files are listed only once the text has its final height, so that they do not move when the user presses them.
  const [isLoaded, setLoaded] = useState(false);
  const isDrawn = useLasting(isLoaded && allTried, moment);
  const isLate = useLasting(true, patience);
  return (
    <Scroller style={Container.fill}>
      {sendState?.__tpe === 'SendFailed' && (
        <Text role="status" style={styles.failure}>
          {`${Labels.email.notSent} ${refusalText(sendState.err)}`}
        </Text>
      )}
      <EmailHeader email={email} known={{ ...known, contacts: found }} />
      {bodyOf(email, images, () => setLoaded(true))}
      {files.length > 0 && (!isPage || isDrawn || isLate) && (
        <View style={styles.files}>
          <FileLinks files={files} signal={openFile} />
        </View>
      )}
    </Scroller>
  );
};

/** An e-mail, with buttons for replying and forwarding. */
const EmailDisplay = PropsAndSignal<EmailDisplay, EmailDisplayEvent>()({
  displayName: 'EmailDisplay',
  render: ({ props: { message, failure, ...known }, send }) => {
    if (failure) return <ListFace {...notLoaded(failure, () => send({ __tpe: 'TryAgain' }), Labels.email.gone)} />;
    if (!message) return <Loading />;
    return (
      <View style={Container.screen}>
        <Content email={message} known={known} openFile={(file) => send({ __tpe: 'SelectFile', file })} />
        <ActionButtons
          buttons={answersTo(message).map((answer) => ({
            label: Labels.email[answer.kind],
            press: () => send({ __tpe: 'NewEmailFor', ...answer }),
          }))}
        />
      </View>
    );
  },
});

/** Starts to load an e-mail, and returns without waiting for it. Once loaded, the e-mail is marked as read. */
const openEmail = ({ mailId, taskId }: Route<'EmailDetail'>, { runtime, state, run }: Session) => {
  const { emailDetail, markRead } = runtime.routing.email;
  /** Updates the displayed e-mail, but keeps one that is already loaded if reloading fails. */
  const display = (read: OpenEmail) =>
    state
      .part('email')
      .update((email) =>
        read.message || !email.displayed.get(mailId)?.message ? EmailStateSyntax.display(email, mailId, read) : email,
      );
  const read = Effect.gen(function* () {
    const answer = yield* Effect.result(emailDetail(mailId, taskId));
    if (!state.now().email.displayed.has(mailId)) return; // the user has closed the screen
    if (Result.isFailure(answer)) {
      Logger.error('Failed to load details for message', answer.failure);
      return yield* display({ failure: answer.failure });
    }
    yield* display({ message: answer.success });
    const marked = yield* Effect.result(markRead(mailId, taskId));
    if (Result.isFailure(marked)) Logger.error('Failed to mark message as read', marked.failure);
  });
  return Effect.andThen(display({}), run(read, 'Failed to read an e-mail'));
};

const EmailNavBar = ({ mailId }: { readonly mailId: CommunicationMessageId }) => {
  const subject = useSessionState(({ email }) => email.displayed.get(mailId)?.message?.subject);
  return <TitleNavBar title={subject || Labels.contact.email} onlyHeard={!subject} />;
};

export const emailDisplay: ScreenRow<'EmailDetail'> = {
  prepare: openEmail,
  screen: screen(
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
          return composeEmail(session, event.about, event.choice);
      }
    },
  ),
  header: ({ mailId }) => <EmailNavBar mailId={mailId} />,
  opens: 'InPlace',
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
});
