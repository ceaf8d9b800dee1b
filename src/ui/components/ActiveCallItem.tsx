import { StyleSheet, Text, View } from 'react-native';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { Contact } from '../../messages/contact/Contact';
import { holdCall, resumeCall } from '../../platform/ActivityManagerModule';
import { PropsAndSignal } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { callParty } from './callParty';
import { RoundButton } from './RoundButton';

export interface ActiveCallItem {
  readonly call: FullCallInfo;
  readonly leg: CallLegId;
  /** Of the other party, if it is known. */
  readonly contact?: Contact | undefined;
}

/** A call that goes on. A press opens it. Sends the leg that is to be hung up. */
export const ActiveCallItem = PropsAndSignal<ActiveCallItem, CallLegId>()({
  displayName: 'ActiveCallItem',
  render: ({ props: { call, leg, contact }, send, navigator }) => {
    const name = callParty(call, contact);
    const held = call.held !== undefined;
    const { hold, resume, onHold } = Labels.call;
    const { sessionId, tag } = leg;
    return (
      <View style={[styles.row, held && styles.held]}>
        <TouchableOpacity
          aria-label={held ? `${name}, ${onHold}` : name}
          onPress={() => navigator.push({ __tpe: 'Call', leg })}
          style={styles.party}
        >
          <Text numberOfLines={2} style={[styles.name, held && styles.heldName]}>
            {name}
          </Text>
        </TouchableOpacity>
        <RoundButton
          aria-label={`${held ? resume : hold}: ${name}`}
          glyph={held ? Icons.resume : Icons.hold}
          {...(held && { backgroundColor: Colors.blue })}
          onPress={() => (held ? resumeCall : holdCall)(sessionId, tag)}
        />
        <RoundButton
          aria-label={`${Labels.iconButtons.hangUp}: ${name}`}
          glyph={Icons.hangUp}
          color={Colors.red}
          onPress={() => send(leg)}
        />
      </View>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space16,
    paddingRight: Dimensions.space8,
    backgroundColor: Colors.green,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.black,
  },
  held: { backgroundColor: Colors.grayLight },
  party: { flex: 1, minHeight: 60, justifyContent: 'center', paddingLeft: Dimensions.standard },
  name: { color: Colors.white, fontWeight: 'bold', fontSize: FontSize.size15 },
  heldName: { color: Colors.black },
});
