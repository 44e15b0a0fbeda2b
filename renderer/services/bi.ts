/** Records of dashboards and all other reports, and what the server does for their designers. */
import type { DashboardConfig } from '../contracts/dashboard';
import type { Id } from '../contracts/widget';
import { type ReportKind, reportKind } from '../kernel/reportKind';
import { http, pathOf, type RequestOptions, reading, service, YBI_BASE } from '../shell/core/service';

/** A saved report. Older servers send the setting as text. */
export interface ReportRecord {
  id: number;
  name: string;
  type: number;
  setting: unknown;
  analysis_mode?: string;
  /** The id of the watermark that lies over it. */
  watermark?: number | null;
  /** The conversation with the assistant that helps to design it, or what names one. */
  ai_conversation_id?: string | { professional?: string; id?: string } | null;
  version?: number;
  /** What a spreadsheet report leads to, reads and starts, for the server's own bookkeeping. */
  link_reports?: Id[];
  link_sheets?: Id[];
  tasks?: Id[];
}

const reportPath = (id: Id) => pathOf`${YBI_BASE}/report/${id}/`;

/** `share_uid` opens the report of a shared link. */
export const getReport = <Reply = ReportRecord>(id: Id, share_uid?: string, options?: RequestOptions) =>
  service.get<Reply>(reportPath(id), { ...options, params: share_uid ? { share_uid } : undefined });

/** A report for its designer. One of another kind is refused: the next save would replace all that it has. */
export const getReportToDesign =
  <Reply extends ReportRecord>(kind: ReportKind) =>
  async (id: Id): Promise<Reply> => {
    const report = await getReport<Reply>(id);
    if (reportKind(report) !== kind) throw new Error(`Report ${id} has another designer.`);
    return report;
  };

export const updateReport = <Reply = ReportRecord>({ id, params }: { id: Id; params: object }) =>
  http.patch<Reply>(reportPath(id), params);

export interface StyleRequest {
  current_setting: DashboardConfig;
  profile?: unknown;
  mode?: unknown;
  preset?: unknown;
}

/** The dashboard in another style, not saved. Its caller shows what went wrong. */
export const previewBiDashboardStyle = (id: Id, request: StyleRequest) =>
  service.post<{ success?: boolean; config?: DashboardConfig; message?: string }>(
    pathOf`${YBI_BASE}/bi/${id}/style_preview/`,
    request,
    { skipErrorMessage: true, ...reading },
  );

/** The public data sheets by name. */
export const getDatasheetSimplelist = () =>
  http.get<{ id: number; name: string }[]>(`${YBI_BASE}/publicsheet/simplelist/`);
