import { useEffect } from 'react';
import { Effect } from '../../../effect';
import * as BackButton from '../../../platform/BackButton';
import { useLatest } from '../useLatest';

/** While `isOpen` is true, the back button and Escape only call `close`. */
export const useBackButton = (isOpen: boolean, close: () => void) => {
  const latest = useLatest(close);
  useEffect(() => {
    if (!isOpen) return;
    const press = () => {
      latest.current();
      return true;
    };
    const stops = [BackButton.listen(press), BackButton.listenToEscape(press)].map(Effect.runSync);
    return () => stops.forEach(Effect.runSync);
  }, [isOpen, latest]);
};
