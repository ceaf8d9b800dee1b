import type { Contact } from '../../messages/contact/Contact';
import type { ContactEmail } from '../../messages/contact/ContactEmail';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';

/** What the contact picker asks for after the contact. */
export type ContactSelectionType = 'Email' | 'Number';

/** The answer of the contact picker. */
export interface SelectedContact {
  readonly contact: Contact;
  readonly selection?:
    | { readonly __tpe: 'ContactEmailSelected'; readonly email: ContactEmail }
    | { readonly __tpe: 'ContactNumberSelected'; readonly number: ContactPhoneNumber };
}
