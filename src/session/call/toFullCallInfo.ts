import type { Member } from '../../core/Codec';
import type { ActiveCallState } from '../../messages/call/ActiveCallState';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { AddressBookId, CallSessionId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { MainScreenState } from '../MainScreenState';

export type CallPush = Member<typeof ActiveCallState, 'ActiveCallInfo'>;

/** The fields of a call that describe its other party. */
const toOtherPartyFields = (
  party: CallEndPoint,
  abId: AddressBookId,
  name: string | undefined,
): Partial<FullCallInfo> => {
  const isContact = party.__tpe === 'ContactEndPoint';
  const numberOrUser = isContact ? party.numberOrUser : undefined;
  const number = numberOrUser && 'L' in numberOrUser && numberOrUser.L;
  const userId = party.__tpe === 'UserEndPoint' ? party.userId : numberOrUser && 'R' in numberOrUser && numberOrUser.R;
  return {
    ...(name && { otherPartyName: name }),
    ...(isContact && { otherPartyContactId: [abId, party.contactId] as const }),
    ...(number && { otherPartyNumber: number }),
    ...(userId && { otherPartyUserId: userId }),
  };
};

/** Describes a call that is being dialled, in the format in which phones report calls. */
export const describeDialledCall = (
  party: CallEndPoint,
  { abId, sessionId, name }: { readonly abId: AddressBookId; readonly sessionId: CallSessionId; readonly name: string },
): FullCallInfo => ({
  sessionId,
  outgoing: true,
  ringing: 0,
  released: false,
  skills: new Set(),
  hashTags: [],
  ...toOtherPartyFields(party, abId, name),
});

/**
 * Converts a push message about a call to the format in which phones report calls. Leaves out the names of contacts,
 * which have to be requested from the server.
 */
export const toFullCallInfo = (
  { addressBook, configuration, userAuxTeam }: MainScreenState,
  { sessionId, outgoing, ringing, connected, held, released, ...push }: CallPush,
): FullCallInfo => {
  const nameOf = (party: CallEndPoint | undefined) => {
    const user = party?.__tpe === 'UserEndPoint' && userAuxTeam.users.get(party.userId);
    return user ? UserInfoSyntax.fullName(user) : undefined;
  };
  const transferredFrom = nameOf(push.transferredFrom);
  return {
    sessionId,
    outgoing,
    ringing,
    released,
    hashTags: [],
    ...(connected !== undefined && { connected }),
    ...(held !== undefined && { held }),
    ...toOtherPartyFields(push.otherParty, addressBook.addressBookId, nameOf(push.otherParty)),
    // Set only if the user, not the other party, has transferred the call. Empty if the new party's name is unknown.
    ...(push.transferredTo && !push.remoteTransfer && { transferredTo: nameOf(push.transferredTo) ?? '' }),
    ...(transferredFrom && { transferredFrom }),
    skills: new Set([...push.skills].flatMap((id) => configuration.skills.get(id) ?? [])),
  };
};
