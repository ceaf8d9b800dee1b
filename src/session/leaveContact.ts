import { Effect } from '../effect';
import type { ContactId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';

const isShown = ({ navigationState, tasks }: MainScreenState, contactId: ContactId) =>
  navigationState.some((route) => route.__tpe === 'ContactSingle' && route.contactId === contactId) ||
  [...tasks.details.values()].some(({ task }) => task && TaskRequestOwnerSyntax.contactId(task.owner) === contactId);

/** For a screen that has gone: closes its contact, unless that is shown elsewhere, as the customer of an open task too. */
export const leaveContact = ({ runtime, state }: SessionContext, contactId: ContactId) =>
  Effect.flatMap(state.get, (held) =>
    isShown(held, contactId)
      ? Effect.void
      : runtime.addressBook.closeContact(held.addressBook.addressBookId, contactId),
  );
