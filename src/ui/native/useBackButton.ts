import { useEffect } from 'react';
import { Effect } from '../../effect';
import * as BackButton from '../../platform/BackButton';
import { useLatest } from './useLatest';

/** While something lies on top, the back button and Escape take away that alone. */
export const useBackButton = (onTop: boolean, close: () => void) => {
  const latest = useLatest(close);
  useEffect(() => {
    if (!onTop) return;
    const press = () => {
      latest.current();
      return true;
    };
    const stops = [BackButton.listen(press), BackButton.listenToEscape(press)].map(Effect.runSync);
    return () => stops.forEach(Effect.runSync);
  }, [onTop, latest]);
};
