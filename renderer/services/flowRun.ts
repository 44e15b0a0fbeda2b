/** The runs of automation flows: their log, what happened in them, and their results. */
import type { DagRun, RunData, RunStep, SummaryRun } from '../contracts/flowRun';
import type { Id } from '../contracts/widget';
import { completed } from '../kernel/records';
import { startOnce } from '../shell/core/createOnce';
import { http, KR_BASE, pathOf, type Query, type RequestOptions, reading, service } from '../shell/core/service';

type Quiet = Pick<RequestOptions, 'skipErrorMessage' | 'signal'>;
type RunKey = Pick<DagRun, 'dag_id' | 'dag_run_id'>;

const quiet = { skipErrorMessage: true };

/**
 * The flow goes into the path, while the run itself is named in the body by its `RunKey`: flow 7
 * and "info" end in `/dag_run/7/info/`.
 */
const runPath = (flow: Id, call: string) => pathOf`${KR_BASE}/dag_run/${flow}/${call}/`;

/**
 * A POST that only reads: the filters travel in the body and `appid` in the query string.
 * `reading` is spread last, so `options` can't override it. `flowManualRunAPI` also uses this list
 * to look up a flow's runs.
 */
export const getDagrunsAPI = ({ data, params }: { data: Query; params: { appid: Id | null } }, options?: Quiet) =>
  service
    .post<{ dag_runs: DagRun[]; count: number }>(`${KR_BASE}/dag_run/list/`, data, {
      params,
      ...options,
      ...reading,
    })
    .then(completed);

export const getRunDetailAPI = ({ id, data }: { id: Id; data: RunKey & { skip_data: boolean } }, options?: Quiet) =>
  service.post<{ entries: RunStep[] }>(runPath(id, 'detail'), data, { ...options, ...reading }).then(completed);

/**
 * The reply is returned as it came, without the `completed` step that the neighbouring reads
 * apply.
 */
export const getRunTaskDataAPI = ({ flowId, data }: { flowId: Id; data: RunKey & { node_id: Id } }, options?: Quiet) =>
  service.post<{ value: RunData }>(runPath(flowId, 'task_data'), data, { ...options, ...reading });

/** The run as it stands now. */
export const postRunInfoAPI = ({ id, data }: { id: Id; data: RunKey }, options?: Quiet) =>
  service.post<Partial<DagRun>>(runPath(id, 'info'), data, { ...options, ...reading }).then(completed);

/**
 * The info call takes one run at a time, so the lookup sends a request for each id and keeps their
 * order. With `Promise.all`, one failed request fails the whole lookup.
 */
export const retryFlowRunAPI = ({ id, data }: { id: Id; data: { dag_id: string; dag_run_ids: string[] } }) =>
  startOnce(
    data.dag_run_ids.map((run) => `run ${run}`),
    () => service.post(runPath(id, 'retry'), data, quiet),
    () =>
      Promise.all(
        data.dag_run_ids.map((run) => postRunInfoAPI({ id, data: { dag_id: data.dag_id, dag_run_id: run } }, quiet)),
      ),
  );

export const runTerminateAPI = ({ id, data }: { id: Id; data: RunKey }) =>
  service.post(runPath(id, 'terminate'), data, quiet);

/**
 * Ends in a slash, so what is appended must not begin with one.
 */
const SUMMARY = `${KR_BASE}/run_summary/`;

export const getSummaryRuns = (query: Query) => http.records<{ results: SummaryRun[]; count: number }>(SUMMARY, query);

/** Answers with what to tell the user. */
export const summaryRecordChangeStatusAPI = ({ id, success }: { id: Id; success: boolean }) =>
  service.post<string>(SUMMARY + pathOf`${id}/status/`, { success });

export const batchChangeStatusAPI = (change: { ids: Id[]; success: boolean }) =>
  service.post(`${SUMMARY}batch_status/`, change);

/**
 * The lookup reads the first 100 summaries and keeps those asked for; a run outside that page is
 * missing from its result. `includes` compares strictly, so an id must have the type that the
 * service sends: "5" doesn't match 5.
 */
export const retrySummaryRuns = (ids: Id[]) =>
  startOnce(
    ids.map((run) => `summary ${run}`),
    () => service.post(`${SUMMARY}retry/`, { ids }),
    async () => (await getSummaryRuns({ p: 1, count: 100 })).results.filter(({ id }) => ids.includes(id)),
  );
