import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import * as CommunicationEndPointSyntax from '../../messages/communication/CommunicationEndPointSyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Contacts } from '../../ui/components/useContacts';
import { Labels } from '../../ui/labels/Labels';

/** Who is who in an e-mail. */
export interface Known {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  /** Absent while they are looked up. */
  readonly contacts: Contacts | undefined;
}

/** Who takes part in an e-mail; somebody unknown is named by the address. */
export const partyName = (party: CommunicationEndPoint, { users, currentUserId, contacts }: Known): string => {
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
