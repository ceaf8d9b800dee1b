import { useContext, useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../effect';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import * as FullCallInfoSyntax from '../../messages/call/FullCallInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import type { ActiveCall, CallingState } from '../../session/call/CallingState';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import type { CallControl } from '../../ui/components/call/ActiveCallItem';
import { getCallPartyName } from '../../ui/components/call/getCallPartyName';
import { HangUpButton } from '../../ui/components/call/HangUpButton';
import { RoundButton } from '../../ui/components/call/RoundButton';
import { RunningTime } from '../../ui/components/call/RunningTime';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { SkillName } from '../../ui/components/SkillName';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { cancelOpening, type ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { useScreenTitle } from '../../ui/framework/useScreenTitle';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { controlCall } from './controlCall';

interface CallScreen extends Pick<CallingState, 'speakerOn' | 'microphoneOn'> {
  readonly call: ActiveCall;
}

/** The label and colours for a call that is ringing, connected or on hold. A connected call has no label. */
const getPhaseDisplay = ({ connected, held }: FullCallInfo) => {
  if (held !== undefined) {
    const color = connected === undefined ? Colors.black : Colors.white;
    return { name: Labels.call.onHold, color, backgroundColor: Colors.grayLight };
  }
  return connected === undefined
    ? { name: Labels.call.ringing, color: Colors.black, backgroundColor: Colors.white }
    : { name: undefined, color: Colors.white, backgroundColor: Colors.green };
};

/** The name of the other party. Screen readers also say the call's phase, which is displayed further down. */
const PartyName = ({
  name,
  phase,
  color,
}: {
  readonly name: string;
  readonly phase: string | undefined;
  readonly color: string;
}) => {
  const spokenText = phase === undefined ? name : `${name}, ${phase}`;
  return (
    <Text role="heading" id={useScreenTitle(spokenText)} aria-label={spokenText} style={[styles.party, { color }]}>
      {name}
    </Text>
  );
};

/** A call: the other party, the duration and the buttons that control it. */
const CallScreen = PropsAndSignal<CallScreen, CallControl>()({
  displayName: 'CallScreen',
  render: ({ props: { call, speakerOn, microphoneOn }, send }) => {
    const { info, leg } = call;
    const isHeld = info.held !== undefined;
    const isDialling = info.outgoing && info.connected === undefined;
    const { name: phaseName, ...colours } = getPhaseDisplay(info);
    const { color } = colours;
    const text = { color };
    const captioned = { captionColor: color };
    return (
      <ScrollView
        style={[Container.fill, { backgroundColor: colours.backgroundColor }]}
        contentContainerStyle={styles.content}
      >
        <PartyName name={getCallPartyName(info)} phase={phaseName} color={color} />
        {info.transferredFrom !== undefined && <Text style={[styles.party, text]}>{`(${info.transferredFrom})`}</Text>}
        {info.skills.size > 0 && (
          <View style={styles.skills}>
            {[...info.skills].map((skill) => (
              <SkillName key={skill.id} skill={skill} style={styles.skill} textStyle={styles.skillName} />
            ))}
          </View>
        )}
        <RunningTime since={CallingStateSyntax.phaseStartOf(call)} style={[styles.time, text]} />
        <View style={styles.phase}>
          {isDialling ? (
            <QvLoader {...QvLoader.blue} aria-label={Labels.call.ringing} />
          ) : (
            // Screen readers skip the phase here, since the heading already contains it.
            <Text aria-hidden style={text}>
              {phaseName}
            </Text>
          )}
        </View>

        <View style={styles.gapAboveControls} />
        <View style={styles.controls}>
          {(FullCallInfoSyntax.isInProgress(info) || isHeld) && (
            <RoundButton
              aria-label={Labels.call.transfer}
              glyph={Icons.transfer}
              onPress={() => send(['Transfer', leg])}
            />
          )}
          <RoundButton
            aria-label={Labels.iconButtons.speaker}
            role="switch"
            aria-checked={speakerOn}
            glyph={Icons.speaker}
            {...(speakerOn && { backgroundColor: Colors.blue })}
            onPress={() => send([speakerOn ? 'SpeakerOff' : 'SpeakerOn', leg])}
          />
          <RoundButton
            aria-label={Labels.iconButtons.microphone}
            role="switch"
            aria-checked={microphoneOn}
            glyph={Icons.microphone}
            {...(!microphoneOn && { backgroundColor: Colors.red })}
            onPress={() => send([microphoneOn ? 'MicrophoneOff' : 'MicrophoneOn', leg])}
          />
        </View>
        <View style={styles.gapBelowControls} />
        <View style={styles.main}>
          {!isDialling &&
            (isHeld ? (
              <RoundButton
                {...captioned}
                aria-label={Labels.call.resume}
                caption={Labels.call.resume}
                glyph={Icons.resume}
                backgroundColor={Colors.blue}
                onPress={() => send(['Resume', leg])}
              />
            ) : (
              <RoundButton
                {...captioned}
                aria-label={Labels.call.hold}
                caption={Labels.call.hold}
                glyph={Icons.hold}
                onPress={() => send(['Hold', leg])}
              />
            ))}
          {!isDialling && <View style={styles.gapBetweenMainButtons} />}
          <HangUpButton
            {...captioned}
            aria-label={Labels.call.decline}
            caption={Labels.call.decline}
            backgroundColor={Colors.red}
            onPress={() => send(['HangUp', leg])}
          />
        </View>
      </ScrollView>
    );
  },
});

const callScreenProps = (calling: CallingState, leg: CallLegId): CallScreen | undefined => {
  const call = CallingStateSyntax.findCall(calling, leg);
  const { speakerOn, microphoneOn } = calling;
  return call && { call, speakerOn, microphoneOn };
};

/** The screen of a call. When the call has ended, its last state stays visible until the screen has closed. */
const CallPage = ({ route }: { readonly route: Route<'Call'> }) => {
  const session = useContext(CurrentSession);
  const latest = useSessionState(({ calling }) => callScreenProps(calling, route.leg));
  const shown = useRef(latest);
  if (latest) shown.current = latest;
  return shown.current ? <CallScreen {...shown.current} signal={(control) => controlCall(session, control)} /> : null;
};

export const callScreen: ScreenDefinition<'Call'> = {
  prepare: ({ leg }, { state }) =>
    Effect.suspend(() => (CallingStateSyntax.findCall(state.now().calling, leg) ? Effect.void : cancelOpening)),
  screen: CallPage,
  header: () => <TitleNavBar />,
  noticeTop: 0,
};

const styles = StyleSheet.create({
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: Dimensions.space16 },
  party: { fontSize: FontSize.size16, fontWeight: 'bold', textAlign: 'center' },
  skills: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    rowGap: Dimensions.space8,
    marginVertical: Dimensions.space8,
  },
  skill: {
    padding: Dimensions.space4,
    marginHorizontal: Dimensions.space4,
    borderWidth: Dimensions.space1,
    borderColor: Colors.black,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.blue,
  },
  skillName: { color: Colors.white },
  time: { marginTop: Dimensions.space4, fontSize: FontSize.size15 },
  // The label disappears when the call is answered. The minimum height keeps the buttons below it in place.
  phase: { minHeight: 24 },
  // The gaps above and below the upper buttons shrink in landscape, so that all buttons stay visible.
  gapAboveControls: { flexGrow: 5, minHeight: Dimensions.space8, maxHeight: 120 },
  controls: { flexDirection: 'row', gap: Dimensions.space16 },
  gapBelowControls: { flexGrow: 2, minHeight: Dimensions.space8, maxHeight: Dimensions.space48 },
  main: { flexDirection: 'row' },
  // The gap between the buttons shrinks to make room for long captions.
  gapBetweenMainButtons: { width: 96, flexShrink: 1 },
});
