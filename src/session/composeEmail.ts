import { Effect } from '../effect';
import type { ContactId } from '../messages/shared/Ids';
import type { Route } from '../services/navigation/Route';
import type { ComposerChoice } from './EmailState';
import * as EmailStateSyntax from './EmailStateSyntax';
import * as MainScreenStateSyntax from './MainScreenStateSyntax';
import type { SessionContext } from './SessionContext';

/** Opens a composer. One that is open already keeps all that is written and chosen there. */
export const composeEmail = (
  { state, userId, runtime }: SessionContext,
  route: Route<'NewEmail'>,
  choice: ComposerChoice,
) =>
  Effect.andThen(
    state.update((held) => MainScreenStateSyntax.openComposer(held, userId, choice)),
    runtime.navigator.push(route),
  );

/** Opens a composer for a new e-mail to a contact at one of its addresses. */
export const openNewEmailTo = (session: SessionContext, contactId: ContactId, address: string) =>
  composeEmail(
    session,
    { __tpe: 'NewEmail', forward: false },
    { recipients: EmailStateSyntax.recipients([{ direction: 'To', address, contactId }]) },
  );
