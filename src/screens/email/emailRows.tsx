import type { ReactNode } from 'react';
import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { EmailDisplay, emailDisplayProps, onEmailDisplayEvent, openEmail } from './EmailDisplay';
import { MailAccountSelectorScreen, mailAccountSelectorProps, onMailAccountSelected } from './mailAccountSelector';
import { NewEmail, newEmailProps, onNewEmailEvent } from './NewEmail';

const Subject = ({ of: mailId }: { readonly of: Parameters<typeof emailDisplayProps>[0]['mailId'] }) => (
  <NavBarTitle>{useSessionState(({ email }) => email.displayed.get(mailId)?.message?.subject ?? '')}</NavBarTitle>
);

const header = (title: ReactNode) => (
  <MainScreenNavBar leading="back">
    {title}
    <CounterDrawerButton />
  </MainScreenNavBar>
);

export const emailRows = {
  EmailDetail: {
    prepare: openEmail,
    screen: screen(EmailDisplay, emailDisplayProps, onEmailDisplayEvent),
    header: ({ mailId }) => header(<Subject of={mailId} />),
    opens: 'InPlace',
  },
  NewEmail: {
    screen: screen(NewEmail, newEmailProps, onNewEmailEvent),
    header: () => header(<NavBarTitle>{Labels.email.newEmail}</NavBarTitle>),
  },
  MailAccountSelector: {
    screen: screen(MailAccountSelectorScreen, mailAccountSelectorProps, onMailAccountSelected),
    header: () => header(<NavBarTitle>{''}</NavBarTitle>),
  },
} satisfies ScreenRows;
