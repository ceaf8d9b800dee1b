import { expect, test } from 'vitest';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { toUserRows } from './managedUsers';

const person = (id: string, lastName: string, avatar?: string) => ({
  ...UserInfoSyntax.makeInvitedUser(id as UserId, ''),
  ...{ firstName: 'Jan', lastName },
  ...(avatar && { avatar: avatar as AvatarId }),
});

test('lists invited users first and only once, and sorts both groups by last name', () => {
  const users = [
    person('1', 'Čapek', 'on the phone'),
    person('2', 'zeman', 'not yet'),
    person('3', 'Novák'),
    person('4', 'Renamed'),
  ];
  const rows = toUserRows({
    users: new Map(users.map((user) => [user.id, user])),
    localAvatarIds: new Set(['on the phone' as AvatarId]),
    invitedUsers: [person('5', 'Smith'), person('4', 'Adam')],
  });
  expect(rows.map(({ lastName, active, hasLocalAvatar }) => [lastName, active, hasLocalAvatar])).toEqual([
    ['Renamed', false, false],
    ['Smith', false, false],
    ['Novák', true, false],
    ['zeman', true, false],
    ['Čapek', true, true],
  ]);
});
