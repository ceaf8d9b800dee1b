import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { EmailDisplay, emailDisplayProps, onEmailDisplayEvent, openEmail } from './EmailDisplay';

const Subject = ({ of: mailId }: { readonly of: Parameters<typeof emailDisplayProps>[0]['mailId'] }) => (
  <NavBarTitle>{useSessionState(({ email }) => email.displayed.get(mailId)?.message?.subject ?? '')}</NavBarTitle>
);

export const emailRows: ScreenRows = {
  EmailDetail: {
    prepare: openEmail,
    screen: screen(EmailDisplay, emailDisplayProps, onEmailDisplayEvent),
    header: ({ mailId }) => (
      <MainScreenNavBar leading="back">
        <Subject of={mailId} />
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
    opens: 'InPlace',
  },
};
