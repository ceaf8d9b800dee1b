import { useContext } from 'react';
import type { ViewStyle } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { ActiveCall } from '../../session/call/CallingState';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import { ActiveCallItem } from '../../ui/components/call/ActiveCallItem';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Colors } from '../../ui/style/Colors';
import { controlCall } from './controlCall';

/**
 * Returns the user's calls, except the call that the topmost screen shows. Returns no calls for the transfer screen,
 * because that screen itself lists the calls to which the current one can be transferred.
 */
const getStripCalls = ({ calling, navigationState }: MainScreenState) => {
  const shown = navigationState.at(-1);
  const isOnTopmostScreen = ({ leg }: ActiveCall) =>
    shown?.__tpe === 'CallTransfer' || (shown?.__tpe === 'Call' && isDeepEqual(shown.leg, leg));
  const all = CallingStateSyntax.shownCalls(calling);
  const calls = all.filter((call) => !isOnTopmostScreen(call));
  return { calls, latest: calls.find((call) => call === all[0]) };
};

interface Props {
  /** The style of the strip. If the strip shows the latest call, the colour of that call replaces the background. */
  readonly style: ViewStyle;
}

/** The strip above every screen, with the user's calls that the screen itself does not show. */
export const CallStrip = ({ style }: Props) => {
  const session = useContext(CurrentSession);
  const { calls, latest } = useSessionState(getStripCalls);
  const edge = latest && { backgroundColor: latest.info.held === undefined ? Colors.green : Colors.grayLight };
  return (
    <SafeAreaView edges={['top']} style={[style, edge]}>
      {calls.map((call, row) => (
        <ActiveCallItem
          key={`${call.leg.sessionId} ${call.leg.tag}`}
          {...call}
          row={row}
          signal={(control) => controlCall(session, control)}
        />
      ))}
    </SafeAreaView>
  );
};
