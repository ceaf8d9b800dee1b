import { testWire } from '../../../test/wire';
import { ApiIntegration } from './ApiIntegration';
import { CompatibilityTag } from './CompatibilityTag';
import { ConfigurationUpdate } from './ConfigurationUpdate';
import { ConnectionId } from './ConnectionId';
import { HashTagConfig } from './HashTagConfig';
import { MonitorContactsRequest } from './MonitorContactsRequest';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const hashTag = (tpe: string, actions = '[]') =>
  `{"id":"${a}","hashTag":"sold","actions":${actions},"tpe":${tpe},"scope":"CloseTask","active":true}`;
const action = (tpe: string) =>
  hashTag(
    '{"__tpe":"SimpleHashTag"}',
    `[{"name":"n","condition":{"requireSkills":[],"__tpe":"HashTagSkillCondition"},"requireHashTags":[{"hashTagId":"${b}","__tpe":"Optional"}],"tpe":${tpe}}]`,
  );

testWire([
  {
    title: 'reads a skill with default values and an id that is not a UUID',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"SkillConfigUpdate","skillList":[{"id":"Český jazyk","label":"Czech","colorScheme":3.7}]}',
    written:
      '{"skillList":[{"id":"Český jazyk","label":"Czech","colorScheme":3,"priority":"Normal","shape":"circle","disableManualAssign":false}],"__tpe":"SkillConfigUpdate"}',
  },
  {
    title: 'rejects a skill whose shape is capitalised',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"SkillConfigUpdate","skillList":[{"id":"a","label":"A","colorScheme":1,"shape":"Circle"}]}',
    refused:
      'Failed to read SkillConfigUpdate.skillList: SkillInfoFailed to read SkillInfo.shape: SkillShape' +
      'Unknown SkillShape: Circle, expected one of circle,square,triangle',
  },
  {
    title: 'reads a company without aux states or workspaces',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","defaultWorkspace":"${a}"}`,
    value: { __tpe: 'AuxConfigUpdate', auxList: [], defaultWorkspace: a, workspaces: new Map() },
    written: `{"auxList":[],"defaultWorkspace":"${a}","workspaces":{},"__tpe":"AuxConfigUpdate"}`,
  },
  {
    title: 'reads aux states with default values',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","auxList":[{"id":"${b}","label":"Lunch","iconSetId":2,"limit":"500"}],"defaultWorkspace":"${a}"}`,
    written: `{"auxList":[{"id":"${b}","label":"Lunch","iconSetId":2,"limit":500,"hardLimit":false,"active":true}],"defaultWorkspace":"${a}","workspaces":{},"__tpe":"AuxConfigUpdate"}`,
  },
  {
    title: 'rejects a workspace whose key is not an id',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","defaultWorkspace":"${a}","workspaces":{"main":{}}}`,
    refused: 'Failed to read AuxConfigUpdate.workspaces: MapInvalid UUID string: main',
  },
  {
    title: 'rejects an update without a list of hashtags',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"HashTagConfigUpdate"}',
    refused: 'Failed to read HashTagConfigUpdate.hashTags: HashTagConfig',
  },

  {
    title: 'reads a hashtag with default values',
    codec: HashTagConfig,
    json: `{"id":"${a}","hashTag":"sold","tpe":{"__tpe":"SimpleHashTag","hashTagId":1},"scope":"CloseTask"}`,
    written: hashTag('{"__tpe":"SimpleHashTag"}'),
  },
  {
    title: 'reads a hashtag with skills to choose from',
    codec: HashTagConfig,
    json: hashTag(
      '{"options":{"1":{"id":"a","label":"A","colorScheme":1,"priority":"High","shape":"square","disableManualAssign":true}},"__tpe":"SkillHashTag"}',
    ),
  },
  {
    title: 'rejects an option whose key is not a number',
    codec: HashTagConfig,
    json: hashTag('{"options":{"one":{}},"__tpe":"SkillHashTag"}'),
    refused: 'Failed to read HashTagConfig.tpe: HashTagTypeFailed to read SkillHashTag.options: MapInvalid number: one',
  },
  {
    title: 'reads a hashtag with a link',
    codec: HashTagConfig,
    json: hashTag(
      '{"valueType":{"origin":"https://example.com","path":"/a","linkTarget":"QuelvanNewTab","__tpe":"LinkValueType"},"contactUnique":"PerHashTagUnique","__tpe":"ValueHashTag"}',
    ),
  },
  {
    title: 'reads an action that sends an e-mail',
    codec: HashTagConfig,
    json: action(
      `{"gw":"${c}","from":"info@example.com","body":"b","subject":"s","locale":"cs_CZ","__tpe":"CreateFollowupEmail"}`,
    ),
  },
  {
    title: 'reads an action that opens a case in the CRM',
    codec: HashTagConfig,
    json: action(`{"label":"l","sfGwId":"${c}","fieldMapping":{"${b}":"Reason__c"},"__tpe":"CreateSFCase"}`),
  },
  {
    title: 'reads an action that moves the due time to a time of day',
    codec: HashTagConfig,
    json: action('{"add":86400000,"nextExactTime":28800,"__tpe":"ModifyTaskDue"}'),
  },
  {
    title: 'reads an action that creates a task',
    codec: HashTagConfig,
    json: action(
      '{"taskLabel":"l","assignableTo":{"skill":["a"],"__tpe":"Skills"},"dueAfter":1000,"attachments":[],"__tpe":"CreateFollowupTaskAction"}',
    ),
  },
  {
    title: 'reads an action that closes the task',
    codec: HashTagConfig,
    json: action(`{"hashTags":[{"hashTagId":"${b}","__tpe":"SimpleHashTag"}],"__tpe":"CloseTask"}`),
  },

  {
    title: 'reads an integration without actions',
    codec: ApiIntegration,
    json: '{}',
    written: '{"clientActions":[],"customerWebPages":[]}',
  },
  {
    title: 'reads an integration with actions and web pages',
    codec: ApiIntegration,
    json: `{"clientActions":[{"_1":{"__tpe":"OnEmailDetail"},"_2":{"__tpe":"OpenInQuelvan","uri":"/a"}},
      [{"__tpe":"OnCall","state":"Ringing"},{"__tpe":"PerformXHR","uri":"/b","requestMethod":"PUT"}]],
      "customerWebPages":[{"uri":"/c","allowMultiple":true,"group":["g",1]}]}`,
    written:
      '{"clientActions":[[{"__tpe":"OnEmailDetail"},{"uri":"/a","__tpe":"OpenInQuelvan"}],' +
      '[{"state":"Ringing","__tpe":"OnCall"},{"uri":"/b","parameters":[],"requestMethod":"PUT","__tpe":"PerformXHR"}]],' +
      '"customerWebPages":[{"uri":"/c","allowMultiple":true,"group":["g",1]}]}',
  },

  {
    title: 'rejects a connection without a valid id',
    codec: ConnectionId,
    json: '{"cxId":"x"}',
    refused: 'Failed to read ConnectionId.cxId: IdInvalid UUID string: x',
  },
  {
    title: 'keeps the JSON of a compatibility tag',
    codec: CompatibilityTag,
    json: '{"__tpe":"Later","since":[1]}',
    value: { __tpe: 'UnknownCompatibilityTag', value: { __tpe: 'Later', since: [1] } },
  },
  {
    title: 'writes the contacts to monitor',
    codec: MonitorContactsRequest,
    json: `{"contacts":[["${a}","${b}"],["${a}","${c}"]]}`,
  },
]);
