/** The folders of reports, and what users do with the reports in them. */
import type { Id } from '../contracts/widget';
import { http, pathOf, type Query, service, YBI_BASE } from '../shell/core/service';
import { getReport, type ReportRecord, updateReport } from './bi';

/** A report as lists and trees have it: without its setting. */
export interface ReportEntry extends Omit<ReportRecord, 'setting'> {
  folder?: Id;
  clone_choices?: unknown;
  note?: string;
  /** 0 when nobody asked for its publication. */
  publish_status?: number;
  create_time?: string;
  update_time?: string;
}

export interface ReportFolder {
  id: Id;
  name: string;
  subs?: ReportFolder[];
  reports?: ReportEntry[];
  subs_sort?: (string | number)[];
  create_time?: string;
  update_time?: string;
}

interface ListQuery extends Query {
  folder?: Id;
  search?: string;
  p: number;
  count: number;
}

interface Change<Params> {
  id: Id;
  params: Params;
}

/** The reports that a page works with: the analyses, the spreadsheets alone, or all of them. */
export type ModuleType = 'bi' | 'spreadsheet' | undefined;

const REPORTS = `${YBI_BASE}/report`;

/**
 * The calls of one page. `subs_sort` is the new order of the folder into which something goes.
 *
 *   const { getTree, moveReport } = reportTreeCalls('bi');
 */
export function reportTreeCalls(kind: ModuleType) {
  const folderPath = (id: Id) => REPORTS + pathOf`/folder/${id}/`;
  const reportPath = (id: Id) => REPORTS + pathOf`/${id}/`;
  const of = kind ? { kind } : {};
  return {
    getTree: () => http.records<ReportFolder>(`${REPORTS}/tree/`, of),
    getList: (query: ListQuery) =>
      http.records<{ results: ReportEntry[]; count: number }>(`${REPORTS}/own/`, { ...query, kind: kind ?? 'bi' }),
    createNode: (folder: { name: string; parent: Id }) =>
      http.post<ReportFolder>(`${REPORTS}/folder/`, folder, { listedAt: `${REPORTS}/tree/` }),
    getNodeDetail: (id: Id) => http.records<ReportFolder>(folderPath(id)),
    updateNode: ({ id, params }: Change<{ name: string }>) => http.patch<ReportFolder>(folderPath(id), params),
    moveNode: ({ id, params }: Change<{ parent: Id; subs_sort?: (string | number)[] }>) =>
      http.post<ReportFolder>(`${folderPath(id)}move/`, params),
    deleteNode: ({ id }: { id: Id }) => http.delete(folderPath(id)),
    getReport,
    updateReport: (change: Change<{ name: string }>) => updateReport(change),
    moveReport: ({ id, params }: Change<{ folder: Id; subs_sort?: (string | number)[] }>) =>
      http.post(`${reportPath(id)}move/`, params),
    copyReport: ({ id, params }: Change<{ name: string; folder: Id }>) =>
      http.post<ReportEntry>(`${reportPath(id)}copy/`, params, { listedAt: `${REPORTS}/tree/` }),
    deleteReport: ({ id }: { id: Id }) => http.delete(reportPath(id)),
    exportReport: (id: Id) => service.get<Blob>(`${reportPath(id)}export/`, { responseType: 'blob' }),
  };
}
