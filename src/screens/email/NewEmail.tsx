import { createRef } from 'react';
import { type TextInput as HostInput, ScrollView, StyleSheet, Text, View } from 'react-native';
import { changeIn } from '../../core/change';
import { Effect } from '../../effect';
import type { DestinationType } from '../../messages/email/DestinationType';
import type { AddressBookId } from '../../messages/shared/Ids';
import type { ComposerId, Route } from '../../services/navigation/Route';
import type { Composer, Recipient } from '../../session/EmailState';
import * as EmailStateSyntax from '../../session/EmailStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { ActionBarButtonType } from '../../ui/components/ActionBar';
import { ActionButtons } from '../../ui/components/ActionButtons';
import { ContactEmailBoxSelect, MailGatewayBoxSelect } from '../../ui/components/BoxSelect';
import { ContactFormRow, type ContactFormRowEvent } from '../../ui/components/ContactFormRow';
import { fileName } from '../../ui/components/FileLinks';
import { Icon } from '../../ui/components/Icon';
import { LeaveGuard } from '../../ui/components/LeaveGuard';
import { TouchableText } from '../../ui/components/TouchableText';
import { useContacts } from '../../ui/components/useContacts';
import type { Action, Self } from '../../ui/framework/component';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Shown, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { TextInput } from '../../ui/native/TextInput';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { isOnItsWay, missingIn, sendEmail } from './sendEmail';
import { attachmentsOf } from './useInlineImages';

type Kind = Exclude<DestinationType, 'ReplyTo'>;

export interface NewEmail {
  readonly composerId: ComposerId;
  /** Absent once it has been left. */
  readonly composer: Composer | undefined;
  readonly addressBookId: AddressBookId;
  readonly inTask: boolean;
  /** The names of the files that go along with a forwarded e-mail. */
  readonly files: readonly string[];
}
export type NewEmailEvent =
  | { readonly __tpe: 'Written'; readonly changes: Partial<Pick<Composer, 'subject' | 'text'>> }
  | { readonly __tpe: 'RemoveGateway' }
  | { readonly __tpe: 'RemoveContactEmail'; readonly direction: Kind; readonly recipient: Recipient }
  | { readonly __tpe: 'SendEmail' };

export const newEmailProps = (
  { composerId, taskId, previousMail }: Route<'NewEmail'>,
  { email, addressBook }: MainScreenState,
): NewEmail => {
  const forwarded = previousMail?.attachments ? email.displayed.get(previousMail.mailId)?.message : undefined;
  return {
    composerId,
    composer: email.composers.get(composerId),
    addressBookId: addressBook.addressBookId,
    inTask: taskId !== undefined,
    files: forwarded ? attachmentsOf(forwarded).files.map(fileName) : [],
  };
};

export const onNewEmailEvent =
  (route: Route<'NewEmail'>, session: Session) =>
  (event: NewEmailEvent): Action => {
    const change = (by: (composer: Composer) => Composer) =>
      session.state.update((held) =>
        changeIn(held, 'email', (email) => EmailStateSyntax.changeComposer(email, by, route.composerId)),
      );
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
  };

interface RecipientsProps extends Pick<NewEmail, 'addressBookId'>, Pick<Composer, 'recipients'> {
  readonly expanded: Kind | undefined;
  readonly expand: (kind: Kind) => Action;
  /** Absent while there is nothing to choose from. */
  readonly add: ((kind: Kind) => Action) | undefined;
  readonly remove: (kind: Kind, recipient: Recipient) => Action;
}
const Recipients = ({ addressBookId, recipients, expanded, expand, add, remove }: RecipientsProps) => {
  const all = [...recipients.values()].flat().map(([contactId]) => contactId);
  const contacts = useContacts(addressBookId, all);
  const labels = { To: Labels.email.to, Cc: Labels.email.cc, Bcc: Labels.email.bcc };
  return (['To', 'Cc', 'Bcc'] as const).map((kind) => {
    const chosen = recipients.get(kind);
    if (!chosen && !add) return null;
    if (!chosen && add && kind !== 'To') {
      return (
        <TouchableText
          key={kind}
          text={`+${labels[kind]}`}
          textStyle={styles.more}
          touchStyle={styles.addKind}
          signal={() => add(kind)}
        />
      );
    }
    return (
      <ContactEmailBoxSelect
        key={kind}
        label={labels[kind]}
        items={(chosen ?? []).map(([contactId, email]) => ({ contactId, email, contact: contacts?.get(contactId) }))}
        canAdd={add !== undefined}
        expanded={expanded === kind}
        signal={(event) => {
          switch (event.__tpe) {
            case 'Focused':
              return expand(kind);
            case 'OpenSearch':
              return add?.(kind) ?? Effect.void;
            case 'RemoveSelected':
              return remove(kind, [event.item.contactId, event.item.email]);
          }
        }}
      />
    );
  });
};

/** Also asks when the composer is covered. */
const Guard = ({ composerId }: Pick<NewEmail, 'composerId'>) => {
  const changed = useSessionState(({ email }) => {
    const composer = email.composers.get(composerId);
    return composer !== undefined && EmailStateSyntax.isChanged(composer);
  });
  return <LeaveGuard changed={changed} />;
};

/** Why it cannot be sent, or how that goes. */
const Status = ({ composer, inTask }: { readonly composer: Composer; readonly inTask: boolean }) => {
  const { missing, delivery: texts } = Labels.email;
  const { delivery } = composer;
  const lacks = missingIn(composer);
  const doubt = inTask ? texts.notFound : texts.unknown;
  const busy = delivery?.__tpe === 'Sending' || delivery?.__tpe === 'Looking';
  const text = busy
    ? { Sending: texts.sending, Looking: texts.looking }[delivery.__tpe]
    : lacks
      ? missing[lacks]
      : delivery?.__tpe === 'Doubtful' && doubt;
  return (
    text && (
      <View role="status" style={styles.status}>
        <Text style={styles.statusText}>{text}</Text>
        {busy && <QvLoader {...QvLoader.small} />}
      </View>
    )
  );
};

interface NewEmailState {
  /** Whose recipients are all shown. */
  readonly expanded?: Kind;
  readonly scroller: React.RefObject<ScrollView | null>;
  readonly text: React.RefObject<HostInput | null>;
}
type Screen = Self<NewEmail, NewEmailEvent, NewEmailState, never>;

const expand = ({ modifyState }: Screen, expanded?: Kind) =>
  modifyState(({ expanded: _, ...state }) => ({ ...state, ...(expanded && { expanded }) }));

const onSubjectEvent = (self: Screen, event: ContactFormRowEvent): Action => {
  switch (event.__tpe) {
    case 'ItemChanged':
      return self.send({ __tpe: 'Written', changes: { subject: event.changedText } });
    case 'OnFocus':
      return expand(self);
    case 'FocusNext':
      return Effect.sync(() => self.state.text.current?.focus());
    default:
      return Effect.void;
  }
};

/** Who writes at the end sees what they write. */
const writeText = ({ send, state }: Screen, before: string, text: string) =>
  Effect.andThen(
    send({ __tpe: 'Written', changes: { text } }),
    Effect.sync(() => {
      if (text.slice(-5) !== before.slice(-5)) state.scroller.current?.scrollToEnd({ animated: false });
    }),
  );

/** An e-mail that is being written. */
export const NewEmail = StateAndSignal<NewEmail, NewEmailEvent>()({
  displayName: 'NewEmail',
  initialState: (): NewEmailState => ({ scroller: createRef(), text: createRef() }),
  render: (self) => {
    const { props, state, send, navigator } = self;
    const { composer, composerId, addressBookId, inTask, files } = props;
    if (!composer) return null;
    const { sender, recipients, subject, text } = composer;
    const labels = Labels.email;
    const onItsWay = isOnItsWay(composer);
    return (
      <View style={Container.screen}>
        <Shown value={true}>
          <Guard composerId={composerId} />
        </Shown>
        <ScrollView
          ref={state.scroller}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="interactive"
          style={styles.form}
          contentContainerStyle={styles.content}
        >
          <MailGatewayBoxSelect
            label={labels.from}
            items={sender ? [sender] : []}
            canAdd={false}
            expanded
            signal={(event) => {
              switch (event.__tpe) {
                case 'Focused':
                  return expand(self);
                case 'OpenSearch':
                  return navigator.push({ __tpe: 'MailAccountSelector' });
                case 'RemoveSelected':
                  return send({ __tpe: 'RemoveGateway' });
              }
            }}
          />
          <Recipients
            addressBookId={addressBookId}
            recipients={recipients}
            expanded={state.expanded}
            expand={(kind) => expand(self, kind)}
            add={(kind) =>
              Effect.andThen(expand(self, kind), navigator.push({ __tpe: 'ContactEmailSelector', destination: kind }))
            }
            remove={(direction, recipient) => send({ __tpe: 'RemoveContactEmail', direction, recipient })}
          />
          <ContactFormRow
            items={[{ value: subject, placeholder: labels.subject }]}
            autoCapitalize="sentences"
            readOnly={onItsWay}
            nextOnLast
            signal={(event) => onSubjectEvent(self, event)}
          />
          <TextInput
            ref={state.text}
            aria-label={labels.composeEmail}
            placeholder={labels.composeEmail}
            placeholderTextColor={Colors.grayDark}
            underlineColorAndroid={Colors.white}
            autoCapitalize="sentences"
            readOnly={onItsWay}
            multiline
            value={text}
            onFocus={() => expand(self)}
            onChangeText={(typed) => writeText(self, text, typed)}
            style={styles.text}
          />
          {files.length > 0 && (
            <View style={styles.files}>
              <Icon glyph={Icons.attachment} aria-label={labels.attachment} style={styles.fileIcon} />
              <Text style={styles.fileNames}>{files.join(', ')}</Text>
            </View>
          )}
        </ScrollView>
        <Status composer={composer} inTask={inTask} />
        <ActionButtons
          buttons={[
            {
              type: ActionBarButtonType.pressOrDisabled(!onItsWay && !missingIn(composer)),
              label: labels.send,
              press: () => send({ __tpe: 'SendEmail' }),
            },
          ]}
        />
      </View>
    );
  },
});

const styles = StyleSheet.create({
  form: { flex: 1, paddingHorizontal: Dimensions.space16 },
  content: { flexGrow: 1 },
  more: { color: Colors.black, fontSize: FontSize.size14 },
  addKind: { alignItems: 'flex-start', marginTop: Dimensions.space16, paddingHorizontal: 0 },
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
  status: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Dimensions.space8,
    padding: Dimensions.space8,
  },
  statusText: { flexShrink: 1, color: Colors.grayDark, fontSize: FontSize.size13, textAlign: 'center' },
});
