import { useRef } from 'react';

/** What was drawn last with, for whoever was started earlier. */
export const useLatest = <A>(value: A): { readonly current: A } => {
  const latest = useRef(value);
  latest.current = value;
  return latest;
};
