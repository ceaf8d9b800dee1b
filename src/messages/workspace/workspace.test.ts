import { testWire } from '../../../test/wire';
import { ClientWorkspaceUpdated } from './ClientWorkspaceUpdated';
import { WorkspaceConfig } from './WorkspaceConfig';
import { WorkspaceStatus } from './WorkspaceStatus';

const [workspace, user, company, tag] = [1, 2, 3, 4].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const member = (role: string) =>
  `{"userId":"${user}","ccId":"${company}","userName":"eva","profile":{"firstName":"Eva","lastName":"Malá"},"role":"${role}","state":{"active":true,"paused":"1798156800000"},"skills":[{"hashTagId":"${tag}","option":1}]}`;

testWire([
  {
    title: 'a workspace with its defaults',
    codec: WorkspaceConfig,
    json: `{"id":"${workspace}","name":"Support","skills":["it"],"iconSetId":4,"active":true}`,
    value: { id: workspace, name: 'Support', skills: new Set(['it']), iconSetId: 4, active: true, autoAnswer: false },
    written: `{"id":"${workspace}","name":"Support","skills":["it"],"iconSetId":4,"active":true,"autoAnswer":false}`,
  },
  {
    title: 'an open workspace, whatever else is said of it',
    codec: WorkspaceStatus,
    json: '{"__tpe":"Open","by":5}',
    value: { __tpe: 'Open' },
    written: '{"__tpe":"Open"}',
  },
  {
    title: 'an archived workspace tells by whom',
    codec: WorkspaceStatus,
    json: '{"__tpe":"Archived","at":0}',
    refused: 'Failed to read Archived.by: Id',
  },
  {
    title: 'members by their user ids',
    codec: ClientWorkspaceUpdated,
    json: `{"members":{"${user}":${member('Member')}},"workspaceId":"${workspace}","__tpe":"MembersAdded"}`,
  },
  {
    title: 'an unknown role',
    codec: ClientWorkspaceUpdated,
    json: `{"__tpe":"MemberUpdated","userId":"${user}","member":${member('member')},"workspaceId":"${workspace}"}`,
    refused:
      'Failed to read MemberUpdated.member: WorkspaceUserFailed to read WorkspaceUser.role: WorkspaceUserRole' +
      'Unknown WorkspaceUserRole: member, expected one of Admin,Moderator,Member',
  },
]);
