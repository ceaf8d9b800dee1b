import type { ViewStyle } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Equal } from '../../effect';
import type { ActiveCall } from '../../session/CallingState';
import { shownCalls } from '../../session/CallingStateSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { ActiveCallItem } from '../../ui/components/ActiveCallItem';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Colors } from '../../ui/style/Colors';
import { hangUp } from './hangUp';

/** The calls that the shown screen does not show itself. Whoever hands a call over chooses among them there. */
const callsInStrip = ({ calling, navigationState }: MainScreenState): readonly ActiveCall[] => {
  const shown = navigationState.at(-1);
  if (shown?.__tpe === 'CallTransfer') return [];
  const isShown = ({ leg }: ActiveCall) => shown?.__tpe === 'Call' && Equal.equals(shown.leg, leg);
  return shownCalls(calling).filter((call) => !isShown(call));
};

interface Props {
  readonly session: Session;
  /** Of the top edge of the screen, while no call colours it. */
  readonly style: ViewStyle;
}

/** Every call that goes on, above whatever screen is open. */
export const CallStrip = ({ session, style }: Props) => {
  const calls = useSessionState(callsInStrip);
  const [first] = calls;
  const edge = first && { backgroundColor: first.info.held === undefined ? Colors.green : Colors.grayLight };
  return (
    <SafeAreaView edges={['top']} style={[style, edge]}>
      {calls.map((call) => (
        <ActiveCallItem
          key={`${call.leg.sessionId} ${call.leg.tag}`}
          {...call}
          signal={(leg) => hangUp(session, leg)}
        />
      ))}
    </SafeAreaView>
  );
};
