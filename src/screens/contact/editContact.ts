import { Logger } from '../../core/Logger';
import { catchAndLogFailure } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { ContactId } from '../../messages/shared/Ids';
import type { ContactEditOps } from '../../services/addressbook/ContactEditOps';
import * as EditState from '../../services/addressbook/EditState';
import { matchesRoute } from '../../services/navigation/Route';
import { closeUnusedContact } from '../../session/closeUnusedContact';
import type { Session } from '../../session/Session';
import { notifyFailure } from '../../ui/components/runOrNotify';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import type { ContactFormEvent } from './ContactFormV2';

/** The edit operations of a contact that is open in a form. */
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

/**
 * Saves a contact. After a new contact is saved, its details replace the form. If another screen covers the form, the
 * form is only closed. If the user has already left the form, a notice reports the result.
 */
const saveContact = (session: Session, contactId: ContactId, isNew: boolean, saveEdit: ContactEditOps['saveEdit']) =>
  Effect.gen(function* () {
    const { runtime, state, notices } = session;
    const { addressBook, navigator } = runtime;
    const { addressBookId } = state.now().addressBook;
    const form = { __tpe: isNew ? 'ContactAdd' : 'ContactSingle', contactId } as const;
    const isForm = matchesRoute(form);
    yield* notices.removeForForm(form);
    yield* notices.removeStartingWith(Labels.contact.isSaved);
    const result = yield* Effect.result(
      notices.showIfSlow(isNew ? addressBook.createContact(addressBookId, contactId) : Effect.as(saveEdit, contactId)),
    );
    if (Result.isFailure(result)) {
      Logger.error('Failed to save a contact', result.failure);
      // Undefined if the form's screen is visible. The form then shows the failure itself, unless another tab is open.
      const linkToForm = yield* navigator.keepFormReachable(form);
      if (linkToForm || addressBook.selectedTabOf(addressBookId, contactId) !== 'Info')
        yield* notifyFailure(session, Labels.notDone.contact, result.failure, linkToForm ?? { failedForm: form });
      return;
    }
    if (!result.success) return;
    const detail = { __tpe: 'ContactSingle', contactId: result.success } as const;
    const hasUserLeft = !state.now().navigationState.some(isForm);
    if (isNew) {
      if (!(yield* navigator.replace(isForm, detail))) yield* navigator.close(isForm);
      yield* addressBook.discardNewContact(addressBookId, contactId);
    }
    if (!hasUserLeft) return;
    const title = addressBook.nameOf(addressBookId, detail.contactId);
    yield* closeUnusedContact(session, detail.contactId);
    yield* notices.showNotice(Labels.contact.isSaved, {
      title,
      open: catchAndLogFailure(navigator.push(detail), 'Failed to open a contact'),
    });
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
          return Effect.andThen(session.notices.removeForForm({ __tpe: 'ContactSingle', contactId }), ops.cancelEdit);
        case 'Submitted':
          return saveContact(session, contactId, event.isNew, ops.saveEdit);
      }
    });
