import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { Account } from '../../session/Composer';
import * as EmailStateSyntax from '../../session/EmailStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import { SelectorScreen, type SelectorScreenData, type SelectorScreenEvent } from '../../ui/components/SelectorScreen';
import { Labels } from '../../ui/labels/Labels';

export const MailAccountSelectorScreen = SelectorScreen<Account, Account>({
  key: (account) => account,
  text: ([, address]) => address,
});

export const mailAccountSelectorProps = (
  _: Route<'MailAccountSelector'>,
  state: MainScreenState,
  userId: UserId,
): SelectorScreenData<Account, Account> => ({
  items: MainScreenStateSyntax.validAccountsForUser(state, userId),
  chosen: EmailStateSyntax.topComposer(state.email)?.sender,
  empty: { text: Labels.email.noAccounts },
});

export const onMailAccountSelected =
  (route: Route<'MailAccountSelector'>, { state, runtime }: Session) =>
  (event: SelectorScreenEvent<Account>) =>
    event.__tpe === 'SelectedSingle'
      ? Effect.andThen(
          state
            .part('email')
            .update((email) =>
              EmailStateSyntax.changeComposer(email, (composer) => ({ ...composer, sender: event.key })),
            ),
          runtime.navigator.leave(route),
        )
      : Effect.void;
