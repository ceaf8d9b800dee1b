import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { Contact } from '../../messages/contact/Contact';
import { displayName } from '../../messages/contact/ContactSyntax';
import { Labels } from '../labels/Labels';

/** Names the other party of a call. */
export const callParty = (
  { otherPartyName, otherPartyNumber }: Pick<FullCallInfo, 'otherPartyName' | 'otherPartyNumber'>,
  contact?: Contact,
): string => otherPartyName || (contact && displayName(contact)) || otherPartyNumber || Labels.call.anonymous;
