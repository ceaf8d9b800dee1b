import type { ContactEmailType } from '../../messages/contact/ContactEmail';
import type { ContactPhoneType } from '../../messages/contact/ContactPhoneNumber';
import * as ContactTypeSyntax from '../../messages/contact/ContactTypeSyntax';
import {
  type AddressPart,
  addressParts,
  canSave,
  type EditState,
  newEmail,
  newPhone,
} from '../../services/addressbook/EditState';
import { type Entry, nextKey, type OrderedSequence } from '../../services/addressbook/OrderedSequence';
import type { Route } from '../../services/navigation/Route';
import type { ContactFormRow, ContactFormRowItem } from '../../ui/components/form/ContactFormRow';
import { makeFailureText } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import { Icons } from '../../ui/style/Icons';
import { contactIcon } from './contactIcon';

/**
 * An edit in the contact form. `key` identifies a phone number or e-mail address. Typing into the empty last row adds
 * an entry with a new key.
 */
export type ContactEdited =
  | { readonly __tpe: 'TextsChanged'; readonly texts: Partial<Pick<EditState, 'nameText' | 'labelText'>> }
  | { readonly __tpe: 'GenderPressed' }
  | { readonly __tpe: 'PhoneChanged'; readonly key: number; readonly phone: string }
  | { readonly __tpe: 'PhoneRemoved'; readonly key: number }
  | { readonly __tpe: 'EmailChanged'; readonly key: number; readonly email: string }
  | { readonly __tpe: 'EmailRemoved'; readonly key: number }
  | { readonly __tpe: 'AddressChanged'; readonly part: AddressPart; readonly text: string };

/** A row of the contact form. Typed text is sent as `toEdit(text)`, and a press on the icon as `iconEdit`. */
export interface FormRow {
  readonly id: string;
  readonly row: ContactFormRow;
  readonly toEdit: (text: string) => ContactEdited;
  readonly iconEdit?: ContactEdited;
  /** Only for phone numbers and e-mail addresses: parameters of the screen for choosing their type, such as "Work". */
  readonly typeSelectorParams?: Omit<Route<'LabelTypeSelector'>, '__tpe' | 'contactId'>;
}

const nameRows = ({ contact: { tpe }, nameText, labelText }: EditState): readonly FormRow[] => {
  if (ContactTypeSyntax.isAnonymous(tpe)) return [];
  const texts = Labels.contact;
  const isGroup = ContactTypeSyntax.isGroup(tpe);
  const name = isGroup ? texts.groupName : texts.name;
  const gender = ContactTypeSyntax.gender(tpe);
  const genderName = gender && { Male: texts.male, Female: texts.female }[gender];
  return [
    {
      id: 'Name',
      row: {
        items: [{ value: nameText, placeholder: name, problem: nameText.trim() === '' ? texts.noName : '' }],
        trailingIcon: {
          glyph: contactIcon(tpe),
          'aria-label': `${texts.gender}: ${genderName ?? texts.noGender}`,
          ...(isGroup && { enabled: false, hideWhenDisabled: false }),
        },
        autoCapitalize: 'words',
      },
      toEdit: (typed) => ({ __tpe: 'TextsChanged', texts: { nameText: typed } }),
      iconEdit: { __tpe: 'GenderPressed' },
    },
    {
      id: 'Label',
      row: { items: [{ value: labelText, placeholder: texts.details, problem: '' }], autoCapitalize: 'sentences' },
      toEdit: (typed) => ({ __tpe: 'TextsChanged', texts: { labelText: typed } }),
    },
  ];
};

const toTypeParams = (tpe: ContactPhoneType | ContactEmailType) => ({
  chosen: tpe.__tpe,
  ...(tpe.__tpe === 'Custom' && { customText: tpe.tag }),
});

interface ContactMethod extends Pick<ContactFormRowItem, 'value' | 'placeholder' | 'keyboardType' | 'problem'> {
  readonly typeName: string;
  /** False for the empty last row, where the remove icon is hidden but keeps its space. */
  readonly canRemove: boolean;
}
/** The row of a phone number or e-mail address, with its type in the second field. */
const makeContactMethodRow = ({ typeName, canRemove, ...field }: ContactMethod): ContactFormRow => ({
  items: [field, { value: typeName, placeholder: Labels.contact.label, editable: false }],
  trailingIcon: {
    glyph: Icons.remove,
    enabled: canRemove,
    'aria-label': Labels.iconButtons.remove(field.value || field.placeholder),
  },
  autoCapitalize: 'none',
});

/** Appends an empty entry, in which the user can type another phone number or e-mail address. */
const appendBlankEntry = <A>(sequence: OrderedSequence<A>, value: A): readonly Entry<A>[] => [
  ...sequence.entries,
  { key: nextKey(sequence), value },
];

const phoneRows = ({ phones, invalidPhones }: EditState): readonly FormRow[] =>
  appendBlankEntry(phones, newPhone).map(({ key, value: { tpe, phone } }, index) => ({
    id: `Telephone-${key}`,
    row: makeContactMethodRow({
      value: phone,
      placeholder: Labels.contact.phone,
      keyboardType: 'phone-pad',
      problem: invalidPhones.has(key) ? Labels.contact[phone === '' ? 'noPhone' : 'notPhone'] : '',
      typeName: Labels.phoneTypeName(tpe),
      canRemove: index < phones.entries.length,
    }),
    toEdit: (typed) => ({ __tpe: 'PhoneChanged', key, phone: typed }),
    iconEdit: { __tpe: 'PhoneRemoved', key },
    typeSelectorParams: { emailTypes: false, ...(index < phones.entries.length && { key }), ...toTypeParams(tpe) },
  }));

const emailRows = ({ emails, invalidEmails }: EditState): readonly FormRow[] =>
  appendBlankEntry(emails, newEmail).map(({ key, value: { tpe, email } }, index) => ({
    id: `Email-${key}`,
    row: makeContactMethodRow({
      value: email,
      placeholder: Labels.contact.email,
      keyboardType: 'email-address',
      problem: invalidEmails.has(key) ? Labels.contact[email === '' ? 'noEmail' : 'notEmail'] : '',
      typeName: Labels.emailTypeName(tpe),
      canRemove: index < emails.entries.length,
    }),
    toEdit: (typed) => ({ __tpe: 'EmailChanged', key, email: typed }),
    iconEdit: { __tpe: 'EmailRemoved', key },
    typeSelectorParams: { emailTypes: true, ...(index < emails.entries.length && { key }), ...toTypeParams(tpe) },
  }));

const addressRows = ({ contact: { address } }: EditState): readonly FormRow[] => {
  const { street, city, zipCode: zip, region, country } = Labels.contact;
  const names: Readonly<Record<AddressPart, string>> = { street, city, zip, region, country };
  return addressParts.map((part) => ({
    id: part,
    row: { items: [{ value: address?.[part] ?? '', placeholder: names[part] }], autoCapitalize: 'words' },
    toEdit: (text) => ({ __tpe: 'AddressChanged', part, text }),
  }));
};

interface FormGroup {
  readonly id: string;
  readonly heading?: string;
  readonly rows: readonly FormRow[];
}

/** The rows of the contact form, in the order in which the keyboard's "next" key moves through them. */
export const contactFormGroups = (edit: EditState): readonly FormGroup[] => [
  { id: 'Names', rows: nameRows(edit) },
  { id: 'Telephone', rows: phoneRows(edit) },
  { id: 'Email', rows: emailRows(edit) },
  { id: 'Address', heading: Labels.contact.address, rows: addressRows(edit) },
];

/** Why the contact cannot be saved yet, or why saving it failed. */
export const describeSaveProblem = (edit: EditState, rows: readonly FormRow[]): string | undefined => {
  if (!canSave(edit)) {
    const problems = rows.flatMap(({ row }) => row.items.flatMap(({ problem }) => problem || []));
    return problems[0] ?? Labels.contact.noNumberOrEmail;
  }
  const { progress } = edit;
  return progress?.__tpe === 'Failed' ? makeFailureText(Labels.notDone.contact, progress.failure.reason) : undefined;
};
