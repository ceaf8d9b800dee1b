import { createRef, type RefObject } from 'react';
import { type ScrollViewInstance, StyleSheet, Text, type TextInputInstance, View } from 'react-native';
import { Effect } from '../../effect';
import type { AddressBookId } from '../../messages/shared/Ids';
import type { ComposerId } from '../../services/navigation/Route';
import type { Composer, Recipient } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import { ActionBarButtonType } from '../../ui/components/ActionBar';
import { ActionButtons } from '../../ui/components/ActionButtons';
import { getFileLabel } from '../../ui/components/files/FileLinks';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/form/ContactFormRow';
import { SessionFormGuard } from '../../ui/components/form/SessionFormGuard';
import { Icon } from '../../ui/components/Icon';
import { BelowNotice } from '../../ui/components/NoticeArea';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { MailGatewayBoxSelect, makeBoxEventHandler } from '../../ui/components/select/BoxSelect';
import type { Action, Self } from '../../ui/framework/component';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { FormScroll } from '../../ui/native/FormScroll';
import { finishTyping } from '../../ui/native/typing/finishTyping';
import { TextInput } from '../../ui/native/typing/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { EmailRecipients, type RecipientKind } from './EmailRecipients';
import { SendingStatus } from './SendingStatus';
import { findMissingPart, sendEmail } from './sendEmail';
import { splitAttachments } from './useInlineImages';

interface NewEmail {
  readonly composerId: ComposerId;
  /** Undefined once the composer has been closed and its content discarded. */
  readonly composer: Composer | undefined;
  readonly addressBookId: AddressBookId;
  /** The names of the files that are forwarded with the e-mail. */
  readonly files: readonly string[];
}
type NewEmailEvent =
  | { readonly __tpe: 'Written'; readonly changes: Partial<Pick<Composer, 'subject' | 'text'>> }
  | { readonly __tpe: 'RemoveGateway' }
  | { readonly __tpe: 'RemoveContactEmail'; readonly direction: RecipientKind; readonly recipient: Recipient }
  | { readonly __tpe: 'SendEmail' };

interface NewEmailState {
  /**
   * The field that is focused when the composer opens. None if the e-mail already has a text: sending it may have
   * failed before, and the keyboard would cover the error message.
   */
  readonly initialFocus?: 'recipients' | 'subject' | 'text';
  /** The recipient field that lists all its recipients. The others are collapsed. */
  readonly expanded?: RecipientKind;
  readonly scroller: RefObject<ScrollViewInstance | null>;
  readonly textInput: RefObject<TextInputInstance | null>;
}
type Screen = Self<NewEmail, NewEmailEvent, NewEmailState, never>;

/** Expands a recipient field and collapses the others. Without `expanded`, collapses all. */
const setExpandedField = ({ modifyState }: Screen, expanded?: RecipientKind) =>
  modifyState(({ expanded: _, ...state }) => ({ ...state, ...(expanded && { expanded }) }));

const onSubjectEvent = (self: Screen, event: ContactFormRowEvent): Action => {
  switch (event.__tpe) {
    case 'ItemChanged':
      return self.send({ __tpe: 'Written', changes: { subject: event.changedText } });
    case 'OnFocus':
      return setExpandedField(self);
    case 'FocusNext':
      return Effect.sync(() => self.state.textInput.current?.focus());
    default:
      return Effect.void;
  }
};

/** Saves the text, and scrolls down when the user types at the end. */
const changeText = ({ send, state }: Screen, before: string, text: string) =>
  Effect.andThen(
    send({ __tpe: 'Written', changes: { text } }),
    Effect.sync(() => {
      if (text.slice(-5) !== before.slice(-5)) state.scroller.current?.scrollToEnd({ animated: false });
    }),
  );

/** The composer for new e-mails, replies and forwards. */
const NewEmail = StateAndSignal<NewEmail, NewEmailEvent>()({
  displayName: 'NewEmail',
  initialState: ({ composer }): NewEmailState => ({
    ...(composer?.text === '' && {
      initialFocus: composer.recipients.size === 0 ? 'recipients' : composer.subject === '' ? 'subject' : 'text',
    }),
    scroller: createRef(),
    textInput: createRef(),
  }),
  render: (self) => {
    const { props, state, send, navigator } = self;
    const { composer, composerId, addressBookId, files } = props;
    if (!composer) return null;
    const { sender, recipients, subject, text } = composer;
    const labels = Labels.email;
    const isSending = EmailStateSyntax.isSendingOrSent(composer);
    return (
      <View style={Container.screen}>
        <SessionFormGuard
          isChanged={({ email }) => {
            const written = email.composers.get(composerId);
            return (
              written !== undefined &&
              EmailStateSyntax.hasUnsentChanges(written) &&
              !EmailStateSyntax.isSendingOrSent(written)
            );
          }}
        />
        <FormScroll ref={state.scroller} contentContainerStyle={styles.content}>
          <View
            collapsable={false} // Otherwise each change of `pointerEvents` would give the fields a new native parent.
            pointerEvents={isSending ? 'none' : 'auto'}
            {...{ inert: isSending }}
          >
            <MailGatewayBoxSelect
              label={labels.from}
              items={sender ? [sender] : []}
              canAdd={false}
              expanded
              signal={makeBoxEventHandler({
                expand: () => setExpandedField(self),
                search: () => navigator.push({ __tpe: 'MailAccountSelector' }),
                remove: () => send({ __tpe: 'RemoveGateway' }),
              })}
            />
            <EmailRecipients
              addressBookId={addressBookId}
              recipients={recipients}
              expanded={state.expanded}
              autoFocus={state.initialFocus === 'recipients'}
              expand={(kind) => setExpandedField(self, kind)}
              add={(kind) =>
                Effect.andThen(
                  setExpandedField(self, kind),
                  navigator.push({ __tpe: 'ContactEmailSelector', destination: kind }),
                )
              }
              remove={(direction, recipient) => send({ __tpe: 'RemoveContactEmail', direction, recipient })}
            />
          </View>
          <ContactFormRow
            items={[{ value: subject, placeholder: labels.subject }]}
            autoCapitalize="sentences"
            readOnly={isSending}
            nextOnLast
            focused={state.initialFocus === 'subject'}
            signal={(event) => onSubjectEvent(self, event)}
          />
          <TextInput
            ref={state.textInput}
            aria-label={labels.composeEmail}
            placeholder={labels.composeEmail}
            placeholderTextColor={Colors.grayDark}
            underlineColorAndroid={Colors.white}
            autoCapitalize="sentences"
            readOnly={isSending}
            multiline
            autoFocus={state.initialFocus === 'text'}
            value={text}
            onFocus={() => setExpandedField(self)}
            onChangeText={(typed) => changeText(self, text, typed)}
            style={styles.text}
          />
          {files.length > 0 && (
            <View style={styles.files}>
              <Icon glyph={Icons.attachment} aria-label={labels.attachment} style={styles.fileIcon} />
              <Text style={styles.fileNames}>{files.join(', ')}</Text>
            </View>
          )}
        </FormScroll>
        <BelowNotice>
          <SendingStatus composer={composer} />
          <ActionButtons
            buttons={[
              {
                type: ActionBarButtonType.pressOrDisabled(!isSending && !findMissingPart(composer)),
                label: labels.send,
                // Without the keyboard, there is room for the status and notices.
                onPress: () => Effect.andThen(finishTyping, send({ __tpe: 'SendEmail' })),
              },
            ]}
          />
        </BelowNotice>
      </View>
    );
  },
});

export const newEmail: ScreenDefinition<'NewEmail'> = {
  screen: connectScreen(
    NewEmail,
    ({ composerId, previousMail }, { email, addressBook }) => {
      const forwarded = previousMail?.attachments ? email.displayed.get(previousMail.mailId)?.message : undefined;
      return {
        composerId,
        composer: email.composers.get(composerId),
        addressBookId: addressBook.addressBookId,
        files: forwarded ? splitAttachments(forwarded).files.map(getFileLabel) : [],
      };
    },
    (route, session) => (event) => {
      const change = (by: (composer: Composer) => Composer) =>
        session.state.part('email').update((email) => EmailStateSyntax.changeComposer(email, by, route.composerId));
      switch (event.__tpe) {
        case 'Written':
          return change((composer) => ({ ...composer, ...event.changes }));
        case 'RemoveGateway':
          return change(({ sender: _, ...composer }) => composer);
        case 'RemoveContactEmail':
          return change((composer) => EmailStateSyntax.removeRecipient(composer, event.direction, event.recipient));
        case 'SendEmail':
          return sendEmail(route, session);
      }
    },
  ),
  header: () => <TitleNavBar title={Labels.email.newEmail} />,
  openMode: 'Anew',
};

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingVertical: 0 },
  text: {
    flexGrow: 1,
    minHeight: Dimensions.space48,
    marginTop: Dimensions.space16,
    textAlignVertical: 'top',
    color: Colors.grayBlack,
    fontSize: FontSize.size14,
  },
  files: { flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8, paddingVertical: Dimensions.space16 },
  fileIcon: { color: Colors.grayDark, fontSize: FontSize.size16 },
  fileNames: { flexShrink: 1, color: Colors.grayBlack, fontSize: FontSize.size14 },
});
