import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactAddress } from '../../messages/contact/ContactAddress';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId } from '../../messages/shared/Ids';
import { addressParts } from '../../services/addressbook/EditState';
import type { Navigator } from '../../services/navigation/Navigator';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { Footer } from '../../ui/components/Footer';
import { ListHeader } from '../../ui/components/ListHeader';
import { useContacts } from '../../ui/components/useContacts';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { Icons } from '../../ui/style/Icons';
import { contactIcon } from './contactIcon';

export interface ContactDetail {
  readonly contact: Contact;
  readonly addressBookId: AddressBookId;
}
export type ContactDetailEvent =
  | { readonly __tpe: 'PhonePressed'; readonly number: string }
  | { readonly __tpe: 'EmailPressed'; readonly address: string }
  | { readonly __tpe: 'EditPressed' };

const doNothing = () => Effect.void;

interface RowProps {
  /** The React key of the row. Defaults to its position and text. */
  readonly id?: string;
  readonly text: string;
  readonly subtitle?: string;
  readonly icon?: Icons;
  readonly press?: (() => Action) | false;
}
const Row = ({ text, subtitle, icon, press = false }: RowProps) => (
  <FixedHeightContainer
    {...{ text, subtitle }}
    {...(press && { rightIcon: icon, rightIconColour: Colors.green })}
    pressable={press !== false}
    wrapsText
    ignoreWhileBusy
    signal={press || doNothing}
  />
);

interface SectionProps {
  readonly title: string;
  /** Shown if there are no rows. */
  readonly emptyText: string;
  readonly rows: readonly RowProps[];
}
const Section = ({ title, emptyText, rows }: SectionProps) => (
  <View>
    <ListHeader title={title} />
    {rows.length > 0 ? (
      // A contact can have the same number or address twice, so the text alone is not unique.
      rows.map((row, index) => <Row key={row.id ?? `${index} ${row.text}`} {...row} />)
    ) : (
      <Row text={emptyText} />
    )}
  </View>
);

const addressRows = (address: ContactAddress): readonly RowProps[] =>
  addressParts.flatMap((id) => {
    const text = address[id];
    return text ? [{ id, text }] : [];
  });

/** Lists the members of a group. For other contacts, lists the groups that they belong to. */
const RelatedContacts = ({ contact, addressBookId, navigator }: ContactDetail & { readonly navigator: Navigator }) => {
  const found = useContacts(addressBookId, [...contact.relation]);
  const { members, noMembers, groups, noGroups, noneToSee } = Labels.contact;
  const [title, none] = ContactSyntax.isGroup(contact) ? [members, noMembers] : [groups, noGroups];
  const related = [...contact.relation].flatMap((id) => found?.get(id) ?? []).sort(ContactSyntax.orderIgnoringAccents);
  if (contact.relation.size > 0 && !found) return <ListHeader title={title} />;
  return (
    <Section
      title={title}
      emptyText={contact.relation.size > 0 ? noneToSee : none}
      rows={related.map((one) => ({
        id: one.id,
        text: ContactSyntax.displayName(one),
        press: () => navigator.push({ __tpe: 'ContactSingle', contactId: one.id }),
      }))}
    />
  );
};

/** The details tab of a contact: phone numbers, addresses and related contacts, with a button to edit the contact. */
export const ContactDetail = PropsAndSignal<ContactDetail, ContactDetailEvent>()({
  displayName: 'ContactDetail',
  render: ({ props: { contact, addressBookId }, navigator, send }) => {
    const { telephone, noTelephoneNumbers, email, noEmails, address, noAddress, deactivated } = Labels.contact;
    return (
      <View style={Container.screen}>
        <ScrollView style={Container.fill}>
          {contact.deactivated && (
            <Text role="status" style={styles.deactivated}>
              {[deactivated, 'reason' in contact.deactivated && contact.deactivated.reason].filter(Boolean).join(' ')}
            </Text>
          )}
          <FixedHeightContainer
            text={ContactSyntax.label(contact) ?? ''}
            rightIcon={contactIcon(contact.tpe)}
            pressable={false}
            extraStyle={styles.label}
            signal={doNothing}
          />
          <Section
            title={telephone}
            emptyText={noTelephoneNumbers}
            rows={contact.phoneNumbers.map(({ phone, tpe }) => ({
              text: phone,
              subtitle: Labels.phoneTypeName(tpe),
              icon: Icons.call,
              press: () => send({ __tpe: 'PhonePressed', number: phone }),
            }))}
          />
          <Section
            title={email}
            emptyText={noEmails}
            rows={contact.emails.map(({ email: text, tpe }) => ({
              text,
              subtitle: Labels.emailTypeName(tpe),
              icon: Icons.email,
              press: () => send({ __tpe: 'EmailPressed', address: text }),
            }))}
          />
          <Section title={address} emptyText={noAddress} rows={contact.address ? addressRows(contact.address) : []} />
          <RelatedContacts {...{ contact, addressBookId, navigator }} />
        </ScrollView>
        <Footer>
          <Button title={Labels.contact.edit} onPress={() => send({ __tpe: 'EditPressed' })} />
        </Footer>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  deactivated: { padding: Dimensions.standard, color: Colors.grayBlack, backgroundColor: Colors.yellowUltraLight },
  label: { borderTopWidth: Dimensions.space1, borderTopColor: Colors.grayUltraLight },
});
