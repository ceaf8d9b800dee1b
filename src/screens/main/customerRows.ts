import { contactRows } from '../contact/contactRows';
import { emailRows } from '../email/emailRows';

export const customerRows = { ...contactRows, ...emailRows };
