import { createContext, useContext, useRef, useSyncExternalStore } from 'react';
import { same } from '../../core/same';
import type { UserId } from '../../messages/shared/Ids';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';

/** The signed-in user's session, for all components on the main screen. */
export const CurrentSession = createContext<Session>(null as never);

/** False in a closed drawer and below another screen, where components need not render state changes. */
export const Shown = createContext(true);

/** False behind an open drawer and in an unselected tab, where nothing can be pressed. */
export const InFront = createContext(true);

const silence = () => () => {};

/** Returns a part of the session's state. The component renders again only if that part changes by value. */
export const useSessionState = <A>(part: (state: MainScreenState, userId: UserId) => A): A => {
  const { state, userId } = useContext(CurrentSession);
  const shown = useContext(Shown);
  const known = useRef<{ readonly value: A }>(undefined);
  const latest = () => {
    if (known.current && !shown) return known.current.value;
    const value = part(state.now(), userId);
    if (!known.current || !same(known.current.value, value)) known.current = { value };
    return known.current.value;
  };
  return useSyncExternalStore(shown ? state.listen : silence, latest);
};
