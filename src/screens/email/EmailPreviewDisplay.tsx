import { StyleSheet, Text, View } from 'react-native';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import { Icon } from '../../ui/components/Icon';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { refusalText } from './refusalText';

export interface EmailPreviewDisplay {
  readonly preview: EmailPreview;
  readonly senderText: string;
  readonly unread: boolean;
}

/** A row in the list of a task's e-mails. Signals the e-mail's id when pressed. */
export const EmailPreviewDisplay = PropsAndSignal<EmailPreviewDisplay, CommunicationMessageId>()({
  displayName: 'EmailPreviewDisplay',
  render: ({ props: { preview, senderText, unread }, send }) => {
    const { mailId, sent, subject, sendState, hasAttachment } = preview;
    const { email, dateTimeFormat } = Labels;
    return (
      <TouchableOpacity onPress={() => send(mailId)} style={styles.row}>
        <View style={styles.icons}>
          {sendState ? (
            <Icon glyph={Icons.direction} aria-label={email.sent} style={[styles.icon, styles.outgoing]} />
          ) : (
            <Icon glyph={Icons.direction} aria-label={email.received} style={[styles.icon, styles.incoming]} />
          )}
          {hasAttachment !== undefined && (
            <Icon glyph={Icons.attachment} aria-label={email.attachment} style={[styles.icon, styles.attachment]} />
          )}
          {unread && <Icon glyph={Icons.unread} aria-label={email.unread} style={[styles.icon, styles.unread]} />}
        </View>
        <View style={styles.texts}>
          <View style={styles.header}>
            <Text numberOfLines={1} style={[styles.text, styles.sender]}>
              {senderText}
            </Text>
            <Text style={styles.text}>{dateTimeFormat.formatDate(sent)}</Text>
          </View>
          {subject !== '' && <Text style={styles.text}>{subject}</Text>}
          {sendState?.__tpe === 'SendFailed' && (
            <Text style={styles.failure}>{`${email.notSent} ${refusalText(sendState.err)}`}</Text>
          )}
          <Text numberOfLines={3} style={styles.preview}>
            {preview.preview}
          </Text>
        </View>
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    padding: Dimensions.space8,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayUltraLight,
  },
  icons: { alignItems: 'center' },
  icon: { margin: Dimensions.space4, fontSize: FontSize.size14 },
  incoming: { color: Colors.green, transform: [{ rotate: '-90deg' }] },
  outgoing: { color: Colors.grayLight, transform: [{ rotate: '90deg' }] },
  attachment: { color: Colors.grayLight },
  unread: { color: Colors.blue },
  texts: { flex: 1, marginLeft: Dimensions.space4 },
  header: { flexDirection: 'row', justifyContent: 'space-between', gap: Dimensions.space8 },
  text: { color: Colors.black },
  sender: { flexShrink: 1, fontWeight: 'bold' },
  preview: { color: Colors.grayBlack },
  failure: { color: Colors.red },
});
