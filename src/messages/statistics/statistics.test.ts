import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { testWire } from '../../../test/wire';
import { HashMap } from '../../effect';
import type { UserId } from '../shared/Ids';
import { ClientReportType } from './ClientReportType';
import { ClientStatisticsUpdate } from './ClientStatisticsUpdate';
import { ClientTeamStatisticsUpdate } from './ClientTeamStatisticsUpdate';
import { SourceValues } from './SourceValues';
import { StatisticsComputation } from './StatisticsComputation';

const [a, b] = [1, 2].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const one = '{"value":1,"__tpe":"ConstantValue"}';

testWire([
  {
    title: 'reads nested computations',
    codec: StatisticsComputation,
    json: `{"cmp1":{"cmp1":{"sourceId":"calls","interval":{"period":"Day","delta":0,"size":1,"__tpe":"Period"},"__tpe":"Source"},"cmp2":{"__tpe":"AuxSource"},"__tpe":"Plus"},"cmp2":{"value":0,"__tpe":"ConstantValue"},"__tpe":"Div"}`,
  },
  {
    title: 'rejects an unknown computation',
    codec: StatisticsComputation,
    json: '{"__tpe":"Power"}',
    refused:
      'Invalid sealed trait type. Expected Div,WorkspaceSource,ConstantValue,AuxSource,Source,Multiply,Minus,Plus, got {"__tpe":"Power"}, alts:Div,WorkspaceSource,ConstantValue,AuxSource,Source,Multiply,Minus,Plus',
  },
  {
    title: 'reads a report on aux states without access rights',
    codec: ClientReportType,
    json: '{"__tpe":"AuxReport","teams":[],"users":[],"auxes":[]}',
    written:
      '{"graphType":"BarChart","teams":[],"users":[],"auxes":[],"workspaces":[],"access":{"users":{}},"__tpe":"AuxReport"}',
  },
  {
    title: 'reads a heat map',
    codec: ClientReportType,
    json: `{"groupBy":{"hashtags":["${a}"],"__tpe":"GroupByHashTag"},"graphType":"StackedBarChart","counter":{"label":"Calls","computation":${one},"below":1.5,"valueType":{"dec":2,"__tpe":"Decimal"},"icon":["phone","red"]},"workspaceId":"${b}","access":{"users":{"${a}":{"read":true,"write":false,"execute":false}}},"__tpe":"HeatMapReport"}`,
  },
  {
    title: 'rejects a user report that is grouped by user',
    codec: ClientReportType,
    json: '{"__tpe":"UserReport","graphType":"BarChart","teams":[],"users":[],"groupBy":{"__tpe":"GroupByUser","users":[]}}',
    refused:
      'Failed to read UserReport.groupBy: UserReportGroupingInvalid sealed trait type. Expected GroupBySkill,GroupByHashTag, got {"__tpe":"GroupByUser","users":[]}, alts:GroupBySkill,GroupByHashTag',
  },
  {
    title: 'rejects access rights without users',
    codec: ClientReportType,
    json: '{"__tpe":"SkillReport","skills":[],"access":{}}',
    refused: 'Failed to read SkillReport.access: AccessConfigFailed to read AccessConfig.users: Map',
  },
  {
    title: 'reads new values of a report',
    codec: ClientStatisticsUpdate,
    json: `{"__tpe":"SourceUpdated","at":"1700000000000","data":{"none":[],"calls":[[{},{"UF${a}":"4294967296"}],{"_1":{"__tpe":"Total"},"_2":{}}]}}`,
    written: `{"at":"1700000000000","data":{"none":[],"calls":[[null,{"UK${a}":"4294967296"}],[{"__tpe":"Total"},{}]]},"__tpe":"SourceUpdated"}`,
  },
  {
    title: 'rejects new report values in the field "updated" instead of "data"',
    codec: ClientStatisticsUpdate,
    json: '{"__tpe":"SourceUpdated","at":1,"updated":{}}',
    refused: 'Failed to read SourceUpdated.data: Map',
  },
  {
    title: 'rejects all values if one key is invalid',
    codec: ClientTeamStatisticsUpdate,
    json: `{"__tpe":"SourceUpdated","at":1,"updated":{"calls":{"_2":{"CK":1}}}}`,
    refused: 'Failed to read SourceUpdated.updated: MapInvalid id : CK',
  },
  {
    title: 'ignores the field "__tpe" of a counter in team statistics',
    codec: ClientTeamStatisticsUpdate,
    json: `{"__tpe":"TeamStatisticsState","components":{"__tpe":"Other","label":"Calls","computation":${one},"graphVertical":false}}`,
    written: `{"components":[{"label":"Calls","computation":${one},"graphVertical":false,"valueType":{"__tpe":"AsIs"},"queryFilter":{"__tpe":"NoKey"}}],"__tpe":"TeamStatisticsState"}`,
  },
]);

test('finds values by key, and uses the last value if two property names stand for the same key', () => {
  const json = { calls: [[null, { [`UK${a}`]: 1, SKsales: 2, [`US${a}`]: 3 }]] };
  const [pairs] = [...read(SourceValues, json).values()];
  const values = pairs![0]![1];
  expect(HashMap.size(values)).toBe(2);
  expect(HashMap.getUnsafe(values, { __tpe: 'UserKey', userId: a as UserId })).toBe(3);
});
