import { StyleSheet, Text } from 'react-native';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import { Icon } from '../../ui/components/Icon';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { ContactText } from './ContactText';

export interface ContactListItem {
  readonly contact: Contact;
  /** The phone number that matches the search. Shown beside the name, so that the user can tell contacts apart. */
  readonly foundNumber?: string | undefined;
  /** Whether pressing the row calls the contact. */
  readonly callsOnPress?: boolean;
}

/** A contact in a list. Sends the contact to the parent when the user presses the row. */
export const ContactListItem = PropsAndSignal<ContactListItem, Contact>()({
  displayName: 'ContactListItem',
  render: ({ props: { contact, foundNumber, callsOnPress }, send }) => {
    const name = ContactSyntax.displayName(contact);
    const number = foundNumber === name ? undefined : foundNumber;
    const isUser = ContactSyntax.hasPlatformUser(contact);
    const texts = Labels.contactList;
    const label = [callsOnPress ? texts.call(name) : name, isUser && texts.isUser, number].filter(Boolean).join(', ');
    return (
      <TouchableOpacity
        {...((callsOnPress || isUser) && { 'aria-label': label })}
        ignoreWhileBusy // a double press must not call twice
        onPress={() => send(contact)}
        style={Container.user}
      >
        <ContactText contact={contact} />
        {isUser && <Icon glyph={Icons.account} style={styles.icon} />}
        {number !== undefined && <Text style={styles.number}>{number}</Text>}
        {callsOnPress && <Icon glyph={Icons.call} style={styles.call} />}
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  // Keeps the icon next to the name, and moves the rest to the right edge.
  icon: { marginLeft: Dimensions.space8, marginRight: 'auto', color: Colors.green, fontSize: FontSize.size20 },
  number: {
    marginLeft: 'auto',
    paddingLeft: Dimensions.space8,
    color: Colors.grayDark,
    fontSize: FontSize.size13,
  },
  call: { marginLeft: Dimensions.space16, color: Colors.green, fontSize: FontSize.size20 },
});
