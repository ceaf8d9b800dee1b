import { StyleSheet, View } from 'react-native';
import type { DestinationType } from '../../messages/email/DestinationType';
import type { AddressBookId } from '../../messages/shared/Ids';
import type { Composer, Recipient } from '../../session/email/Composer';
import { ContactEmailBoxSelect, makeBoxEventHandler } from '../../ui/components/select/BoxSelect';
import { TouchableText } from '../../ui/components/TouchableText';
import { useContacts } from '../../ui/components/useContacts';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

export type RecipientKind = Exclude<DestinationType, 'ReplyTo'>;

interface Props extends Pick<Composer, 'recipients'> {
  readonly addressBookId: AddressBookId;
  /** The field that lists all its recipients. The other fields show only the first one and the number of others. */
  readonly expanded: RecipientKind | undefined;
  /** Whether "To" takes the focus when the composer opens. */
  readonly autoFocus: boolean;
  readonly expand: (kind: RecipientKind) => Action;
  readonly add: (kind: RecipientKind) => Action;
  readonly remove: (kind: RecipientKind, recipient: Recipient) => Action;
}

/** The fields for an e-mail's recipients. Without recipients, "Cc" and "Bcc" are only buttons to add one. */
export const EmailRecipients = ({ addressBookId, recipients, expanded, autoFocus, expand, add, remove }: Props) => {
  const all = [...recipients.values()].flat().map(([contactId]) => contactId);
  const contacts = useContacts(addressBookId, all);
  const labels = { To: Labels.email.to, Cc: Labels.email.cc, Bcc: Labels.email.bcc };
  return (['To', 'Cc', 'Bcc'] as const).map((kind) => {
    const chosenRecipients = recipients.get(kind) ?? [];
    const line =
      chosenRecipients.length === 0 && kind !== 'To' ? (
        <TouchableText
          text={`+${labels[kind]}`}
          textStyle={styles.text}
          touchStyle={styles.add}
          signal={() => add(kind)}
        />
      ) : (
        <ContactEmailBoxSelect
          label={labels[kind]}
          items={chosenRecipients.map(([contactId, email]) => ({
            contactId,
            email,
            contact: contacts?.get(contactId),
          }))}
          canAdd
          expanded={expanded === kind}
          autoFocus={autoFocus && kind === 'To'}
          signal={makeBoxEventHandler({
            expand: () => expand(kind),
            search: () => add(kind),
            remove: ({ contactId, email }) => remove(kind, [contactId, email]),
          })}
        />
      );
    // Focusable, because adding the first recipient removes the focused button. The focus then moves here.
    return (
      <View key={kind} tabIndex={-1} style={Container.noFocusOutline}>
        {line}
      </View>
    );
  });
};

const styles = StyleSheet.create({
  text: { color: Colors.black, fontSize: FontSize.size14 },
  add: { alignItems: 'flex-start', marginTop: Dimensions.space4, paddingHorizontal: 0 },
});
