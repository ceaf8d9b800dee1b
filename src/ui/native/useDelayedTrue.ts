import { useEffect, useState } from 'react';

/** Whether `value` has been true for `delayMs` milliseconds. Prevents indicators from flashing for a short moment. */
export const useDelayedTrue = (value: boolean, delayMs: number) => {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!value) return;
    const timer = setTimeout(() => setHasLasted(true), delayMs);
    return () => {
      clearTimeout(timer);
      setHasLasted(false);
    };
  }, [value, delayMs]);
  return value && hasLasted; // when `value` becomes false, `hasLasted` is still true for one render
};
