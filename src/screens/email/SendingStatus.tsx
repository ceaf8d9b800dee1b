import { StyleSheet, Text, View } from 'react-native';
import type { Composer } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { findMissingPart } from './sendEmail';

const getStatusText = (composer: Composer, hasSenderAccount: boolean) => {
  const { missing, noAccounts, delivery: texts } = Labels.email;
  const { sender, delivery } = composer;
  if (delivery?.__tpe === 'Sending') return texts.sending;
  if (delivery?.__tpe === 'Looking') return texts.looking;
  const missingPart = findMissingPart(composer);
  if (missingPart) return sender || hasSenderAccount ? missing[missingPart] : noAccounts;
  if (delivery?.__tpe === 'Doubtful') return delivery.notFound ? texts.notFound : texts.unknown;
  return undefined;
};

/** Shows what is missing before the e-mail can be sent, or the progress of sending it. */
export const SendingStatus = ({ composer }: { readonly composer: Composer }) => {
  const hasSenderAccount = useSessionState(
    (state, userId) => MainScreenStateSyntax.validAccountsForUser(state, userId).length > 0,
  );
  const text = getStatusText(composer, hasSenderAccount);
  return (
    text && (
      <View role="status" style={styles.status}>
        <Text style={styles.text}>{text}</Text>
        {EmailStateSyntax.isSendingOrSent(composer) && <QvLoader {...QvLoader.small} />}
      </View>
    )
  );
};

const styles = StyleSheet.create({
  status: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Dimensions.space8,
    padding: Dimensions.space8,
  },
  text: { flexShrink: 1, color: Colors.grayDark, fontSize: FontSize.size13, textAlign: 'center' },
});
