import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import { displayName, firstPhoneNumber } from '../../messages/contact/ContactSyntax';
import type { E164 } from '../../messages/shared/Ids';
import type { Session } from '../../session/Session';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** Calls a contact on this number. Without one the service chooses: a contact without numbers has a linked user. */
export const callContact = ({ runtime, state }: Session, contact: Contact, number?: string) =>
  Effect.gen(function* () {
    const { callService, notices } = runtime;
    if ((yield* callService.usesDialler) && (number ?? firstPhoneNumber(contact)) === undefined) {
      yield* notices.tell(Labels.contactList.noNumber(displayName(contact)));
      return false;
    }
    const target = number === undefined ? undefined : ({ __tpe: 'E164NumberTarget', number: number as E164 } as const);
    return yield* orTell(
      { runtime },
      callService.callContact(state.now().addressBook.addressBookId, contact, target),
      Labels.notDone.call,
      'Failed to dial User: ',
    );
  });
