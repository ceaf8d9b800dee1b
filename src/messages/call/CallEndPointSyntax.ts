import type { AddressBookId, UserId } from '../shared/Ids';
import type { CallEndPoint } from './CallEndPoint';
import type { DialContactTarget, DialTarget } from './DialRequest';

/** Returns the target for calling a party, or undefined if the party is anonymous or the signed-in user. */
export const toDialTarget = (
  party: CallEndPoint,
  abId: AddressBookId,
  signedInUserId: UserId,
): DialTarget | undefined => {
  switch (party.__tpe) {
    case 'ContactEndPoint': {
      const { contactId, numberOrUser } = party;
      if (!numberOrUser) return { __tpe: 'ContactTarget', abId, contactId };
      const specificTarget: DialContactTarget | undefined =
        'L' in numberOrUser
          ? { __tpe: 'E164NumberTarget', number: numberOrUser.L }
          : toUserTarget(numberOrUser.R, signedInUserId);
      return specificTarget && { __tpe: 'ContactTarget', abId, contactId, specificTarget };
    }
    case 'UserEndPoint':
      return toUserTarget(party.userId, signedInUserId);
    case 'DeviceEndPoint':
      return { __tpe: 'DeviceTarget', deviceId: party.deviceId };
    case 'AnonymousEndPoint':
      return undefined;
  }
};

const toUserTarget = (userId: UserId, signedInUserId: UserId) =>
  userId === signedInUserId ? undefined : ({ __tpe: 'UserTarget', userId } as const);
