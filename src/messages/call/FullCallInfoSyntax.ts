import type { FullCallInfo } from './FullCallInfo';

export const isInProgress = ({ ringing, connected, held }: FullCallInfo): boolean =>
  (ringing > 0 || connected !== undefined) && held === undefined;
