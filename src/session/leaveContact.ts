import { Effect } from '../effect';
import type { ContactId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';

/** On screens of their own, and as the customers of open tasks. */
const shownContacts = ({ navigationState, tasks }: MainScreenState): readonly ContactId[] => [
  ...navigationState.flatMap((route) => (route.__tpe === 'ContactSingle' ? [route.contactId] : [])),
  ...[...tasks.details.values()].flatMap(({ task }) => (task && TaskRequestOwnerSyntax.contactId(task.owner)) ?? []),
];

/** For a screen that has gone: closes its contact, unless that is shown elsewhere. */
export const leaveContact = ({ runtime, state }: SessionContext, contactId: ContactId) =>
  Effect.flatMap(state.get, (main) =>
    runtime.addressBook.closeContact(main.addressBook.addressBookId, contactId, shownContacts(main)),
  );
