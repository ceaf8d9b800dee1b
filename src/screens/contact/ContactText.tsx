import { StyleSheet, Text } from 'react-native';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import { Pure } from '../../ui/framework/kinds';
import { Colors } from '../../ui/style/Colors';

export interface ContactText {
  readonly contact: Contact;
}

/** The name of a contact on one line. The part by which contacts are sorted is bold. */
export const ContactText = Pure<ContactText>()({
  displayName: 'ContactText',
  render: ({ props }) => {
    const { first, main, suffix } = ContactSyntax.contactName(props.contact);
    return (
      <Text numberOfLines={1} style={styles.line}>
        {first && `${first} `}
        <Text style={styles.main}>{main}</Text>
        {suffix && `, ${suffix}`}
      </Text>
    );
  },
});

const styles = StyleSheet.create({
  line: { flexShrink: 1, color: Colors.grayUltraDark },
  main: { fontWeight: 'bold' },
});
