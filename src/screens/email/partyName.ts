import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import * as CommunicationEndPointSyntax from '../../messages/communication/CommunicationEndPointSyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Contacts } from '../../ui/components/useContacts';
import { Labels } from '../../ui/labels/Labels';

/** The people who can be shown by name instead of by address. */
export interface KnownPeople {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  /** Undefined while the contacts are being loaded. */
  readonly contacts: Contacts | undefined;
}

/** Returns the name of an e-mail's sender or recipient, or the address if no name is known. */
export const partyName = (party: CommunicationEndPoint, { users, currentUserId, contacts }: KnownPeople): string => {
  if (party.__tpe === 'UserEndPoint') {
    if (party.userId === currentUserId) return Labels.email.me;
    const user = users.get(party.userId);
    if (user) return UserInfoSyntax.fullName(user);
  }
  if (party.__tpe === 'ContactEndPoint') {
    if (!contacts) return '…';
    const contact = contacts.get(party.contactId);
    if (contact) return ContactSyntax.displayName(contact);
  }
  return CommunicationEndPointSyntax.emailAddress(party);
};
