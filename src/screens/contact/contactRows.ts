import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { addressBookFilterScreen } from './AddressBookFilterScreen';
import { addressBookScreen } from './AddressBookScreen';
import { contactAddScreen } from './ContactAddScreen';
import { contactDetailScreen } from './ContactDetailScreen';
import { contactSelectionScreen } from './ContactSelectionScreen';
import { labelTypeSelector } from './LabelTypeSelector';

export const contactRows = {
  AddressBook: addressBookScreen,
  AddressBookFilter: addressBookFilterScreen,
  ContactAdd: contactAddScreen,
  LabelTypeSelector: labelTypeSelector,
  ContactSingle: contactDetailScreen,
  ContactSelector: contactSelectionScreen,
  ContactEmailSelector: contactSelectionScreen,
} satisfies ScreenRows;
