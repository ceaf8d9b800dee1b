import { Effect } from '../effect';
import type { ContactId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';

/** Contacts that are on screen: those with a screen of their own, and the customers of open tasks. */
const shownContacts = ({ navigationState, tasks }: MainScreenState): readonly ContactId[] => [
  ...navigationState.flatMap((route) => (route.__tpe === 'ContactSingle' ? [route.contactId] : [])),
  ...[...tasks.details.values()].flatMap(({ task }) => (task && TaskRequestOwnerSyntax.contactId(task.owner)) ?? []),
];

/** Stops keeping a contact up to date, unless the contact is on an open screen or has unsent input. */
export const closeUnusedContact = ({ runtime, state }: SessionContext, contactId: ContactId) =>
  Effect.flatMap(state.get, (main) =>
    runtime.addressBook.closeContact(main.addressBook.addressBookId, contactId, shownContacts(main)),
  );
