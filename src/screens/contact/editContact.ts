import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { ContactId } from '../../messages/shared/Ids';
import * as EditState from '../../services/addressbook/EditState';
import { sameAs } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { Action } from '../../ui/framework/component';
import type { ContactFormEvent } from './ContactFormV2';

/** The edit of a contact that is open in a form. */
export const contactOps = ({ runtime, state }: Session, contactId: ContactId) => {
  const { addressBookId } = state.now().addressBook;
  return Effect.flatMap(runtime.addressBook.contactOps(addressBookId, contactId), (ops) =>
    ops
      ? Effect.succeed(ops)
      : Effect.die(
          new Error(`Contact ops are not available when editing the contact? (${addressBookId},${contactId})`),
        ),
  );
};

/** The contact takes the place of the form in which it was made, unless something has come above that. */
const create = ({ runtime, state }: Session, newId: ContactId) =>
  Effect.gen(function* () {
    const { addressBook, navigator } = runtime;
    const contactId = yield* addressBook.createContact(state.now().addressBook.addressBookId, newId);
    if (!contactId) return;
    const isForm = sameAs({ __tpe: 'ContactAdd', contactId: newId });
    if (!(yield* navigator.replace(isForm, { __tpe: 'ContactSingle', contactId }))) yield* navigator.close(isForm);
  });

export const onContactFormEvent =
  (session: Session, contactId: ContactId) =>
  (event: ContactFormEvent): Action =>
    Effect.flatMap(contactOps(session, contactId), (ops): Action => {
      switch (event.__tpe) {
        case 'PersonPressed':
          return ops.togglePerson;
        case 'GroupPressed':
          return ops.toggleGroup;
        case 'GenderPressed':
          return ops.toggleGender;
        case 'TextsChanged':
          return ops.modifyEditState((edit) => EditState.withTexts(edit, event.texts));
        case 'AddressChanged':
          return ops.modifyEditState((edit) => EditState.withAddressPart(edit, event.part, event.text));
        case 'PhoneChanged':
          return ops.phones.put(event.key, { phone: event.phone });
        case 'PhoneRemoved':
          return ops.phones.remove(event.key);
        case 'EmailChanged':
          return ops.emails.put(event.key, { email: event.email });
        case 'EmailRemoved':
          return ops.emails.remove(event.key);
        case 'Cancelled':
          return ops.cancelEdit;
        case 'Submitted':
          // The form shows why it failed.
          return Effect.catch(event.isNew ? create(session, contactId) : ops.saveEdit, (failure) =>
            Effect.sync(() => Logger.error('Failed to save a contact', failure)),
          );
      }
    });
