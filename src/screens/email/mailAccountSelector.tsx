import { Effect } from '../../effect';
import type { SenderAccount } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { SelectorScreen } from '../../ui/components/select/SelectorScreen';
import { connectScreen } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';

const MailAccountSelectorScreen = SelectorScreen<SenderAccount, SenderAccount>({
  key: (account) => account,
  text: ([, address]) => address,
});

/** Lets the user select the account from which an e-mail is sent. */
export const mailAccountSelector: ScreenDefinition<'MailAccountSelector'> = {
  screen: connectScreen(
    MailAccountSelectorScreen,
    (_, state, userId) => ({
      items: MainScreenStateSyntax.validAccountsForUser(state, userId),
      selectedKey: EmailStateSyntax.topComposer(state.email)?.sender,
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
              runtime.navigator.closeIfVisible(route),
            )
          : Effect.void,
  ),
  header: () => <TitleNavBar isVisuallyHidden title={Labels.email.from} />,
};
