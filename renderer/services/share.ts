/** Public shares of reports and forms. Every function takes the kind last: "form", or anything else for reports. */
import { pathValue, type Query, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;
type ReportType = string | undefined;

const sharesPath = (reportType: ReportType) => `${YBI_BASE}/${reportType === 'form' ? 'form_share' : 'share'}/`;
const sharePath = (sid: Id, reportType: ReportType) => `${sharesPath(reportType)}${pathValue(sid)}/`;

export const getShareList = <Reply = unknown>(params?: Query, report_type?: ReportType) =>
  service.get<Reply>(sharesPath(report_type), { params });

export function createShare<Reply = unknown>({ id, req }: { id: Id; req: object }, report_type?: ReportType) {
  const owner =
    report_type === 'form'
      ? `${YBI_BASE}/form/${pathValue(id)}/share/`
      : `${YBI_BASE}/report/${pathValue(id)}/create_share/`;
  return service.post<Reply>(owner, req);
}

export const updateShare = <Reply = unknown>({ sid, data }: { sid: Id; data: object }, report_type?: ReportType) =>
  service.patch<Reply>(sharePath(sid, report_type), data);

export const deleteShare = <Reply = unknown>({ sid }: { sid: Id }, report_type?: ReportType) =>
  service.delete<Reply>(sharePath(sid, report_type));

export const getShareInfo = <Reply = unknown>(params: object, report_type?: ReportType) =>
  service.post<Reply>(`${sharesPath(report_type)}info/`, params);
