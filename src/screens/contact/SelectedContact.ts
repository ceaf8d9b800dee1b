import type { Contact } from '../../messages/contact/Contact';
import type { ContactEmail } from '../../messages/contact/ContactEmail';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';

/** What the user chooses from a contact: one of its e-mail addresses or one of its phone numbers. */
export type ContactSelectionType = 'Email' | 'Number';

/** The chosen contact and, if requested and available, the chosen e-mail address or phone number. */
export interface SelectedContact {
  readonly contact: Contact;
  readonly selection?:
    | { readonly __tpe: 'ContactEmailSelected'; readonly email: ContactEmail }
    | { readonly __tpe: 'ContactNumberSelected'; readonly number: ContactPhoneNumber };
}
