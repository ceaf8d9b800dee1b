import type { FullCallInfo } from '../../../messages/call/FullCallInfo';
import { Labels } from '../../labels/Labels';

/** Returns the display name of the other party of a call. */
export const getCallPartyName = ({
  otherPartyName,
  otherPartyNumber,
}: Pick<FullCallInfo, 'otherPartyName' | 'otherPartyNumber'>): string =>
  otherPartyName || otherPartyNumber || Labels.call.anonymous;
