/** Saved queries of reports, the log of what their readers do, and the reports to which a link can lead. */
import type { Id } from '../contracts/widget';
import { http, pathOf, type RequestOptions, service, YBI_BASE } from '../shell/core/service';

interface LogEntry {
  report: Id;
  report_name: string;
  content: string;
}

interface StoredPlan {
  id: Id;
  plan_name: string;
  /** The values as JSON. */
  plan: string;
  report: Id;
}

type PlanFields = Omit<StoredPlan, 'id'>;

/** What happens behind a report is no news for its readers. A query that could not be saved is. */
const QUIET: RequestOptions = { skipErrorMessage: true };

const PLANS = `${YBI_BASE}/query_plan/`;
const planPath = (id: Id) => pathOf`${YBI_BASE}/query_plan/${id}/`;

export const createdOplog = (entry: LogEntry, share_uid?: string) =>
  service.post(`${YBI_BASE}/op_log/`, entry, { ...QUIET, ...(share_uid && { params: { share_uid } }) });

export const query_plans = (params: { report: Id }) =>
  service.get<StoredPlan[] | { results: StoredPlan[] }>(PLANS, { ...QUIET, params });
export const set_query_plan = (plan: PlanFields) =>
  service.post<{ id: Id }>(PLANS, plan, { listedAt: `${PLANS}?report=${plan.report}` });
/** Replaces a plan. */
export const put_query_plan = ({ id, data }: { id: Id; data: PlanFields }) => service.put(planPath(id), data);
/** Changes the given members alone. */
export const update_query_plan = ({ id, data }: { id: Id; data: Partial<PlanFields> }) =>
  service.patch(planPath(id), data);
export const delete_query_plan = ({ id }: { id: Id }) => service.delete(planPath(id));

export interface ReportSummary {
  id: Id;
  name: string;
  version: number;
  type: number;
}

export const getReportList = () =>
  http.records<ReportSummary[] | { results: ReportSummary[] }>(`${YBI_BASE}/report/simplelist/`);
