import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { E164 } from '../../messages/shared/Ids';
import type { Session } from '../../session/Session';
import { startCall } from '../../ui/components/call/startCall';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';

/**
 * Calls a contact through the service or, on Android if the user prefers it, with the phone's own dialler. If `number`
 * is omitted, the dialler calls the contact's first number. The service chooses a number itself, or the user linked to
 * the contact.
 */
export const callContact = (session: Session, contact: Contact, number?: string) =>
  Effect.gen(function* () {
    const { callService } = session.runtime;
    const name = ContactSyntax.displayName(contact);
    if (yield* callService.usesDialler) {
      const dialled = number ?? ContactSyntax.firstPhoneNumber(contact);
      if (dialled !== undefined) {
        return yield* runOrNotify(
          session,
          session.calls.dialReliably(contact.id, callService.callNumber(dialled as E164)),
          Labels.notDone.call,
          'Failed to dial',
        );
      }
      yield* session.notices.showNotice(Labels.contactList.noNumber(name));
      return false;
    }
    const numberOrUser = number !== undefined && { L: number as E164 };
    const party = { __tpe: 'ContactEndPoint', contactId: contact.id, ...(numberOrUser && { numberOrUser }) } as const;
    return yield* startCall(session, party, name);
  });
