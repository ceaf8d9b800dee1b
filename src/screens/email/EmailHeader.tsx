import { useContext, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { timestampMillis } from '../../core/Id';
import { Effect } from '../../effect';
import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import * as CommunicationEndPointSyntax from '../../messages/communication/CommunicationEndPointSyntax';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { Route } from '../../services/navigation/Route';
import { DetailRow, DetailRowStyle } from '../../ui/components/DetailRow';
import { RuntimeContext } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { type KnownPeople, partyName } from './partyName';

/** Returns the screen of a sender or recipient, or undefined if there is none, as for the signed-in user. */
const routeOfParty = (
  party: CommunicationEndPoint,
  { users, currentUserId, contacts }: KnownPeople,
): Route | undefined => {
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
  readonly known: KnownPeople;
  /** Text after the name, such as a comma. */
  readonly suffix: string;
}
const Party = ({ party, known, suffix }: PartyProps) => {
  const { navigator } = useContext(RuntimeContext);
  const name = partyName(party, known);
  const detail = routeOfParty(party, known);
  const text = (
    <Text style={DetailRowStyle.text}>
      <Text style={detail && styles.link}>{name}</Text>
      {suffix}
    </Text>
  );
  return detail ? (
    <TouchableOpacity role="link" aria-label={name} onPress={() => navigator.push(detail)} style={styles.party}>
      {text}
    </TouchableOpacity>
  ) : (
    <View style={styles.party}>{text}</View>
  );
};

interface PartiesProps extends Pick<PartyProps, 'known'> {
  readonly label: string;
  readonly parties: readonly CommunicationEndPoint[];
  /** Text after the name of the last person, such as an address. */
  readonly suffix?: string;
}
/** How many recipients are shown at first. A longer list could push the text of the e-mail off the screen. */
const maxFoldedNames = 6;

const Parties = ({ label, parties, known, suffix = '' }: PartiesProps) => {
  const [isFolded, setFolded] = useState(parties.length > maxFoldedNames + 1); // hiding a single name saves no space
  const names = parties.slice(0, maxFoldedNames).map((party) => partyName(party, known));

  return (
    <View style={[DetailRowStyle.row, styles.row]}>
      <Text style={DetailRowStyle.label}>{label}</Text>
      {/* Focusable, because the focus moves here when the pressed button disappears. */}
      <View tabIndex={-1} style={[styles.parties, Container.noFocusOutline]}>
        {isFolded ? (
          <TouchableOpacity
            aria-expanded={false}
            onPress={() => Effect.sync(() => setFolded(false))}
            style={[styles.party, styles.folded]}
          >
            <Text style={DetailRowStyle.text}>
              {`${names.join(', ')} `}
              <Text style={styles.link}>{Labels.email.andOthers(parties.length - maxFoldedNames)}</Text>
            </Text>
          </TouchableOpacity>
        ) : (
          parties.map((party, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the parties never change their order
            <Party key={index} party={party} known={known} suffix={index < parties.length - 1 ? ',' : suffix} />
          ))
        )}
      </View>
    </View>
  );
};

/** The date, sender and recipients of an e-mail. */
export const EmailHeader = ({ email, known }: { readonly email: EmailMessage; readonly known: KnownPeople }) => {
  const { from, destination, mailId } = email;
  const { email: labels, dateTimeFormat } = Labels;
  const showsAddress =
    from.__tpe === 'UserEndPoint' && partyName(from, known) !== CommunicationEndPointSyntax.emailAddress(from);
  const kinds = { To: labels.to, ReplyTo: labels.replyTo, Cc: labels.cc, Bcc: labels.bcc } as const;
  return (
    <>
      <DetailRow label={labels.date}>{dateTimeFormat.formatDate(timestampMillis(mailId), true)}</DetailRow>
      <Parties
        label={labels.from}
        parties={[from]}
        known={known}
        suffix={showsAddress ? ` (${CommunicationEndPointSyntax.emailAddress(from)})` : ''}
      />
      {(['To', 'ReplyTo', 'Cc', 'Bcc'] as const).map((kind) => {
        const parties = destination.get(kind) ?? [];
        return parties.length > 0 && <Parties key={kind} label={kinds[kind]} parties={parties} known={known} />;
      })}
    </>
  );
};

const styles = StyleSheet.create({
  row: { alignItems: 'baseline', paddingVertical: Dimensions.space4 },
  parties: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    columnGap: Dimensions.space4,
  },
  party: {
    maxWidth: '100%',
    minWidth: Dimensions.minTouchSize,
    minHeight: Dimensions.minTouchSize,
    justifyContent: 'center',
  },
  folded: { paddingVertical: Dimensions.space8 },
  link: { color: Colors.green },
});
