import type { AddressBookId, UserId } from '../shared/Ids';
import type { CallEndPoint } from './CallEndPoint';
import type { DialContactTarget, DialTarget } from './DialRequest';

/** Returns the target for calling a party, or undefined if the party is anonymous or the signed-in user. */
export const dialTarget = (party: CallEndPoint, abId: AddressBookId, signedIn: UserId): DialTarget | undefined => {
  switch (party.__tpe) {
    case 'ContactEndPoint': {
      const { contactId, numberOrUser } = party;
      if (!numberOrUser) return { __tpe: 'ContactTarget', abId, contactId };
      const specificTarget: DialContactTarget | undefined =
        'L' in numberOrUser
          ? { __tpe: 'E164NumberTarget', number: numberOrUser.L }
          : otherUser(numberOrUser.R, signedIn);
      return specificTarget && { __tpe: 'ContactTarget', abId, contactId, specificTarget };
    }
    case 'UserEndPoint':
      return otherUser(party.userId, signedIn);
    case 'DeviceEndPoint':
      return { __tpe: 'DeviceTarget', deviceId: party.deviceId };
    case 'AnonymousEndPoint':
      return undefined;
  }
};

const otherUser = (userId: UserId, signedIn: UserId) =>
  userId === signedIn ? undefined : ({ __tpe: 'UserTarget', userId } as const);
