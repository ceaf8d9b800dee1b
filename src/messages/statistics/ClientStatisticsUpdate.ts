import { boolean, int64, optional, type Type, taggedUnion, text } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { WorkspaceId } from '../shared/Ids';
import { ClientReportType } from './ClientReportType';
import { SourceValues } from './SourceValues';

const ReportId = idCodecOf('ClientStatisticsState');

/** Pushed when a report of the company changes or has new values. */
export const ClientStatisticsUpdate = taggedUnion('ClientStatisticsUpdate', {
  ClientStatisticsState: { reportName: text, id: ReportId, reportType: ClientReportType },
  SourceUpdated: { at: int64, data: SourceValues, workspaceId: optional(WorkspaceId) },
  ReportDeleted: { id: ReportId },
  ReportHistoryDone: { id: ReportId, expectUpdates: boolean },
  ReportLabelUpdate: { id: ReportId, label: text },
});
export type ClientStatisticsUpdate = Type<typeof ClientStatisticsUpdate>;
