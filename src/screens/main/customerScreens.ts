import type { ScreenDefinitions } from '../../ui/framework/ScreenDefinition';
import { addressBookFilterScreen } from '../contact/AddressBookFilterScreen';
import { addressBookScreen } from '../contact/AddressBookScreen';
import { contactAddScreen } from '../contact/ContactAddScreen';
import { contactDetailScreen } from '../contact/ContactDetailScreen';
import { contactSelectionScreen } from '../contact/ContactSelectionScreen';
import { labelTypeSelector } from '../contact/LabelTypeSelector';
import { emailDisplay } from '../email/EmailDisplay';
import { mailAccountSelector } from '../email/mailAccountSelector';
import { newEmail } from '../email/NewEmail';

export const customerScreens = {
  AddressBook: addressBookScreen,
  AddressBookFilter: addressBookFilterScreen,
  ContactAdd: contactAddScreen,
  ContactEmailSelector: contactSelectionScreen,
  ContactSelector: contactSelectionScreen,
  ContactSingle: contactDetailScreen,
  EmailDetail: emailDisplay,
  LabelTypeSelector: labelTypeSelector,
  MailAccountSelector: mailAccountSelector,
  NewEmail: newEmail,
} satisfies ScreenDefinitions;
