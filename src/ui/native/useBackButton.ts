import { useEffect, useRef } from 'react';
import { Effect } from '../../effect';
import * as BackButton from '../../platform/BackButton';

/** While something lies on top, the back button takes away that alone. */
export const useBackButton = (onTop: boolean, close: () => void) => {
  const latest = useRef(close);
  latest.current = close;
  useEffect(() => {
    if (!onTop) return;
    const stop = Effect.runSync(
      BackButton.listen(() => {
        latest.current();
        return true;
      }),
    );
    return () => Effect.runSync(stop);
  }, [onTop]);
};
