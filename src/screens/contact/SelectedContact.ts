import type { Contact } from '../../messages/contact/Contact';
import type { ContactEmail } from '../../messages/contact/ContactEmail';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';

/** What the user chooses in the contact picker after the contact. */
export type ContactSelectionType = 'Email' | 'Number';

/** What the user has chosen in the contact picker. */
export interface SelectedContact {
  readonly contact: Contact;
  readonly selection?:
    | { readonly __tpe: 'ContactEmailSelected'; readonly email: ContactEmail }
    | { readonly __tpe: 'ContactNumberSelected'; readonly number: ContactPhoneNumber };
}
