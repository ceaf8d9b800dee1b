import NetInfo from '@react-native-community/netinfo';
import { Effect } from '../effect';

// Else it keeps asking an address on the web whether it can be reached.
NetInfo.configure({ reachabilityShouldRun: () => false });

let offline = false;
/** Whether the phone has no network. Known while somebody listens. */
export const isOffline = () => offline;

/** Tells when the phone has gone to another network, or lost or found one. The inner effect removes the listener. */
export const listen = (changed: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    let before: string | undefined;
    const stop = NetInfo.addEventListener(({ type, isConnected }) => {
      offline = isConnected === false;
      const now = `${type} ${isConnected}`;
      if (before !== undefined && before !== now) changed();
      before = now;
    });
    return Effect.sync(stop);
  });
