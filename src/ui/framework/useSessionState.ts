import { createContext, useContext, useRef, useSyncExternalStore } from 'react';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { UserId } from '../../messages/shared/Ids';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';

/** The signed-in user's session, for all components on the main screen. */
export const CurrentSession = createContext<Session>(null as never);

/** False in a closed drawer and below another screen, where components need not render state changes. */
export const VisibleContext = createContext(true);

/** False behind an open drawer and in an unselected tab, where nothing can be pressed. */
export const InteractiveContext = createContext(true);

const subscribeToNothing = () => () => {};

/** Returns a part of the session's state. The component renders again only if that part changes by value. */
export const useSessionState = <A>(select: (state: MainScreenState, userId: UserId) => A): A => {
  const { state, userId } = useContext(CurrentSession);
  const shown = useContext(VisibleContext);
  const cached = useRef<{ readonly value: A }>(undefined);
  const getSnapshot = () => {
    if (cached.current && !shown) return cached.current.value;
    const value = select(state.now(), userId);
    if (!cached.current || !isDeepEqual(cached.current.value, value)) cached.current = { value };
    return cached.current.value;
  };
  return useSyncExternalStore(shown ? state.listen : subscribeToNothing, getSnapshot);
};
