import { testWire } from '../../../test/wire';
import { ClientWorkspaceUpdated } from './ClientWorkspaceUpdated';
import { WorkspaceConfig } from './WorkspaceConfig';
import { WorkspaceStatus } from './WorkspaceStatus';

const [workspace, user, company, tag] = [1, 2, 3, 4].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const member = (role: string) =>
  `{"userId":"${user}","ccId":"${company}","userName":"eva","profile":{"firstName":"Eva","lastName":"Malá"},"role":"${role}","state":{"active":true,"paused":"1798156800000"},"skills":[{"hashTagId":"${tag}","option":1}]}`;

testWire([
  {
    title: 'reads a workspace with default values',
    codec: WorkspaceConfig,
    json: `{"id":"${workspace}","name":"Support","skills":["it"],"iconSetId":4,"active":true}`,
    value: { id: workspace, name: 'Support', skills: new Set(['it']), iconSetId: 4, active: true, autoAnswer: false },
    written: `{"id":"${workspace}","name":"Support","skills":["it"],"iconSetId":4,"active":true,"autoAnswer":false}`,
  },
  {
    title: 'ignores additional fields of an open workspace',
    codec: WorkspaceStatus,
    json: '{"__tpe":"Open","by":5}',
    value: { __tpe: 'Open' },
    written: '{"__tpe":"Open"}',
  },
  {
    title: 'rejects an archived workspace without the user who archived it',
    codec: WorkspaceStatus,
    json: '{"__tpe":"Archived","at":0}',
    refused: 'Failed to read Archived.by: Id',
  },
  {
    title: 'reads members, keyed by user id',
    codec: ClientWorkspaceUpdated,
    json: `{"members":{"${user}":${member('Member')}},"workspaceId":"${workspace}","__tpe":"MembersAdded"}`,
  },
  {
    title: 'rejects an unknown role',
    codec: ClientWorkspaceUpdated,
    json: `{"__tpe":"MemberUpdated","userId":"${user}","member":${member('member')},"workspaceId":"${workspace}"}`,
    refused:
      'Failed to read MemberUpdated.member: WorkspaceUserFailed to read WorkspaceUser.role: WorkspaceUserRole' +
      'Unknown WorkspaceUserRole: member, expected one of Admin,Moderator,Member',
  },
]);
