/** Imports into the warehouse, and the schedules that run several of them. */
import type { EtlColumn, EtlTaskRecord, JobLog, JobParam } from '../contracts/jobs';
import type { Id, Json } from '../contracts/widget';
import { isRecord, recordOf, safeEntries } from '../kernel/records';
import { startOnce } from '../shell/core/createOnce';
import { sendImport } from '../shell/core/sendImport';
import { http, pathOf, type Query, reading, searchedAt, service, YBI_BASE } from '../shell/core/service';
import { newestRuns } from './jobRuns';

const TASKS = `${YBI_BASE}/etl_task`;
const WAREHOUSES = `${YBI_BASE}/etl_db`;

/**
 * Both fields are optional and nothing here fills them in, so a caller must expect a page without
 * `results` or `count`.
 */
interface Page<Row> {
  results?: Row[];
  count?: number;
}

/** The service answers plainly, or with a code around the answer. */
function unwrap<Answer>(answer: unknown): Answer {
  // Only code 200 or 0 together with a `data` key counts as a wrapper: `{ code: 0, data: [1] }`
  // gives `[1]`, while `{ code: 500, data: [1] }` comes back whole. The key need only be present,
  // so `data: null` gives null. One layer is taken off, and `Answer` is a cast that checks
  // nothing.
  const isWrapped = isRecord(answer) && (answer.code === 200 || answer.code === 0) && 'data' in answer;
  return (isWrapped ? answer.data : answer) as Answer;
}

const get = async <Answer>(path: string, query?: Query) => unwrap<Answer>(await http.records(path, query));

export const getEtlTask = (query: Query) => get<Page<EtlTaskRecord>>(`${TASKS}/`, query);
export const getEtlTaskById = async (id: Id) => get<EtlTaskRecord>(TASKS + pathOf`/${id}/`);
/**
 * `mode` falls back with `??`, so a record of mode 0 is listed at `?mode=0`, and only one without
 * a mode at `?mode=0,1`.
 */
export const addEtlTask = async (record: Partial<EtlTaskRecord>) =>
  unwrap<{ id: Id }>(
    await http.post(`${TASKS}/`, record, { listedAt: searchedAt(`${TASKS}/?mode=${record.mode ?? '0,1'}`) }),
  );
export const updateEtlTask = async (id: Id, record: Partial<EtlTaskRecord>) =>
  unwrap(await http.patch(TASKS + pathOf`/${id}/`, record));

export type TaskChoice = Pick<EtlTaskRecord, 'id' | 'name' | 'mode' | 'type'>;
/** @public */
export const getEtlTaskSimp = () => get<TaskChoice[]>(`${TASKS}/simple/`);

export type TabCounts = Partial<Record<'all' | 'running' | 'success' | 'failed', unknown>>;
export const getEtlTaskTabCounts = (query: Query) => get<TabCounts>(`${TASKS}/tab_counts/`, query);

/** Asked again and again, so it never speaks up. */
const quiet = { skipErrorMessage: true };
export const getStatus = async (id: Id) =>
  unwrap<{ status?: number } | undefined>(await service.get(TASKS + pathOf`/${id}/status/`, quiet));
export const batchStatus = async (ids: Id[]) =>
  unwrap<{ id: Id; status: number }[]>(await service.post(`${TASKS}/batch_status/`, { ids }, quiet));

/**
 * Each task gets its own key, so ids 3 and 4 give "import 3" and "import 4". `runExcel` builds its
 * key in the same way; keep the two alike, or one task would go by two names.
 */
export const batchRun = (ids: Id[]) =>
  startOnce(
    ids.map((id) => `import ${id}`),
    () => http.post(`${TASKS}/batch_run/`, { ids }),
    () => newestRuns(getListTaskLog, ids),
  );
export const batchUpdate = (ids: Id[], activate: boolean) => http.post(`${TASKS}/batch_update/`, { ids, activate });
export const batchStop = (ids: Id[]) => http.post(`${TASKS}/batch_stop/`, { ids });
export const deletemany = (ids: Id[]) => http.post(`${TASKS}/deletemany/`, { ids });

/** Writes the tasks into a file, to be fetched at the address. */
export const exportTask = async (choice: { ids: Id[] }) =>
  unwrap<{ download_url?: string }>(await http.post(`${TASKS}/export/`, choice));
/** The caller tells the user about a refused file. */
export const importTask = (file: File) =>
  sendImport(
    () => service.post(`${TASKS}/import/`, formWith(file), quiet),
    () => service.get(`${TASKS}/simple/`, quiet),
  );

export interface WorkbookRun {
  file: Id;
  sheet_name?: string;
  params?: { name: string; value: string }[];
}

export const runExcel = (id: Id, param: WorkbookRun) =>
  startOnce(
    `import ${id}`,
    () => http.post(`${TASKS}/run_excel/`, { id, param }),
    () => newestRuns(getListTaskLog, [id]),
  );

export interface SourcePreview {
  /** The query as the database got it. */
  sql?: string;
  /**
   * Columns come as bare names or as records, and rows as lists or as records. `previewIn` passes
   * these forms on unchanged, so whoever shows a preview must handle each of them.
   */
  columns: (string | (Partial<EtlColumn> & Json))[];
  data: (unknown[] | Json)[];
}

/**
 * `preview_rows` and `xpath` stand after the spread, so a query can't replace them. Unlike the
 * workbook and code previews, this answer isn't checked for columns.
 */
export const sqltest = async (query: { sql: string; data_source: Id; params: JobParam[] }) =>
  unwrap<SourcePreview>(await service.post(`${TASKS}/sqltest/`, { ...query, preview_rows: 100, xpath: '' }, reading));

/** Says itself why a workbook can't be read. */
export const previewExcel = async (request: object): Promise<SourcePreview> =>
  previewIn(await service.post(`${TASKS}/preview_excel/`, request, { ...quiet, ...reading }));

export const previewCode = async (request: { file: Id; preview_rows: number; columns?: EtlColumn[] }) =>
  previewIn(await service.post(`${TASKS}/preview_code/`, request, reading));

/**
 * Finds the table at either depth. `{ code: 200, data: { columns, data } }` loses its wrapper in
 * `unwrap`; `{ data: { columns, result } }` has no code and stays whole, so the step into
 * `body.data` is needed for it.
 */
function previewIn(answer: unknown): SourcePreview {
  const body = unwrap<Json>(answer);
  const content = isRecord(body.data) && 'columns' in body.data ? body.data : body;
  // Throws the server's whole answer, not an Error, so a catcher gets the reply itself, wrapper
  // included. Both callers are async, so it reaches them as a rejected promise.
  if (!Array.isArray(content.columns)) throw answer;
  // Rows may stand under `data` or `result`. When neither is a list the preview has columns and no
  // rows, which is a valid result.
  const rows = Array.isArray(content.data) ? content.data : content.result;
  return { columns: content.columns, data: Array.isArray(rows) ? rows : [] } as SourcePreview;
}

/** The fields of one object type of an application, from key to name. */
export async function previewApp(connection: Id, type: string): Promise<Record<string, string>> {
  // `app_params` is JSON text inside the JSON body, so its contents are encoded twice.
  const request = {
    type: 5,
    preview_rows: 10,
    connection_id: connection,
    app_params: JSON.stringify({ type, columns: true }),
  };
  const answer = await service.post<unknown>(`${TASKS}/preview_app/`, request, reading);
  // Looks at the shape and not at a code: `{ data: { a: 'Name' } }` and `{ a: 'Name' }` both give
  // `{ a: 'Name' }`. A field that is itself called `data` does no harm as long as its name is
  // text.
  const fields = isRecord(answer) && isRecord(answer.data) ? answer.data : answer;
  return Object.fromEntries(safeEntries(recordOf(fields)).map(([key, name]) => [key, String(name ?? '')]));
}

export interface UploadedWorkbook {
  file: Id;
  filename: string;
  sheets: string[];
}

/** Nothing when the server took the file for no workbook. */
export async function uploadExcel(file: File): Promise<UploadedWorkbook | undefined> {
  const answer: unknown = await service.post(`${TASKS}/upload_excel/`, formWith(file));
  const reply = recordOf(answer);
  // The details may lie in `data`, in `result` or at the top; after this line `body` is the
  // innermost of these that is a record.
  const body = [reply.data, reply.result].find(isRecord) ?? reply;
  const content = recordOf(body.content);
  // The first entry that is a list wins, even an empty one, so the order decides when an answer
  // has several.
  const lists = [reply.sheet_names, reply.sheetList, body.sheet_names, body.sheetList, content.sheet_names];
  const sheets = (lists.find(Array.isArray) ?? []) as string[];
  // `find(Boolean)` also passes over empty text and 0, so `id` is undefined exactly when no
  // candidate holds a usable value.
  const id = [body.file, body.path, body.file_path, reply.file, reply.path].find(Boolean) as Id | undefined;
  // An identifier is required in any case. Beyond that, either a success code or at least one
  // sheet name will do: `{ file: 'a1', sheet_names: ['S1'] }` is accepted without a code, and `{
  // code: 500, file: 'a1' }` is not.
  if (id === undefined || (reply.code !== 200 && reply.code !== 0 && !sheets.length)) return undefined;
  return { file: id, filename: String(body.filename ?? reply.filename ?? file.name), sheets };
}

function formWith(file: File): FormData {
  const form = new FormData();
  form.append('file', file, file.name);
  return form;
}

/** The databases that receive rows. */
export const getWarehouses = () => get<{ id: Id; name: string }[]>(`${WAREHOUSES}/`);

export async function getTables(warehouse: Id): Promise<string[]> {
  const answer = await http.get<{ tables?: string[]; data?: string[] }>(WAREHOUSES + pathOf`/${warehouse}/tables/`);
  // The order matters. `{ tables }` is taken first, then `{ code: 200, data: { tables } }` through
  // `unwrap`, and only then `data` as the list itself. Were `data` tried earlier, the second form
  // would return an object in place of a list.
  return answer.tables ?? unwrap<{ tables?: string[] }>(answer).tables ?? answer.data ?? [];
}

export interface WarehouseColumn {
  name: string;
  data_type?: number;
}

export async function getColumns(warehouse: Id, table: string): Promise<WarehouseColumn[]> {
  type Answer = { coloumns?: unknown[]; columns?: unknown[] };
  const answer = await get<Answer>(WAREHOUSES + pathOf`/${warehouse}/columns/`, { table });
  const columns = answer.coloumns ?? answer.columns ?? []; // some servers spell it so
  // Gives each column a `name`: "qty" becomes `{ name: 'qty' }`, and `{ o_name: 'qty', data_type:
  // 1 }` keeps its fields and gains `name: 'qty'`.
  return columns.map((column) =>
    isRecord(column) ? { ...column, name: String(column.name ?? column.o_name) } : { name: String(column) },
  );
}

/**
 * `batchRun` and `runExcel` hand this function to `newestRuns`. They stand above it, which works
 * because they read the constant only when they are called.
 */
export const getListTaskLog = (query: Query) => get<Page<JobLog>>(`${YBI_BASE}/etl_task_log/`, query);
