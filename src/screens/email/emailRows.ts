import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { emailDisplay } from './EmailDisplay';
import { mailAccountSelector } from './mailAccountSelector';
import { newEmail } from './NewEmail';

export const emailRows = {
  EmailDetail: emailDisplay,
  NewEmail: newEmail,
  MailAccountSelector: mailAccountSelector,
} satisfies ScreenRows;
