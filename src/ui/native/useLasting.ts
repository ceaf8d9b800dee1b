import { useEffect, useState } from 'react';

/** Whether `is` has been true for `patience` milliseconds. Prevents indicators from flashing for a short moment. */
export const useLasting = (is: boolean, patience: number) => {
  const [lasting, setLasting] = useState(false);
  useEffect(() => {
    if (!is) return;
    const timer = setTimeout(() => setLasting(true), patience);
    return () => {
      clearTimeout(timer);
      setLasting(false);
    };
  }, [is, patience]);
  return is && lasting; // the state is reset only one render later
};
