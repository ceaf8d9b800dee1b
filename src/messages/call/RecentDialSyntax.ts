import type { CallEndPoint } from './CallEndPoint';
import type { RecentDial } from './RecentDial';

/** Returns the party to call again, or undefined if neither the contact nor the user is known. */
export const toCallEndPoint = ({ contactId, userId, contactNumber }: RecentDial): CallEndPoint | undefined => {
  if (!contactId) return userId && { __tpe: 'UserEndPoint', userId };
  const numberOrUser = userId ? { R: userId } : contactNumber && { L: contactNumber };
  return { __tpe: 'ContactEndPoint', contactId, ...(numberOrUser && { numberOrUser }) };
};
