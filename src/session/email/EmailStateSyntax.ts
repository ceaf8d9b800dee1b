import { changeEntry, changeField, withEntry, withoutKey } from '../../core/change';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { DestinationType } from '../../messages/email/DestinationType';
import type { CommunicationMessageId, ContactId } from '../../messages/shared/Ids';
import type { ComposerId } from '../../services/navigation/Route';
import type { Composer, ComposerChoice, Recipient } from './Composer';
import type { EmailState, OpenEmail } from './EmailState';

export const storeOpenEmail = (state: EmailState, mailId: CommunicationMessageId, email: OpenEmail): EmailState =>
  changeField(state, 'displayed', (displayed) => withEntry(displayed, mailId, email));

export const openComposer = (
  state: EmailState,
  id: ComposerId,
  { subject = '', ...choice }: ComposerChoice & { readonly subject?: string | undefined },
): EmailState => {
  const composer: Composer = { ...choice, subject, text: '', begun: { subject, recipients: choice.recipients } };
  return changeField(state, 'composers', (composers) => withEntry(composers, id, composer));
};

export const removeComposer = (state: EmailState, id: ComposerId): EmailState =>
  changeField(state, 'composers', (composers) => withoutKey(composers, id));

/** The topmost composer. Open pickers belong to it. */
export const topComposer = ({ composers }: EmailState): Composer | undefined => [...composers.values()].at(-1);

/** Changes a composer, by default the topmost. Does nothing if the composer no longer exists. */
export const changeComposer = (
  state: EmailState,
  by: (composer: Composer) => Composer,
  id = [...state.composers.keys()].at(-1),
): EmailState => changeField(state, 'composers', (composers) => changeEntry(composers, id, by));

/** Whether the composer contains changes that have not been sent yet. */
export const hasUnsentChanges = ({ text, subject, recipients, begun, delivery }: Composer): boolean =>
  delivery?.__tpe !== 'Sent' && (text.trim() !== '' || !isDeepEqual({ subject, recipients }, { ...begun }));

/** Whether the e-mail is being sent or was sent, so that it can no longer be edited. */
export const isSendingOrSent = ({ delivery }: Composer): boolean =>
  delivery !== undefined && delivery.__tpe !== 'Doubtful';

const isOtherRecipient =
  ([id, email]: Recipient) =>
  ([contactId, address]: Recipient) =>
    contactId !== id || address !== email;

type Recipients = ComposerChoice['recipients'];
const changeRecipients = <C extends ComposerChoice>(choice: C, by: (all: Recipients) => Recipients): C => {
  const recipients = by(choice.recipients);
  return recipients === choice.recipients ? choice : { ...choice, recipients };
};

/** Adds a recipient, unless they are already in the list. */
export const addRecipient = <C extends ComposerChoice>(choice: C, kind: DestinationType, recipient: Recipient): C =>
  changeRecipients(choice, (all) => {
    const before = all.get(kind) ?? [];
    return before.every(isOtherRecipient(recipient)) ? withEntry(all, kind, [...before, recipient]) : all;
  });

export const removeRecipient = <C extends ComposerChoice>(choice: C, kind: DestinationType, recipient: Recipient): C =>
  changeRecipients(choice, (all) => {
    const left = (all.get(kind) ?? []).filter(isOtherRecipient(recipient));
    return withEntry(all, kind, left.length > 0 ? left : undefined);
  });

interface SelectedEmail {
  readonly direction: DestinationType;
  readonly address: string;
  readonly contactId?: ContactId;
}
/** Turns addresses into recipients. Skips addresses without a contact, because every recipient must be a contact. */
export const toRecipients = (selected: readonly SelectedEmail[]): ComposerChoice['recipients'] =>
  selected.reduce<ComposerChoice>(
    (choice, { direction, address, contactId }) =>
      contactId ? addRecipient(choice, direction, [contactId, address]) : choice,
    { recipients: new Map() },
  ).recipients;
