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
    title: 'a skill with its defaults; its id is any text',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"SkillConfigUpdate","skillList":[{"id":"Český jazyk","label":"Czech","colorScheme":3.7}]}',
    written:
      '{"skillList":[{"id":"Český jazyk","label":"Czech","colorScheme":3,"priority":"Normal","shape":"circle","disableManualAssign":false}],"__tpe":"SkillConfigUpdate"}',
  },
  {
    title: 'a shape in capitals',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"SkillConfigUpdate","skillList":[{"id":"a","label":"A","colorScheme":1,"shape":"Circle"}]}',
    refused:
      'Failed to read SkillConfigUpdate.skillList: SkillInfoFailed to read SkillInfo.shape: SkillShape' +
      'Unknown SkillShape: Circle, expected one of circle,square,triangle',
  },
  {
    title: 'a company without aux states and workspaces',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","defaultWorkspace":"${a}"}`,
    value: { __tpe: 'AuxConfigUpdate', auxList: [], defaultWorkspace: a, workspaces: new Map() },
    written: `{"auxList":[],"defaultWorkspace":"${a}","workspaces":{},"__tpe":"AuxConfigUpdate"}`,
  },
  {
    title: 'aux states with their defaults',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","auxList":[{"id":"${b}","label":"Lunch","iconSetId":2,"limit":"500"}],"defaultWorkspace":"${a}"}`,
    written: `{"auxList":[{"id":"${b}","label":"Lunch","iconSetId":2,"limit":500,"hardLimit":false,"active":true}],"defaultWorkspace":"${a}","workspaces":{},"__tpe":"AuxConfigUpdate"}`,
  },
  {
    title: 'a workspace under a name that is no id',
    codec: ConfigurationUpdate,
    json: `{"__tpe":"AuxConfigUpdate","defaultWorkspace":"${a}","workspaces":{"main":{}}}`,
    refused: 'Failed to read AuxConfigUpdate.workspaces: MapInvalid UUID string: main',
  },
  {
    title: 'no hashtags at all must be said',
    codec: ConfigurationUpdate,
    json: '{"__tpe":"HashTagConfigUpdate"}',
    refused: 'Failed to read HashTagConfigUpdate.hashTags: HashTagConfig',
  },

  {
    title: 'a hashtag with its defaults',
    codec: HashTagConfig,
    json: `{"id":"${a}","hashTag":"sold","tpe":{"__tpe":"SimpleHashTag","hashTagId":1},"scope":"CloseTask"}`,
    written: hashTag('{"__tpe":"SimpleHashTag"}'),
  },
  {
    title: 'a hashtag with skills to choose from',
    codec: HashTagConfig,
    json: hashTag(
      '{"options":{"1":{"id":"a","label":"A","colorScheme":1,"priority":"High","shape":"square","disableManualAssign":true}},"__tpe":"SkillHashTag"}',
    ),
  },
  {
    title: 'an option under a name that is no number',
    codec: HashTagConfig,
    json: hashTag('{"options":{"one":{}},"__tpe":"SkillHashTag"}'),
    refused: 'Failed to read HashTagConfig.tpe: HashTagTypeFailed to read SkillHashTag.options: MapInvalid number: one',
  },
  {
    title: 'a hashtag with a link',
    codec: HashTagConfig,
    json: hashTag(
      '{"valueType":{"origin":"https://example.com","path":"/a","linkTarget":"QuelvanNewTab","__tpe":"LinkValueType"},"contactUnique":"PerHashTagUnique","__tpe":"ValueHashTag"}',
    ),
  },
  {
    title: 'an action that sends an e-mail',
    codec: HashTagConfig,
    json: action(
      `{"gw":"${c}","from":"info@example.com","body":"b","subject":"s","locale":"cs_CZ","__tpe":"CreateFollowupEmail"}`,
    ),
  },
  {
    title: 'an action that opens a case',
    codec: HashTagConfig,
    json: action(`{"label":"l","sfGwId":"${c}","fieldMapping":{"${b}":"Reason__c"},"__tpe":"CreateSFCase"}`),
  },
  {
    title: 'an action that moves the due time to a time of day',
    codec: HashTagConfig,
    json: action('{"add":86400000,"nextExactTime":28800,"__tpe":"ModifyTaskDue"}'),
  },
  {
    title: 'an action that adds a task',
    codec: HashTagConfig,
    json: action(
      '{"taskLabel":"l","assignableTo":{"skill":["a"],"__tpe":"Skills"},"dueAfter":1000,"attachments":[],"__tpe":"CreateFollowupTaskAction"}',
    ),
  },
  {
    title: 'an action that closes the task',
    codec: HashTagConfig,
    json: action(`{"hashTags":[{"hashTagId":"${b}","__tpe":"SimpleHashTag"}],"__tpe":"CloseTask"}`),
  },

  {
    title: 'an integration without actions',
    codec: ApiIntegration,
    json: '{}',
    written: '{"clientActions":[],"customerWebPages":[]}',
  },
  {
    title: 'an integration with actions and pages',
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
    title: 'a connection needs a real id',
    codec: ConnectionId,
    json: '{"cxId":"x"}',
    refused: 'Failed to read ConnectionId.cxId: IdInvalid UUID string: x',
  },
  {
    title: 'a compatibility tag is kept as it came',
    codec: CompatibilityTag,
    json: '{"__tpe":"Later","since":[1]}',
    value: { __tpe: 'UnknownCompatibilityTag', value: { __tpe: 'Later', since: [1] } },
  },
  { title: 'contacts to watch', codec: MonitorContactsRequest, json: `{"contacts":[["${a}","${b}"],["${a}","${c}"]]}` },
]);
