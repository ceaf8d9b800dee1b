import { Fragment, useContext } from 'react';
import { StyleSheet } from 'react-native';
import { timestampMillis } from '../../core/Id';
import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import { emailAddress } from '../../messages/communication/CommunicationEndPointSyntax';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { Route } from '../../services/navigation/Route';
import { DetailRow } from '../../ui/components/DetailRow';
import { RuntimeContext } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { Text } from '../../ui/native/Text';
import { Colors } from '../../ui/style/Colors';
import { type Known, partyName } from './partyName';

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
      <DetailRow label={labels.date}>{dateTimeFormat.formatDate(timestampMillis(mailId), true)}</DetailRow>
      <DetailRow label={labels.from}>
        <Party party={from} known={known} />
        {account && ` (${emailAddress(from)})`}
      </DetailRow>
      {(['To', 'ReplyTo', 'Cc', 'Bcc'] as const).map((kind) => {
        const parties = destination.get(kind) ?? [];
        return (
          parties.length > 0 && (
            <DetailRow key={kind} label={kinds[kind]}>
              {parties.map((party, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they never move
                <Fragment key={index}>
                  {index > 0 && ', '}
                  <Party party={party} known={known} />
                </Fragment>
              ))}
            </DetailRow>
          )
        );
      })}
    </>
  );
};

const styles = StyleSheet.create({ link: { color: Colors.green } });
