import { StyleSheet, Text, View } from 'react-native';
import type { CallLegId } from '../../../messages/call/CallLegId';
import type { ActiveCall } from '../../../session/call/CallingState';
import * as CallingStateSyntax from '../../../session/call/CallingStateSyntax';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { getCallPartyName } from './getCallPartyName';
import { HangUpButton } from './HangUpButton';
import { RoundButton } from './RoundButton';
import { RunningTime } from './RunningTime';

export interface ActiveCallItem extends ActiveCall {
  /** The number of rows above this one. */
  readonly row?: number;
}

/** A command for a call, such as hanging up, with the id of the call. */
export type CallControl = readonly [
  'HangUp' | 'Hold' | 'Resume' | 'Transfer' | 'SpeakerOn' | 'SpeakerOff' | 'MicrophoneOn' | 'MicrophoneOff',
  CallLegId,
];

/** The row of an active call, with buttons to hold it and to hang up. A press on the row opens the call. */
export const ActiveCallItem = PropsAndSignal<ActiveCallItem, CallControl>()({
  displayName: 'ActiveCallItem',
  render: ({ props: { row, ...call }, send, navigator }) => {
    const { info, leg } = call;
    const name = getCallPartyName(info);
    const isHeld = info.held !== undefined;
    const { hold, resume, onHold } = Labels.call;
    const color = isHeld ? Colors.black : Colors.white;
    return (
      <View style={[styles.row, isHeld && styles.held]}>
        <TouchableOpacity
          aria-label={isHeld ? `${name}, ${onHold}` : name}
          onPress={() => navigator.push({ __tpe: 'Call', leg })}
          style={styles.party}
        >
          <Text numberOfLines={2} style={[styles.name, { color }]}>
            {name}
          </Text>
          <RunningTime since={CallingStateSyntax.phaseStartOf(call)} style={{ color }} />
        </TouchableOpacity>
        <RoundButton
          aria-label={`${isHeld ? resume : hold}: ${name}`}
          glyph={isHeld ? Icons.resume : Icons.hold}
          {...(isHeld && { backgroundColor: Colors.blue })}
          onPress={() => send([isHeld ? 'Resume' : 'Hold', leg])}
        />
        <HangUpButton
          key={row} // a new button, because it has moved
          aria-label={`${Labels.iconButtons.hangUp}: ${name}`}
          color={Colors.red}
          onPress={() => send(['HangUp', leg])}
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
  name: { fontWeight: 'bold', fontSize: FontSize.size15 },
});
