import { expect, test } from 'vitest';
import type { UserId } from '../shared/Ids';
import { UserInfo } from './UserInfo';
import * as UserInfoSyntax from './UserInfoSyntax';

test('creates an invited user with default values, one role and the e-mail address as the name', () => {
  const id = '00000001-0000-1000-8000-000000000000' as UserId;
  const user = UserInfoSyntax.makeInvitedUser(id, 'Eva@example.com');
  expect(UserInfoSyntax.fullName(user)).toBe(' Eva@example.com');
  expect(JSON.stringify(UserInfo.write(user))).toBe(
    `{"id":"${id}","userName":"eva@example.com","firstName":"","lastName":"Eva@example.com","memberOf":[],"skills":[],` +
      '"roles":["User"],"permissions":["Communication"],"recordCalls":false,' +
      '"ringTones":{"ringTone":0,"messageTone":0,"notification":0},"calls":{"callWaiting":true},' +
      '"featurePermissions":{},"workspaces":[],' +
      '"querySettings":{"defaultQuery":"AssignedToMe","useWorkspaceSkills":false},"statistics":true}',
  );
});
