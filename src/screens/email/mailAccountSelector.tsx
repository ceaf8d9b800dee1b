import { Effect } from '../../effect';
import type { Account } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { SelectorScreen } from '../../ui/components/SelectorScreen';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';

const MailAccountSelectorScreen = SelectorScreen<Account, Account>({
  key: (account) => account,
  text: ([, address]) => address,
});

/** Selects the account from which an e-mail is sent. */
export const mailAccountSelector: ScreenRow<'MailAccountSelector'> = {
  screen: screen(
    MailAccountSelectorScreen,
    (_, state, userId) => ({
      items: MainScreenStateSyntax.validAccountsForUser(state, userId),
      chosen: EmailStateSyntax.topComposer(state.email)?.sender,
      empty: { text: Labels.email.noAccounts },
    }),
    (route, { state, runtime }) =>
      (event) =>
        event.__tpe === 'SelectedSingle'
          ? Effect.andThen(
              state
                .part('email')
                .update((email) =>
                  EmailStateSyntax.changeComposer(email, (composer) => ({ ...composer, sender: event.key })),
                ),
              runtime.navigator.leave(route),
            )
          : Effect.void,
  ),
  header: () => <TitleNavBar onlyHeard title={Labels.email.from} />,
};
