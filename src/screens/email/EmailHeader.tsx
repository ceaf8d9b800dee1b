import { Fragment, type ReactNode, useContext } from 'react';
import { Text as HostText, StyleSheet, View } from 'react-native';
import { timestampMillis } from '../../core/Id';
import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import { emailAddress } from '../../messages/communication/CommunicationEndPointSyntax';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { Route } from '../../services/navigation/Route';
import { RuntimeContext } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { Text } from '../../ui/native/Text';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { type Known, partyName } from './partyName';

const Row = ({ label, children }: { readonly label: string; readonly children: ReactNode }) => (
  <View style={styles.row}>
    <HostText style={styles.text}>{label}</HostText>
    <HostText style={[styles.text, styles.value]}>{children}</HostText>
  </View>
);

/** The screen of somebody who takes part in an e-mail. */
const detailOf = (party: CommunicationEndPoint, { users, currentUserId, contacts }: Known): Route | undefined => {
  if (party.__tpe === 'ContactEndPoint' && contacts?.has(party.contactId)) {
    return { __tpe: 'ContactSingle', contactId: party.contactId };
  }
  if (party.__tpe === 'UserEndPoint' && party.userId !== currentUserId && users.has(party.userId)) {
    return { __tpe: 'UserSingle', userId: party.userId };
  }
  return undefined;
};

interface PartyProps {
  readonly party: CommunicationEndPoint;
  readonly known: Known;
}
const Party = ({ party, known }: PartyProps) => {
  const { navigator } = useContext(RuntimeContext);
  const name = partyName(party, known);
  const detail = detailOf(party, known);
  return detail ? (
    <Text style={styles.link} onPress={() => navigator.push(detail)}>
      {name}
    </Text>
  ) : (
    name
  );
};

/** When an e-mail was written, by whom, and to whom. */
export const EmailHeader = ({ email, known }: { readonly email: EmailMessage; readonly known: Known }) => {
  const { from, destination, mailId } = email;
  const { email: labels, dateTimeFormat } = Labels;
  const account = from.__tpe === 'UserEndPoint' && partyName(from, known) !== emailAddress(from);
  const kinds = { To: labels.to, ReplyTo: labels.replyTo, Cc: labels.cc, Bcc: labels.bcc } as const;
  return (
    <>
      <Row label={labels.date}>{dateTimeFormat.formatDate(timestampMillis(mailId), true)}</Row>
      <Row label={labels.from}>
        <Party party={from} known={known} />
        {account && ` (${emailAddress(from)})`}
      </Row>
      {(['To', 'ReplyTo', 'Cc', 'Bcc'] as const).map((kind) => {
        const parties = destination.get(kind) ?? [];
        return (
          parties.length > 0 && (
            <Row key={kind} label={kinds[kind]}>
              {parties.map((party, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they never move
                <Fragment key={index}>
                  {index > 0 && ', '}
                  <Party party={party} known={known} />
                </Fragment>
              ))}
            </Row>
          )
        );
      })}
    </>
  );
};

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: Dimensions.space8,
    padding: Dimensions.space16,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  text: { color: Colors.black, fontSize: FontSize.size16 },
  value: { flex: 1, textAlign: 'right' },
  link: { color: Colors.green },
});
