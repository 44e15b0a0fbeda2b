/*
 * Serves the import tasks and schedules of the sample server, with their previews, files and log.
 * A JobBook holds the tasks and calls back for each run: a schedule goes to runSequence, which
 * runs its tasks through the same book, anything else to copyRows, which reads the source, maps
 * the columns and puts a table into the store. The previews use the same readSource but write
 * nothing. Tasks, uploads and exports are kept in memory, and an upload's id is what a task later
 * names as its file_path.
 */
import type { EtlColumn, EtlTaskRecord, JobLog, TaskSequence } from '../../renderer/contracts/jobs';
import type { Id, Json } from '../../renderer/contracts/widget';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { applicationRows, fieldsOf } from '../jobs/applications';
import { imports, type StoredImport, schedules, warehouses, warehouseTables } from '../jobs/imports';
import { JobBook, ordered, type Run } from '../jobs/JobBook';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer } from '../server';
import { joinRows } from '../sources/joinRows';
import { bindSql, type Cell, type QueryResult, quoted } from '../store';
import { sheetNames, worksheetOf } from '../workbooks';

/**
 * What other code gets of these routes: with the book itself it can start a run and wait for its
 * end, while the HTTP routes answer before that.
 */
export interface EtlControl {
  tasks: JobBook<StoredImport>;
}

/**
 * A task without a status, or with 0, is idle, and only then does its last result count. A failed
 * task that runs again is therefore under running alone, and one that never ran is only under all.
 */
const TABS: Record<string, (task: StoredImport) => boolean> = {
  all: () => true,
  running: ({ status }) => status === 1 || status === 2,
  success: ({ status, last_result }) => !status && last_result === '0',
  failed: ({ status, last_result }) => !status && last_result === '-1',
};

/** Imports into the warehouse: they really copy their rows into a table there, where all else finds them. */
export function etlTaskRoutes(server: SampleServer): EtlControl {
  const { store } = server;
  const isDemo = server.seed === 'demo';
  const base = '/api/yqt/etl_task';
  // Both functions are hoisted declarations, so they can be named here before their place in the
  // text.
  const tasks: JobBook<StoredImport> = new JobBook(4700, (task, run) =>
    task.mode === 10 ? runSequence(task, run) : copyRows(task, run),
  );
  // Uploaded files by the id that keepFile gives them.
  const uploads = new Map<string, { name: string; content: Buffer }>();
  const exports = new Map<string, Partial<EtlTaskRecord>[]>();

  if (isDemo) {
    for (const table of warehouseTables) store.add(table);
    for (const task of imports(server.now).toReversed()) tasks.add(task, 1);
    // The schedules are built from the jobs in the book, so the imports have to be added before.
    for (const schedule of schedules(tasks.jobs).toReversed()) tasks.add(schedule, 1);
  }
  // Has to follow the adding of the tasks: pastRuns picks from the book, and with an empty one it
  // would find no task to describe.
  const past = isDemo ? pastRuns() : [];
  tasks.log.push(...past);
  // The first entry found is the latest run, since pastRuns goes backwards in time. A time that is
  // already set stays.
  for (const job of tasks.jobs) job.last_execute_time ??= past.find(({ task }) => task === job.id)?.end_time;

  /** Some 300 runs of the last weeks. */
  function pastRuns() {
    const random = repeatable(300);
    return Array.from({ length: 300 }, (_, place) => {
      const task = tasks.jobs[Math.floor(random() * tasks.jobs.length)]!;
      // Between 2 and 241 seconds, far below the 7500 seconds between two starts, so the made-up
      // runs don't overlap.
      const duration = 2 + Math.floor(random() * 240);
      // One run every 125 minutes back from the server's time; 300 of them reach about 26 days.
      const start = new Date(server.now.getTime() - (place + 1) * 7_500_000);
      // A task whose last result is a failure has failed in all its earlier runs; of the others'
      // runs about 6 in 100 fail.
      const isFailed = task.last_result === '-1' || random() < 0.06;
      const entry: JobLog & { organisation: number } = {
        id: tasks.newId(),
        organisation: 1,
        task: task.id,
        task_name: task.name,
        task_type: task.type,
        start_time: start.toISOString(),
        end_time: new Date(start.getTime() + duration * 1000).toISOString(),
        duration,
        count: 0,
        type: random() < 0.1 ? 1 : 0,
        status: isFailed ? -1 : 0,
        note: isFailed ? '数据库没有应答：连接超时' : '',
      };
      return entry;
    });
  }

  /** Earlier runs have copied as many rows as one would today. They are counted when somebody first looks. */
  async function countPastRuns(): Promise<void> {
    for (const task of tasks.jobs) {
      // Failed runs keep their count of 0.
      const own = past.filter((run) => run.task === task.id && run.status === 0);
      if (!own.length) continue;
      // A schedule counts the tasks that it still finds, an import the rows of its source. Both
      // come from async functions, so a source that can't be read or a broken schedule_config ends
      // in the catch and counts as 0, and the log can still be shown.
      const { length } = await (task.mode === 10 ? tasksIn(task) : readSource(task).then(({ data }) => data)).catch(
        () => [],
      );
      for (const run of own) run.count = length;
    }
  }
  // Keeps the promise, not just a mark that counting is done, so requests that arrive during the
  // count wait for the same one.
  let counted: Promise<void> | undefined;

  /** The tasks that a schedule runs one after the other. */
  const orderOf = ({ schedule_config: stored }: StoredImport): Id[] =>
    ((typeof stored === 'string' ? JSON.parse(stored) : stored) as TaskSequence).order ?? [];
  // Ids are compared as text, because a stored order may hold strings or numbers. The order is
  // kept, and an id without a task in the same organisation drops out; runSequence notices this by
  // the difference in length.
  const tasksIn = async (schedule: StoredImport): Promise<StoredImport[]> =>
    orderOf(schedule).flatMap(
      (id) => tasks.of(schedule.organisation).find((task) => String(task.id) === String(id)) ?? [],
    );

  async function runSequence(schedule: StoredImport, { isStopped }: Run) {
    const found = await tasksIn(schedule);
    // One after the other, with a look before each whether the schedule was stopped. A task that
    // fails doesn't keep the next ones from running.
    for (const task of found) if (!isStopped()) await tasks.run(task, 0);
    // Checked after the loop, so that the error can name all the failed tasks. Failures are told
    // before missing tasks.
    const failed = found.filter(({ last_result }) => last_result === '-1');
    if (failed.length) throw new Error(`执行失败：${failed.map(({ name }) => name).join('、')}`);
    // With three ids in the order and one task removed, found has 2 and gone is 1: the two have
    // run, yet the schedule ends with an error that says so.
    const gone = orderOf(schedule).length - found.length;
    if (gone) throw new Error(`其中 ${gone} 个任务已被删除`);
    return { count: found.length, note: `${found.length} 个任务` };
  }

  /** The rows of an import's source under the names of the source. */
  async function readSource(task: Partial<StoredImport>, limit?: number): Promise<QueryResult & { sql?: string }> {
    const { type, organisation = 1, sql_model, excels, app_params = {} } = task;
    if (type === 1 || type === 21) {
      // Connection 3 plays a database that doesn't answer, so that pages can show this failure.
      if (String(task.data_source) === '3') throw new RefusedRequest(400, '数据库没有应答：连接超时');
      if (!task.data_source || !sql_model?.sql.trim()) throw new RefusedRequest(400, '请选择连接并填写 SQL');
      const params = sql_model.params.map((param) => ({ ...param, note: '' }));
      const select = bindSql(sql_model.sql.trim().replace(/;$/, ''), params);
      // A copy passes no limit and gets all rows; only the previews set one. The sql goes along
      // because the answer of sqltest includes it.
      return { ...(await store.run(organisation, select, { rows: limit })), sql: select.sql };
    }
    if (type === 2) {
      const { file_path, sheet_name = '', header_line = 1, start_line = 'A' } = excels ?? {};
      // The path 'sample' stands for the built-in table; others are ids of uploads.
      const read =
        file_path === 'sample'
          ? SAMPLE_BUDGET
          : worksheetOf(uploads.get(String(file_path))?.content, sheet_name, header_line, start_line);
      // Unpivoting comes before filtering, so conditions can refer to the new columns variable and
      // value. The limit isn't used for files: preview_excel cuts the rows itself.
      const rows = excels?.transposition ? unpivoted(read, excels.cToR ?? []) : read;
      return filtered(organisation, rows, excels?.field_filter && excels.filter_config_data);
    }
    if (type === 4) {
      // The same select for each task of this type, whatever else the task holds.
      const stock = 'select 仓库, 产品, 库存 from 库存快照';
      return store.run(organisation, { sql: stock, values: [] }, { rows: limit });
    }
    if (type === 3) {
      // The source takes its columns from the task's own mapping, so no mapped field can be
      // missing here.
      const names = (task.columns ?? []).map(({ o_name }) => o_name);
      return { columns: names, data: applicationRows(names) };
    }
    const { type: kind, method, fields, filters } = app_params as Json & { fields?: string[] };
    // Without chosen fields all fields of the method are read, or those of the type if there is no
    // method.
    const columns = fields?.length ? fields : Object.keys(fieldsOf(method ?? kind));
    return filtered(organisation, { columns, data: applicationRows(columns) }, Array.isArray(filters) && filters);
  }

  /** The rows that keep the conditions, which are those of the pages. */
  async function filtered(organisation: number, rows: QueryResult, conditions: unknown): Promise<QueryResult> {
    if (!conditions) return rows;
    const { sql, values } = store.where(conditions);
    // The rows travel as one JSON text, from which json_each makes a row for each inner array. For
    // 门店 and 预算, '$[0]' reads the first and '$[1]' the second, so the conditions can use the
    // column names.
    const columns = rows.columns.map((name, place) => `json_extract(value, '$[${place}]') as ${quoted(name)}`);
    const source = `select ${columns.join()} from json_each(?)`;
    // The placeholder of json_each stands before those of the conditions, so the data has to be
    // the first value.
    const select = { sql: `select * from (${source}) where ${sql}`, values: [JSON.stringify(rows.data), ...values] };
    return { ...rows, ...(await store.run(organisation, select)) };
  }

  async function copyRows(task: StoredImport, { writes }: Run) {
    const { columns: read, data } = await readSource(task);
    const { columns = [], sheet_name: name = '', sheet_type, organisation, update_type, primary_key = '' } = task;
    // A column without a target name is not imported.
    const wanted = columns.filter((column) => column.name);
    if (!name || !wanted.length) throw new Error('没有目标表或字段映射');
    const places = wanted.map(({ o_name }) => read.indexOf(o_name));
    // Columns with produce_type 4 take an entered or default value and may be absent from the
    // source. Any other missing field stops the import before something is written.
    const lost = wanted.find(({ produce_type }, place) => produce_type !== 4 && places[place] === -1);
    if (lost) throw new Error(`源数据中没有字段“${lost.o_name}”`);
    // After the check above a negative place can only belong to a column with a fixed value. A
    // cell missing from a short row becomes null.
    const rows = data.map((row) =>
      places.map((place, column) => (place < 0 ? (wanted[column]?.default_value ?? '') : (row[place] ?? null))),
    );
    // Up to here the import has only read. A stopped import must leave no table behind, so changes
    // to the store belong after this line.
    await writes();
    // Looked up after the wait, during which another import may have written the same table.
    const known = tableNamed(organisation, name);
    const keys = primary_key.split(',').filter(Boolean);
    const names = wanted.map((column) => column.name);
    // Merging needs all three: an update type other than 0, a table that exists and at least one
    // key column. Otherwise stored stays undefined and the new rows replace the old.
    const stored =
      update_type && known && keys.length
        ? await store.run(organisation, { sql: `select * from ${quoted(name)}`, values: [] })
        : undefined;
    const added = { columns: names, data: rows };
    // A table that was there before keeps its columns, also those that nothing is mapped to.
    const kept = stored || sheet_type === 1 ? (known?.columns ?? []) : [];
    // Old columns come first in their old order, then the new ones; the set keeps a name that is
    // in both from appearing twice.
    const titles = [...new Set([...kept.map((column) => column.name), ...names])];
    // For a replacement the new rows also take the place of the stored ones, with update type 0.
    const table = joinRows(titles, stored ?? added, added, { update_type: stored ? 2 : 0, primary_key });
    // A known table keeps its id, so whatever refers to it still finds it. The first new table
    // gets 131, the next 132 if that is the highest.
    const id = known?.id ?? Math.max(130, ...warehouseIds(organisation)) + 1;
    // The mapping of the task decides over the type of the existing column, a column without a
    // type gets 3, and 4 is stored as 2.
    const typeOf = (title: string) => {
      const { data_type: type = 3 } = [...wanted, ...(known?.columns ?? [])].find((one) => one.name === title) ?? {};
      return type === 4 ? 2 : type;
    };
    store.add({
      id,
      name,
      folder: '数据仓库',
      organisation,
      columns: titles.map((title) => ({
        name: title,
        data_type: typeOf(title),
        axis_type: typeOf(title) === 2 ? 2 : 1,
      })),
      rows: () => table,
    });
    // Counts the rows copied, not those in the table, which may be more after a merge.
    return { count: rows.length, note: '' };
  }

  // Warehouse tables are told from the store's other tables by their id alone, from 131 to 199. A
  // table outside this range is neither listed nor found by name.
  const warehouse = (organisation: number) => store.tables(organisation).filter(({ id }) => id > 130 && id < 200);
  const warehouseIds = (organisation: number) => warehouse(organisation).map(({ id }) => id);
  const tableNamed = (organisation: number, name: string) =>
    warehouse(organisation).find((table) => table.name === name);

  const matches = (task: StoredImport, query: Record<string, string>): boolean => {
    // Without a mode only 0 and 1 are listed, and a task that has none counts as 0. Schedules,
    // with mode 10, appear only when the query asks for them.
    const { mode = '0,1', type, app_type, exclude_type, search, activate, refresh_type } = query;
    return (
      mode.split(',').includes(String(task.mode ?? 0)) &&
      (!type || String(task.type) === type) &&
      (!app_type || String(task.app_type) === app_type) &&
      String(task.type) !== exclude_type &&
      (!search || task.name.toLowerCase().includes(search.toLowerCase())) &&
      (!activate || String(Boolean(task.activate)) === activate) &&
      (!refresh_type || String(task.refresh_type) === refresh_type)
    );
  };
  const found = ({ query, organisationId }: SampleRequest) =>
    tasks.of(organisationId).filter((task) => matches(task, query));

  server.get(`${base}/`, (request) => {
    const { tab = 'all', ordering } = request.query;
    // An unknown tab filters nothing and gives the same as all.
    return page(ordered(found(request).filter(TABS[tab] ?? (() => true)), ordering), request.query);
  });
  // Uses the same filters as the list but ignores its tab, so each number fits the list that its
  // tab would open.
  server.get(`${base}/tab_counts/`, (request) =>
    Object.fromEntries(Object.entries(TABS).map(([tab, belongs]) => [tab, found(request).filter(belongs).length])),
  );
  server.get(`${base}/simple/`, ({ organisationId }) =>
    tasks.of(organisationId).map(({ id, name, mode, type }) => ({ id, name, mode, type })),
  );
  // Stands after tab_counts and simple, which would otherwise be taken for ids, since the first
  // route that fits an address answers.
  server.get(`${base}/:id/`, (request) => ({ code: 200, data: shown(tasks.find(request, request.params.id)) }));
  server.get(`${base}/:id/status/`, (request) => ({ status: tasks.find(request, request.params.id).status }));
  const shown = ({ organisation: _own, ...task }: StoredImport) => task;
  server.post(`${base}/`, ({ body, organisationId }) => ({ id: tasks.add(body, organisationId).id }));
  server.route('PATCH', `${base}/:id/`, (request) => {
    const task = tasks.find(request, request.params.id);
    // Id and organisation come after the body, so an edit can neither renumber a task nor move it
    // to another organisation.
    Object.assign(task, request.body, { id: task.id, organisation: task.organisation });
    return shown(task);
  });

  server.post(`${base}/batch_run/`, (request) => {
    // The runs are not awaited: the answer goes out at once, and pages follow the progress through
    // the status routes.
    for (const task of tasks.named(request)) void tasks.run(task);
    return {};
  });
  /** With a schedule ends the task that it is at. */
  const stop = async (task: StoredImport) => {
    // Noted before the stop, which may change the status. The tasks of a schedule that is not
    // running are left alone, as they may be running on their own.
    const isRunning = Boolean(task.status);
    tasks.stop(task);
    if (isRunning && task.mode === 10) for (const inner of await tasksIn(task)) tasks.stop(inner);
  };
  server.post(`${base}/batch_stop/`, async (request) => {
    for (const task of tasks.named(request)) await stop(task);
    return {};
  });
  server.post(`${base}/batch_update/`, (request) => {
    for (const task of tasks.named(request)) task.activate = Boolean(request.body.activate);
    return {};
  });
  server.post(`${base}/batch_status/`, (request) => tasks.named(request).map(({ id, status = 0 }) => ({ id, status })));
  server.post(`${base}/deletemany/`, (request) => {
    const named = tasks.named(request);
    // One running task refuses the whole request, so either all named tasks go or none.
    if (named.some(({ status }) => status)) return reply(400, { detail: '任务正在执行，不能删除' });
    tasks.remove(named);
    return {};
  });

  server.post(`${base}/export/`, (request) => {
    const name = `${tasks.newId()}.etl`;
    // Only an explicit false leaves the connection out.
    const withSource = request.body.with_source !== false;
    exports.set(
      name,
      tasks.named(request).map(({ id: _id, status: _status, data_source, ...task }) => ({
        ...shown(task as StoredImport),
        ...(withSource && { data_source }),
      })),
    );
    return { download_url: `/media/etl/${name}` };
  });
  server.get('/media/etl/:name', ({ params: { name = '' } }) => {
    const stored = exports.get(name);
    const headers = { 'content-disposition': `attachment; filename="${name}"` };
    return stored ? reply(200, JSON.stringify({ tasks: stored }), headers) : notFound();
  });
  server.post(`${base}/import/`, ({ files: [file], organisationId }) => {
    let read: { tasks?: object[] };
    try {
      // A missing file becomes an empty text, which JSON.parse refuses, so it gets the same answer
      // as a file with other content.
      read = JSON.parse(file?.content.toString() ?? '');
    } catch {
      return reply(400, { detail: '不是任务文件' });
    }
    if (!Array.isArray(read.tasks)) return reply(400, { detail: '不是任务文件' });
    // Imported tasks arrive switched off, whatever the file says, and get ids of their own from
    // the book.
    for (const task of read.tasks) tasks.add({ ...task, activate: false }, organisationId);
    return {};
  });

  const keepFile = ({ files: [file] }: SampleRequest) => {
    if (!file) throw new RefusedRequest(400, '没有文件');
    // Stored as text, because readSource looks the file up with String(file_path).
    const id = String(tasks.newId());
    uploads.set(id, file);
    return { id, file };
  };
  server.post('/api/yqt/file/', (request) => ({ id: keepFile(request).id }));
  server.post(`${base}/upload_excel/`, (request) => {
    const { id, file } = keepFile(request);
    return { code: 200, data: { file: id, filename: file.name, sheet_names: sheetNames(file.content) } };
  });
  server.post(`${base}/run_excel/`, (request) => {
    const task = tasks.find(request, request.body.id);
    const { file, sheet_name, params = [] } = request.body.param as { file: Id; sheet_name: string; params?: Json[] };
    // The value entered for this run, or else the one the column had.
    const enteredFor = (column: EtlColumn) =>
      params.find(({ name }) => name === column.o_name)?.value ?? column.default_value;
    // File, sheet and values are saved on the task before it starts, because the run reads them
    // from there. They stay for later runs too.
    task.excels = { ...task.excels, file_path: file, sheet_name };
    task.columns = task.columns?.map((column) =>
      column.produce_type === 4 ? { ...column, default_value: String(enteredFor(column) ?? '') } : column,
    );
    void tasks.run(task);
    return {};
  });

  // Turns a result into what the previews show: columns numbered from 1, with types guessed from
  // the data. Further fields such as sql pass through.
  const described = ({ columns, data, ...rest }: QueryResult & { sql?: string; isDate?: boolean[] }) => ({
    ...rest,
    columns: columns.map((name, place) => ({
      id: place + 1,
      o_name: name,
      name,
      data_type: typeIn(data, place, rest.isDate),
    })),
    data,
  });
  server.post(`${base}/sqltest/`, async (request) => {
    const { body, organisationId } = request;
    const { sql, params = [], data_source } = body as { sql: string; params?: []; data_source: Id };
    // Checked before the statement is run, so a refused caller gets neither rows nor a database
    // error.
    if (!server.areas.permissions.mayUse(request, 'data_source', data_source)) {
      return reply(403, { detail: '没有使用该数据库连接的权限' });
    }
    const task = { type: 1, organisation: organisationId, data_source, sql_model: { sql, params } };
    // A missing, zero or unreadable number of rows means 100.
    return described(await readSource(task, Number(body.preview_rows) || 100));
  });
  server.post(`${base}/preview_excel/`, async ({ body, organisationId }) => {
    const {
      melt_config,
      app_params,
      columns = [],
    } = body as {
      melt_config?: { enable: boolean; id_vars: string[] };
      app_params?: { filters?: unknown };
      columns?: EtlColumn[];
    };
    // Brings the names that the dialog sends into the form that a stored task has, so the preview
    // reads the file just as the import will.
    const excels = {
      file_path: body.file as Id,
      sheet_name: String(body.sheet_name),
      header_line: Number(body.header),
      start_line: String(body.start_col),
      transposition: melt_config?.enable,
      cToR: melt_config?.id_vars,
      field_filter: Boolean(app_params?.filters),
      filter_config_data: app_params?.filters,
    };
    // The types are guessed here from the full result, before it is cut to the rows shown.
    const read = described(await readSource({ type: 2, organisation: organisationId, excels }));
    // Columns with entered values are put at the end of the list, and their values at the end of
    // each row below, so places and cells agree.
    const extended = columns.map(({ o_name, data_type }) => ({ o_name, name: o_name, data_type, produce_type: 4 }));
    const data = read.data
      .slice(0, Number(body.preview_rows) || 10)
      .map((row) => [...row, ...columns.map(({ default_value = '' }) => default_value)]);
    return { code: 200, data: { columns: [...read.columns, ...extended], data } };
  });
  server.post(`${base}/preview_code/`, async ({ body, organisationId }) =>
    described(await readSource({ type: 4, organisation: organisationId }, Number(body.preview_rows) || 10)),
  );
  server.post(`${base}/preview_app/`, ({ body }) => ({ data: fieldsOf(JSON.parse(String(body.app_params)).type) }));

  server.get('/api/yqt/etl_db/', () => (isDemo ? warehouses : []));
  // Connection 1 is the warehouse itself and lists the tables that imports have written; the
  // others give fixed names.
  server.get('/api/yqt/etl_db/:id/tables/', ({ params, organisationId }) => ({
    tables: params.id === '1' ? warehouse(organisationId).map(({ name }) => name) : ['归档_2025', '归档_2024'],
  }));
  server.get('/api/yqt/etl_db/:id/columns/', ({ params, query, organisationId }) => ({
    coloumns:
      params.id === '1'
        ? (tableNamed(organisationId, query.table ?? '')?.columns ?? [])
        : [{ name: '编号', data_type: 3 }],
  }));

  server.get('/api/yqt/etl_task_log/', async (request) => {
    // The count is made at the first look and is awaited before the answer, so no page sees
    // earlier runs with 0 rows that are still to be counted.
    counted ??= countPastRuns();
    await counted;
    return tasks.runs(request);
  });
  return { tasks };
}

function typeIn(rows: Cell[][], place: number, isDate?: boolean[]): 1 | 2 | 3 {
  // A column marked as a date wins over what its values look like.
  if (isDate?.[place]) return 1;
  // Looks at the first 50 rows and skips empty cells. The values 120000 and 260000 give 2; one
  // text among them, or no value at all, gives 3.
  const values = rows.slice(0, 50).flatMap((row) => row[place] ?? []);
  return values.length && values.every((value) => typeof value === 'number') ? 2 : 3;
}

/**
 * Two rows, so an import that takes them as they are counts 2.
 */
const SAMPLE_BUDGET: QueryResult = {
  columns: ['门店', '预算'],
  data: [
    ['昆明南屏店', 120_000],
    ['上海徐汇店', 260_000],
  ],
};

/** The columns that are not kept become two: their name and their value. */
function unpivoted({ columns, data }: QueryResult, kept: string[]): QueryResult {
  // Works with places instead of names, so that each cell can be taken from its row directly. With
  // 门店 kept, the row 昆明南屏店, 120000 becomes 昆明南屏店, 预算, 120000. Every row yields as many rows as
  // there are moving columns, and none if all are kept.
  const places = columns.map((_, place) => place);
  const staying = places.filter((place) => kept.includes(columns[place]!));
  const moving = places.filter((place) => !staying.includes(place));
  return {
    columns: [...staying.map((place) => columns[place]!), 'variable', 'value'],
    data: data.flatMap((row) =>
      moving.map((place) => [...staying.map((own) => row[own] ?? null), columns[place]!, row[place] ?? null]),
    ),
  };
}
