import { Effect, Semaphore } from '../../effect';
import type { ContactId } from '../../messages/shared/Ids';
import { getIdNow } from '../../platform/IdSource';
import type { ComposerId, Route } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import type { SessionContext } from '../SessionContext';
import type { ComposerDefaults } from './Composer';
import * as EmailStateSyntax from './EmailStateSyntax';

const openingLock = Semaphore.makeUnsafe(1);

/** Opens a new composer. Other open composers keep their content. A double tap opens only one composer. */
export const composeEmail = (
  { state, userId, runtime }: SessionContext,
  about: Omit<Route<'NewEmail'>, '__tpe' | 'composerId'>,
  choice: ComposerDefaults,
) =>
  openingLock.withPermitsIfAvailable(1)(
    Effect.gen(function* () {
      const route = { __tpe: 'NewEmail', composerId: (yield* getIdNow) as ComposerId, ...about } as const;
      yield* state.update((main) => MainScreenStateSyntax.openComposer(main, userId, route, choice));
      if (yield* runtime.navigator.push(route)) return;
      yield* state.part('email').update((email) => EmailStateSyntax.removeComposer(email, route.composerId));
    }),
  );

/** Opens a composer for a new e-mail to one of a contact's addresses. */
export const openNewEmailTo = (session: SessionContext, contactId: ContactId, address: string) =>
  composeEmail(
    session,
    { forward: false },
    { recipients: EmailStateSyntax.toRecipients([{ direction: 'To', address, contactId }]) },
  );
