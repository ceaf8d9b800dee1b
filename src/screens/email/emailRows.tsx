import type { CommunicationMessageId } from '../../messages/shared/Ids';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { EmailDisplay, emailDisplayProps, onEmailDisplayEvent, openEmail } from './EmailDisplay';
import { MailAccountSelectorScreen, mailAccountSelectorProps, onMailAccountSelected } from './mailAccountSelector';
import { NewEmail, newEmailProps, onNewEmailEvent } from './NewEmail';

const EmailNavBar = ({ mailId }: { readonly mailId: CommunicationMessageId }) => (
  <TitleNavBar title={useSessionState(({ email }) => email.displayed.get(mailId)?.message?.subject)} />
);

export const emailRows = {
  EmailDetail: {
    prepare: openEmail,
    screen: screen(EmailDisplay, emailDisplayProps, onEmailDisplayEvent),
    header: ({ mailId }) => <EmailNavBar mailId={mailId} />,
    opens: 'InPlace',
  },
  NewEmail: {
    screen: screen(NewEmail, newEmailProps, onNewEmailEvent),
    header: () => <TitleNavBar title={Labels.email.newEmail} />,
  },
  MailAccountSelector: {
    screen: screen(MailAccountSelectorScreen, mailAccountSelectorProps, onMailAccountSelected),
    header: () => <TitleNavBar />,
  },
} satisfies ScreenRows;
