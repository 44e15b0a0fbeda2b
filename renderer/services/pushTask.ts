/** Messages that carry the values of a data sheet to people, by themselves or when somebody asks. */
import type { JobLog, PushTaskRecord } from '../contracts/jobs';
import type { Id } from '../contracts/widget';
import { startOnce } from '../shell/core/createOnce';
import { http, pathOf, type Query, searchedAt, service, YBI_BASE } from '../shell/core/service';
import { newestRuns } from './jobRuns';

const TASKS = `${YBI_BASE}/push_task`;
const LOG = `${YBI_BASE}/push_task_log`;

interface Page<Row> {
  results: Row[];
  count?: number;
}

/** A saved task's id, at the top or inside `data`. */
export interface SavedTask {
  /**
   * Both places are optional, so whoever needs the id of a saved task has to look in each and cope
   * with finding neither.
   */
  id?: Id;
  data?: { id?: Id };
}

export const getPushTaskList = (query: Query) => http.records<Page<PushTaskRecord>>(`${TASKS}/`, query);
export const createPushTask = (task: object) =>
  http.post<SavedTask>(`${TASKS}/`, task, { listedAt: searchedAt(`${TASKS}/`) });
/**
 * The id goes through `pathOf` as one segment of the path, so an id such as "a/b" is sent as a%2Fb
 * and can't lead to another path.
 */
export const readPushTask = async (id: Id) => http.records<PushTaskRecord>(TASKS + pathOf`/${id}/`);
export const updatePushTask = (id: Id, change: object) => http.patch<SavedTask>(TASKS + pathOf`/${id}/`, change);
export const deleteManyPushTask = (tasks: { ids: Id[] }) => http.post(`${TASKS}/deletemany/`, tasks);

/**
 * Hands `startOnce` one key for each task, so ids 3 and 5 give "message 3" and "message 5", then
 * how to start them and how to read their newest runs. `getListTaskLog` is declared further down;
 * that works because it is read only inside a function that runs later.
 */
export const batchRun = (tasks: { ids: Id[] }) =>
  startOnce(
    tasks.ids.map((id) => `message ${id}`),
    () => http.post(`${TASKS}/batch_run/`, tasks),
    () => newestRuns(getListTaskLog, tasks.ids),
  );
/** Asked again and again, so it never speaks up. */
export const batchStatus = (tasks: { ids: Id[] }) =>
  service.post<{ id: Id; status: number }[]>(`${TASKS}/batch_status/`, tasks, { skipErrorMessage: true });
export const batchEnablePushTask = (tasks: { ids: Id[] }) => http.post(`${TASKS}/batch_enable/`, tasks);
export const batchDisablePushTask = (tasks: { ids: Id[] }) => http.post(`${TASKS}/batch_disable/`, tasks);

/**
 * `batchRun` also passes this function to `newestRuns`, so a change to its query or to the shape
 * of its page affects the starting of tasks too.
 */
export const getListTaskLog = (query: Query) => http.records<Page<JobLog>>(`${LOG}/`, query);
export const recallPushTaskLog = (id: Id) => http.post(LOG + pathOf`/${id}/recall/`);
