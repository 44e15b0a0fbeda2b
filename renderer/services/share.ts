/** Public shares of reports and forms. Every function takes the kind last: "form", or anything else for reports. */
import { isGiven, recordOf } from '../kernel/records';
import { http, pathOf, type Query, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;
type ReportType = string | undefined;

const sharesPath = (reportType: ReportType) => `${YBI_BASE}/${reportType === 'form' ? 'form_share' : 'share'}/`;
const sharePath = (sid: Id, reportType: ReportType) => sharesPath(reportType) + pathOf`${sid}/`;

export const getShareList = <Reply = unknown>(params?: Query, report_type?: ReportType) =>
  http.records<Reply>(sharesPath(report_type), params);

export function createShare<Reply = unknown>({ id, req }: { id: Id; req: object }, report_type?: ReportType) {
  const owner =
    report_type === 'form' ? pathOf`${YBI_BASE}/form/${id}/share/` : pathOf`${YBI_BASE}/report/${id}/create_share/`;
  const listedAt = `${sharesPath(report_type)}?${report_type === 'form' ? 'form' : 'report'}=${id}`;
  return service.post<Reply>(owner, req, { listedAt });
}

export const updateShare = <Reply = unknown>({ sid, data }: { sid: Id; data: object }, report_type?: ReportType) =>
  service.patch<Reply>(sharePath(sid, report_type), data);

export const deleteShare = <Reply = unknown>({ sid }: { sid: Id }, report_type?: ReportType) =>
  service.delete<Reply>(sharePath(sid, report_type));

/** For whoever has the link, logged in or not. The page that it opens says why it doesn't. */
export const getShareInfo = <Reply = unknown>(params: object, report_type?: ReportType) =>
  service.post<Reply>(`${sharesPath(report_type)}info/`, params, {
    ...{ anonymous: true, skipErrorMessage: true },
    isAnswer: (body) => isGiven(recordOf(body).id),
  });
