import NetInfo, { NetInfoStateType } from '@react-native-community/netinfo';
import { Effect } from '../effect';

// On iOS, the library would otherwise keep sending requests to a public address to test the connection.
NetInfo.configure({ reachabilityShouldRun: () => false });

let offline = false;
/** Whether the phone has no network. Only up to date while there is a listener. */
export const isOffline = () => offline;

/** Calls `onChange` when the phone loses, finds or switches networks. Returns an effect that removes the listener. */
export const listen = (onChange: () => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    let before: string | undefined;
    const stop = NetInfo.addEventListener(({ type, isConnected }) => {
      offline = type === NetInfoStateType.none; // `isConnected` is also false for networks of an unknown type
      const now = `${type} ${isConnected}`;
      if (before !== undefined && before !== now) onChange();
      before = now;
    });
    return Effect.sync(stop);
  });
