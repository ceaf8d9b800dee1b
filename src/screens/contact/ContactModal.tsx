import { ScrollView, StyleSheet, View } from 'react-native';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Dialog } from '../../ui/native/overlay/Dialog';
import { Dimensions } from '../../ui/style/Dimensions';
import { ContactText } from './ContactText';
import type { ContactSelectionType, SelectedContact } from './SelectedContact';

type Selection = NonNullable<SelectedContact['selection']>;

/** Returns a contact's e-mail addresses or phone numbers for the user to choose from, in the stored order. */
export const getSelectionOptions = (
  { emails, phoneNumbers }: Contact,
  type: ContactSelectionType | undefined,
): readonly Selection[] => {
  if (type === 'Email') return emails.map((email) => ({ __tpe: 'ContactEmailSelected', email }));
  return type === 'Number' ? phoneNumbers.map((number) => ({ __tpe: 'ContactNumberSelected', number })) : [];
};

const textOf = (selection: Selection) =>
  selection.__tpe === 'ContactEmailSelected'
    ? { text: selection.email.email, subtitle: Labels.emailTypeName(selection.email.tpe) }
    : { text: selection.number.phone, subtitle: Labels.phoneTypeName(selection.number.tpe) };

export interface ContactModal {
  readonly contact: Contact;
  readonly type: ContactSelectionType;
}
export type ContactModalEvent = Selection | { readonly __tpe: 'ModalHide' };

/** A dialog for choosing one of a contact's phone numbers or e-mail addresses. */
export const ContactModal = PropsAndSignal<ContactModal, ContactModalEvent>()({
  displayName: 'ContactModal',
  render: ({ props: { contact, type }, send }) => (
    <Dialog aria-label={ContactSyntax.displayName(contact)} onRequestClose={() => send({ __tpe: 'ModalHide' })}>
      <View style={styles.name}>
        <ContactText contact={contact} />
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled" // On Android 10 and older, React Native assumes an open keyboard.
      >
        {getSelectionOptions(contact, type).map((selection, index) => {
          const texts = textOf(selection);
          return (
            <FixedHeightContainer
              // biome-ignore lint/suspicious/noArrayIndexKey: a contact can have the same number or address twice
              key={`${index} ${texts.text}`}
              {...texts}
              wrapsText
              signal={() => send(selection)}
            />
          );
        })}
      </ScrollView>
    </Dialog>
  ),
});

const styles = StyleSheet.create({ name: { padding: Dimensions.standard } });
