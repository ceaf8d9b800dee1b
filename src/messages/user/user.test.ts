import { testWire } from '../../../test/wire';
import { TeamInfo } from './TeamInfo';
import { UserAndTeamProfileUpdate } from './UserAndTeamProfileUpdate';
import { UserInfo } from './UserInfo';
import { UserStateUpdate } from './UserStateUpdate';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const user = (more = '') =>
  `{"id":"${a}","userName":"eva","firstName":"Eva","lastName":"Malá","memberOf":[],"skills":[],"roles":[],"permissions":[]${more}}`;
const defaults =
  ',"recordCalls":false,"ringTones":{"ringTone":0,"messageTone":0,"notification":0},"calls":{"callWaiting":true},"featurePermissions":{},"workspaces":[],"querySettings":{"defaultQuery":"AssignedToMe","useWorkspaceSkills":false},"statistics":true';

testWire([
  {
    title: 'reads a user with default values',
    codec: UserInfo,
    json: user(),
    value: {
      id: a,
      userName: 'eva',
      firstName: 'Eva',
      lastName: 'Malá',
      memberOf: new Set(),
      skills: new Set(),
      roles: new Set(),
      permissions: new Set(),
      recordCalls: false,
      ringTones: { ringTone: 0, messageTone: 0, notification: 0 },
      calls: { callWaiting: true },
      featurePermissions: new Map(),
      workspaces: new Set(),
      querySettings: { defaultQuery: 'AssignedToMe', useWorkspaceSkills: false },
      statistics: true,
    },
    written: user(defaults),
  },
  {
    title: 'writes a complete user exactly as it was received',
    codec: UserInfo,
    json:
      `{"id":"${a}","userName":"eva","firstName":"Eva","lastName":"Malá","lang":"de_AT","memberOf":["${b}"],"deactivated":"1798156800000",` +
      `"skills":["it"],"avatar":"${c}","roles":["User","QuelvanAdmin"],"permissions":["Communication"],"recordCalls":true,"ringTones":{},` +
      '"calls":{"forward":{"delay":20000,"onlyWhenOffline":true,"destination":"+420123456789"},"callWaiting":false,"mobileGSM":{"destination":"+420123456789","active":false}},' +
      '"position":"lead","featurePermissions":{"UserConfig":{"read":false,"write":true,"execute":false}},' +
      `"workspaces":[{"ccId":"${b}","workspaceId":"${c}"}],"querySettings":{"defaultQuery":"UnassignedMissedCalls","useWorkspaceSkills":true},"statistics":false}`,
  },
  {
    title: 'rejects a user with an unknown role',
    codec: UserInfo,
    json: user().replace('"roles":[]', '"roles":["user"]'),
    refused:
      'Failed to read UserInfo.roles: QuelvanRoleUnknown QuelvanRole: user, expected one of ' +
      'User,TeamLeader,Administrator,BillingUser,BillingAdministrator,Api,QuelvanUser,QuelvanAdmin,SystemAdmin',
  },
  {
    title: 'reads a team with default values',
    codec: TeamInfo,
    json: `{"id":"${a}","label":"Sales","teamCalls":{"voiceApp":{"skillId":"it","__tpe":"Default"},"teamNumber":{"cc":"420","area":"2","number":"1234"}}}`,
    written: `{"id":"${a}","label":"Sales","teamCalls":{"voiceApp":{"skillId":"it","__tpe":"Default"},"teamNumber":{"cc":"420","area":"2","number":"1234"}},"displayMyTeamOnly":false}`,
  },
  {
    title: 'reads null as no invited users',
    codec: UserAndTeamProfileUpdate,
    json: '{"__tpe":"InvitedUsers","invited":null}',
    written: '{"invited":[],"__tpe":"InvitedUsers"}',
  },
  {
    title: 'reads invited users with the time of the invitation',
    codec: UserAndTeamProfileUpdate,
    json: `{"invited":[[${user(defaults)},"1798156800000"]],"__tpe":"InvitedUsers"}`,
  },
  {
    title: 'reads all users, keyed by id',
    codec: UserAndTeamProfileUpdate,
    json: `{"users":{"${a}":${user(defaults)}},"__tpe":"ActiveUsers"}`,
  },
  {
    title: 'reads the states of all users',
    codec: UserStateUpdate,
    json:
      `{"userState":{"${a}":{"workspaceId":"${b}","since":"1798156800000","status":{"__tpe":"Open"},"__tpe":"Workspace"},"${b}":{"auxId":"${c}","since":0,"__tpe":"Aux"}},` +
      `"paused":{"${a}":"1798156800000"},"overridden":{"${a}":["it"]},"auxUsages":{"${a}":{"${c}":60000}},"workspaceUsages":{"${a}":{}},"__tpe":"ActiveUsers"}`,
  },
  {
    title: 'rejects a user state without the time spent in each aux state',
    codec: UserStateUpdate,
    json: `{"__tpe":"UserStateUpdated","userId":"${a}"}`,
    refused: 'Failed to read UserStateUpdated.auxUsage: Map',
  },
  {
    title: 'reads missing skills as the end of an override',
    codec: UserStateUpdate,
    json: `{"userId":"${a}","__tpe":"UserSkillOverridden"}`,
  },
  {
    title: 'reads null as skills overridden by an empty set',
    codec: UserStateUpdate,
    json: `{"userId":"${a}","overridden":null,"__tpe":"UserSkillOverridden"}`,
    written: `{"userId":"${a}","overridden":[],"__tpe":"UserSkillOverridden"}`,
  },
]);
