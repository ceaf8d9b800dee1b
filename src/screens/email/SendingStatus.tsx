import { StyleSheet, Text, View } from 'react-native';
import type { Composer } from '../../session/email/Composer';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { findMissingPart } from './sendEmail';

/** Shows what is missing before the e-mail can be sent, or the progress of sending it. */
export const SendingStatus = ({ composer }: { readonly composer: Composer }) => {
  const { missing, delivery: texts } = Labels.email;
  const { delivery } = composer;
  const missingPart = findMissingPart(composer);
  const hasSenderAccount = useSessionState(
    (state, userId) => MainScreenStateSyntax.validAccountsForUser(state, userId).length > 0,
  );
  const busy = delivery?.__tpe === 'Sending' || delivery?.__tpe === 'Looking';
  const text = busy
    ? { Sending: texts.sending, Looking: texts.looking }[delivery.__tpe]
    : missingPart
      ? composer.sender || hasSenderAccount
        ? missing[missingPart]
        : Labels.email.noAccounts
      : delivery?.__tpe === 'Doubtful' && (delivery.notFound ? texts.notFound : texts.unknown);
  return (
    text && (
      <View role="status" style={styles.status}>
        <Text style={styles.text}>{text}</Text>
        {busy && <QvLoader {...QvLoader.small} />}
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
