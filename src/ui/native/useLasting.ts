import { useEffect, useState } from 'react';

/** Turns true when something has been so for a while, in milliseconds: what is over sooner would only flash. */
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
  return is && lasting; // which is only known one drawing later
};
