import { useRef } from 'react';

/** Returns a ref to the value of the latest render, for callbacks from earlier renders. */
export const useLatest = <A>(value: A): { readonly current: A } => {
  const latest = useRef(value);
  latest.current = value;
  return latest;
};
