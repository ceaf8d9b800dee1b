import {
  array,
  double,
  enumeration,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { ContactId, HashTagId, SkillId, TeamId, UserAuxId, UserId, WorkspaceId } from '../shared/Ids';
import { Permissions } from '../shared/Permissions';
import { QvColor } from '../shared/QvColor';
import { NumericFormat } from './NumericFormat';
import { StatisticsComputation } from './StatisticsComputation';

const ReportCounter = record('ReportCounter', {
  label: text,
  computation: StatisticsComputation,
  below: optional(double),
  above: optional(double),
  valueType: withDefault(NumericFormat, { __tpe: 'AsIs' }),
  icon: optional(tuple(text, QvColor)),
  workspaceId: optional(WorkspaceId),
});

const UserReportGrouping = taggedUnion('UserReportGrouping', {
  GroupBySkill: { skills: set(SkillId) },
  GroupByHashTag: { hashtags: set(HashTagId) },
});
const ReportGrouping = taggedUnion('ReportGrouping', {
  GroupByUser: { users: set(UserId) },
  ...UserReportGrouping.members,
});

const GraphType = enumeration('GraphType', 'BarChart', 'StackedBarChart');
const barChart = withDefault(GraphType, 'BarChart');
const components = withDefault(array(ReportCounter), []);
const workspaceId = optional(WorkspaceId);
/** Each user's permissions for a report. By default, no user has any. */
const access = withDefault(record('AccessConfig', { users: map(UserId, Permissions) }), { users: new Map() });

/** What a report contains, and who may access it. */
export const ClientReportType = taggedUnion('ClientReportType', {
  HashTagReport: { components, graphType: barChart, hashTags: set(HashTagId), workspaceId, access },
  SkillReport: { components, graphType: barChart, skills: set(SkillId), workspaceId, access },
  AuxReport: {
    graphType: barChart,
    teams: set(TeamId),
    users: set(UserId),
    auxes: set(UserAuxId),
    workspaces: withDefault(set(WorkspaceId), new Set()),
    access,
  },
  HeatMapReport: { groupBy: ReportGrouping, graphType: GraphType, counter: ReportCounter, workspaceId, access },
  UserReport: {
    components,
    graphType: GraphType,
    teams: set(TeamId),
    users: set(UserId),
    groupBy: optional(UserReportGrouping),
    workspaceId,
    access,
  },
  ContactReport: { components, graphType: GraphType, contacts: set(ContactId) },
});
export type ClientReportType = Type<typeof ClientReportType>;
