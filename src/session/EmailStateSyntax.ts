import { change, changeFirst, changeIn, put, without } from '../core/change';
import type { DestinationType } from '../messages/email/DestinationType';
import type { CommunicationMessageId, ContactId } from '../messages/shared/Ids';
import type { ComposerChoice, EmailState, OpenEmail, Recipient } from './EmailState';

export const display = (state: EmailState, mailId: CommunicationMessageId, email: OpenEmail): EmailState =>
  changeIn(state, 'displayed', (displayed) => put(displayed, mailId, email));

const nothingChosen: ComposerChoice = { recipients: new Map() };
/** What is chosen for the topmost composer. */
export const composer = ({ composers }: EmailState): ComposerChoice => composers[0] ?? nothingChosen;

export const openComposer = (state: EmailState, choice: ComposerChoice): EmailState =>
  change(state, { composers: [choice, ...state.composers] });

/** Without an open composer nothing changes. */
export const changeComposer = (state: EmailState, by: (choice: ComposerChoice) => ComposerChoice): EmailState =>
  changeIn(state, 'composers', (composers) => changeFirst(composers, by));

const isOther =
  ([id, email]: Recipient) =>
  ([contactId, address]: Recipient) =>
    contactId !== id || address !== email;

/** Nobody gets an e-mail twice for being chosen twice. */
export const addRecipient = (choice: ComposerChoice, kind: DestinationType, recipient: Recipient): ComposerChoice =>
  changeIn(choice, 'recipients', (all) => {
    const held = all.get(kind) ?? [];
    return held.every(isOther(recipient)) ? put(all, kind, [...held, recipient]) : all;
  });

export const removeRecipient = (choice: ComposerChoice, kind: DestinationType, recipient: Recipient) =>
  changeIn(choice, 'recipients', (all) => {
    const left = (all.get(kind) ?? []).filter(isOther(recipient));
    return left.length === 0 ? without(all, kind) : put(all, kind, left);
  });

interface SelectedEmail {
  readonly direction: DestinationType;
  readonly address: string;
  readonly contactId?: ContactId;
}
/** Only an address that belongs to a contact can be chosen. */
export const recipients = (selected: readonly SelectedEmail[]): ComposerChoice['recipients'] =>
  selected.reduce<ComposerChoice>(
    (choice, { direction, address, contactId }) =>
      contactId ? addRecipient(choice, direction, [contactId, address]) : choice,
    nothingChosen,
  ).recipients;
