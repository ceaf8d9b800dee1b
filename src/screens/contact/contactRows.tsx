import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { chooseCustomer, chooseRecipient, contactPicker } from './contactSelection';

export const contactRows: ScreenRows = {
  ContactSelector: contactPicker(undefined, chooseCustomer),
  ContactEmailSelector: contactPicker('Email', chooseRecipient),
};
