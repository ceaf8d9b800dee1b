import { createContext, useContext, useRef, useSyncExternalStore } from 'react';
import { same } from '../../core/same';
import type { UserId } from '../../messages/shared/Ids';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';

/** For all that stands on the main screen. */
export const CurrentSession = createContext<Session>(null as never);

/** False in a closed drawer and below another screen: what nobody sees is not drawn. */
export const Shown = createContext(true);

/** False while a drawer lies beside or over it, and in a tab that is not chosen: it cannot be pressed. */
export const InFront = createContext(true);

const silence = () => () => {};

/** Follows a part of the session's state. The component draws again only when that part differs by value. */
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
