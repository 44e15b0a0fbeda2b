/*
 * Registers the HTTP routes for editing, publishing, deploying and running pipelines, and hands
 * back a function that starts the runs that are due. The handlers share one book of records and
 * change its entries in place. A draft is copied into a version by publishing, a deployment points
 * an environment at a version, and a run reads the sources of that version. New runs and versions
 * go to the front of their lists, and several lookups rely on finding the newest first. Requests
 * from outside the demo organisation get empty lists or a refusal.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Job } from '../../renderer/contracts/jobs';
import type { Environment, PipelineRun, PipelineSource, SourceState } from '../../renderer/contracts/pipelines';
import type { Id } from '../../renderer/contracts/widget';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import { applicationRows } from '../jobs/applications';
import { pipelineBook } from '../jobs/pipelines';
import { pipelineSchedule } from '../jobs/schedule';
import type { SampleServer } from '../server';
import { quoted } from '../store';

/**
 * A run stays open at least this long once its sources are read, which leaves time to watch or
 * cancel it.
 */
const RUNNING_MS = 4000;
/** What a pipeline makes of a table is called "ods_" and the table's name. */
const resourceOf = (asset: string) => asset.replace(/^ods_/, '');

/** Pipelines with versions in two environments; a run reads the tables of the version that is deployed there. */
export function pipelineRoutes(server: SampleServer): { runDue(isDue: (job: Job) => boolean): void } {
  const { store } = server;
  const book = pipelineBook(server.now);
  const isDemo = ({ organisationId }: SampleRequest) => server.seed === 'demo' && organisationId === 1;
  const base = '/api/yqt/pipeline';
  // One counter serves pipelines, versions, deployments, runs, states and assets. The first new id
  // is 9001, so entries that the book starts with must keep clear of the numbers above 9000.
  let lastId = 9000;
  const newId = () => {
    lastId += 1;
    return lastId;
  };
  const now = () => new Date().toISOString();

  const find = (request: SampleRequest) => {
    // Route parameters are text, hence the comparison as strings. Outside the demo the result is
    // false, which ends in the same 404 as an unknown id.
    const found = isDemo(request) && book.pipelines.find(({ id }) => String(id) === request.params.id);
    if (!found) throw new RefusedRequest(404, '管道不存在');
    return found;
  };
  const runOf = (request: SampleRequest) => {
    const found = isDemo(request) && book.runs.find(({ id }) => String(id) === request.params.id);
    if (!found) throw new RefusedRequest(404, '运行记录不存在');
    return found;
  };
  const sourceOf = (request: SampleRequest): PipelineSource => {
    const { source_key } = request.body;
    // Looks in the draft, not in a published version, so a source can be explored as soon as it is
    // saved.
    const found = find(request).draft_config?.sources?.find((source) => source.source_key === source_key);
    if (!found) throw new RefusedRequest(400, '请先保存数据源');
    return found;
  };
  const shown = ({ config: _config, ...version }: (typeof book.versions)[number]) => version;

  server.get(`${base}/`, (request) => (isDemo(request) ? { results: book.pipelines } : { results: [] }));
  server.get(`${base}/:id/`, find);
  server.post(`${base}/`, (request) => {
    if (!isDemo(request)) return reply(403, {});
    // The body may replace the empty name, but id, status and update_time come after it and win
    // over whatever the client sends.
    const pipeline = { name: '', ...request.body, id: newId(), status: 'draft', update_time: now() };
    book.pipelines.unshift(pipeline);
    return { id: pipeline.id };
  });
  server.route('PATCH', `${base}/:id/`, (request) => {
    const pipeline = find(request);
    // Changes the entry in the book itself. The merge is shallow: a draft_config in the body
    // replaces the old one whole, so a client has to send all its sources.
    return Object.assign(pipeline, request.body, { id: pipeline.id, update_time: now() });
  });
  server.get(`${base}/:id/versions/`, (request) => {
    const { id } = find(request);
    return book.versions.filter((version) => version.pipeline_definition === id).map(shown);
  });
  server.get(`${base}/:id/deployments/`, (request) => {
    const { id } = find(request);
    return book.deployments.filter((deployment) => deployment.pipeline_definition === id);
  });

  server.post(`${base}/:id/validate/`, (request) => {
    const { draft_config } = find(request);
    const errors = (draft_config?.sources ?? []).flatMap(({ resource, source_key }) =>
      resource ? [] : [`${source_key} 没有资源`],
    );
    return { valid: errors.length === 0, errors };
  });
  server.post(`${base}/:id/publish/`, (request) => {
    const pipeline = find(request);
    // Collected before the new version is added, so two existing versions give the new one number
    // 3.
    const own = book.versions.filter((version) => version.pipeline_definition === pipeline.id);
    // Keeps at most one version of a pipeline published. Superseded ones stay in the book and can
    // still be deployed.
    for (const version of own) if (version.status === 'published') version.status = 'superseded';
    // The config is cloned so that the version shares no objects with the draft, and later edits
    // can't reach what is deployed.
    book.versions.unshift({
      id: newId(),
      pipeline_definition: pipeline.id,
      number: own.length + 1,
      status: 'published',
      created_by: request.account.name,
      create_time: now(),
      config: structuredClone(pipeline.draft_config),
    });
    pipeline.status = 'published';
    return {};
  });
  // Serves deploy and rollback alike, since both just name the version that an environment should
  // use from now on.
  const deploy = (request: SampleRequest) => {
    const pipeline = find(request);
    const { id } = pipeline;
    const { environment, version } = request.body as { environment: Environment; version: Id };
    // The version has to belong to this pipeline. Its id may arrive as a number or as text.
    const wanted = book.versions.find((one) => String(one.id) === String(version) && one.pipeline_definition === id);
    if (!wanted) return reply(400, { detail: '版本不存在' });
    // There is one deployment per pipeline and environment. Deploying again moves its
    // active_version instead of adding a second entry, which the lookup in run would never reach.
    const known = book.deployments.find((one) => one.environment === environment && one.pipeline_definition === id);
    if (known) Object.assign(known, { active_version: wanted.id, update_time: now() });
    else {
      book.deployments.push({
        id: newId(),
        environment,
        pipeline_definition: id,
        active_version: wanted.id,
        update_time: now(),
      });
    }
    pipeline.enabled = true;
    return {};
  };
  server.post(`${base}/:id/deploy/`, deploy);
  server.post(`${base}/:id/rollback/`, deploy);

  const countOf = async (resource: string): Promise<number> => {
    const { data } = await store.run(1, { sql: `select count(*) from ${quoted(resource)}`, values: [] });
    return Number(data[0]?.[0]);
  };
  /** Earlier runs have read as many rows as one would today. They are counted when somebody first looks. */
  async function countPastRuns(): Promise<void> {
    // Picked before the first await, so a run that succeeds while the counting goes on keeps the
    // rows it counted itself.
    const past = book.runs.filter(({ status }) => status === 'succeeded');
    // The set has each table counted once, even if several assets were made from it.
    const resources = new Set(book.assets.map(({ name }) => resourceOf(name)));
    const rows = new Map<string, number>();
    for (const resource of resources) rows.set(resource, await countOf(resource));
    for (const asset of book.assets) asset.rows = rows.get(resourceOf(asset.name));
    for (const run of past) {
      const { config } = book.versions.find(({ id }) => id === run.pipeline_version) ?? {};
      // A source without an enabled flag counts as enabled. With tables of 120 and 30 rows and a
      // third source switched off, the run gets 150. A resource that no asset stands for adds 0.
      const read = (config?.sources ?? []).filter(({ enabled }) => enabled !== false);
      run.rows = read.reduce((sum, { resource }) => sum + (rows.get(resource) ?? 0), 0);
    }
  }
  // Holds the promise and not a flag, so callers that arrive during the counting wait for the same
  // one instead of starting another.
  let counted: Promise<void> | undefined;
  const withRows = async <Entry>(request: SampleRequest, entries: Entry[]): Promise<Entry[]> => {
    if (!isDemo(request)) return [];
    counted ??= countPastRuns();
    await counted;
    return entries;
  };

  /** Reads every source of the deployed version, and ends with the clock. */
  async function run(task_id: number, environment: Environment): Promise<void> {
    // The version is settled here, at the start. A deployment made while the run is going on
    // doesn't change what it reads.
    const deployment = book.deployments.find(
      (one) => one.environment === environment && one.pipeline_definition === task_id,
    );
    const version = book.versions.find(({ id }) => id === deployment?.active_version);
    // Refused before an entry is made, so such a request leaves no trace in the list of runs.
    if (!version) throw new RefusedRequest(400, '这个环境还没有部署版本');
    const entry: PipelineRun = {
      id: newId(),
      task_id,
      environment,
      status: 'running',
      pipeline_version: version.id,
      started_at: now(),
    };
    // Added before anything is awaited, so once run resolves the new entry is already at the
    // front. The resolve route and runDue build on that.
    book.runs.unshift(entry);
    // Not awaited: the caller gets its answer while the run is still going, and learns the outcome
    // from the entry later.
    void (async () => {
      // The old counts have to come first. Made later, they would write over the asset rows that
      // keepState sets.
      counted ??= countPastRuns();
      await counted;
      let rows = 0;
      let error = '';
      const states: (() => void)[] = [];
      for (const source of version.config?.sources ?? []) {
        if (source.enabled === false) continue;
        // A failure becomes a value, so the sources after it are still read. With 40 rows, a
        // failure and then 5 rows, the run ends as failed with 45 rows. If several fail, the
        // message of the last one is kept.
        const count = await extracted(source).catch((failure: Error) => failure);
        if (count instanceof Error) error = count.message;
        else rows += count;
        // Put off until the wait is over, so a cancelled run leaves neither source states nor
        // assets behind.
        states.push(() => keepState(entry, source, count));
      }
      // With ref false the timer doesn't keep the process alive by itself.
      await wait(RUNNING_MS, undefined, { ref: false });
      // The run may have been cancelled meanwhile. Going on would overwrite the status, end time
      // and reason that the cancel route has set.
      if (entry.status !== 'running') return;
      for (const keep of states) keep();
      // Spreading an empty error adds nothing, so a successful run has no error field.
      Object.assign(entry, {
        status: error ? 'failed' : 'succeeded',
        rows,
        finished_at: now(),
        ...(error && { error }),
      });
    })();
  }
  /** How many rows a source gives, if it still has all that is wanted of it. */
  async function extracted(source: PipelineSource): Promise<number> {
    const { columns, data } = await read(source);
    // Names the first chosen field that is missing, in the order of selected_fields. A source
    // without selected_fields has nothing to lose and passes.
    const lost = source.selected_fields?.find((name) => !columns.includes(name));
    if (lost !== undefined) throw new Error(`源表结构已变化：缺少列“${lost}”`);
    return data.length;
  }
  /** How far a source has come with a run, and the table that it has filled. */
  function keepState(entry: PipelineRun, { source_key, resource }: PipelineSource, count: number | Error): void {
    const last_error = count instanceof Error ? count.message : undefined;
    const { task_id: pipeline_definition, pipeline_version, environment = 'test' } = entry;
    // These four fields are both the key of a state and the start of a new one. As the version is
    // among them, the first run of a newly deployed version begins a fresh state.
    const own = { pipeline_definition, pipeline_version, environment, source_key };
    const names = Object.keys(own) as (keyof typeof own)[];
    const known = book.states.find((one) => names.every((name) => one[name] === own[name]));
    const state: SourceState = known ?? { id: newId(), ...own };
    if (!known) book.states.unshift(state);
    // Written after a failure as well. On success last_error is undefined and wipes the message of
    // an earlier run.
    Object.assign(state, { resource, last_error, last_run_at: now() });
    // After a failure the last successful batch and the asset stay as they were.
    if (count instanceof Error) return;
    state.last_successful_batch_id = `batch-${entry.id}`;
    const name = `ods_${resource}`;
    // The key has no environment, so runs in both environments fill the same asset. The prefix is
    // the one that resourceOf takes off again.
    const asset = book.assets.find((one) => one.name === name && one.pipeline_definition === pipeline_definition);
    const filled = { rows: count, update_time: now() };
    if (asset) Object.assign(asset, filled);
    else book.assets.unshift({ id: newId(), pipeline_definition, name, layer: 'ODS', status: 'active', ...filled });
  }
  server.post(`${base}/:id/run/`, async (request) => {
    await run(find(request).id, request.body.environment as Environment);
    return {};
  });

  // The columns of an external source, whichever resource it names. Choosing any other field from
  // one makes extracted fail.
  const FEED = ['tracking_no', 'status', 'arrival_date'];
  const read = async ({ resource, source_type }: PipelineSource, rows?: number) =>
    source_type === 'external_connection'
      ? { columns: FEED, data: applicationRows(FEED) }
      : await store.run(1, { sql: `select * from ${quoted(resource)}`, values: [] }, { rows });
  const schemaOf = async (request: SampleRequest) => {
    // A copy, because the next line may change the resource. This way a table can be tried out
    // under a saved source_key without touching the draft.
    const source = { ...sourceOf(request) };
    if (request.body.resource) source.resource = String(request.body.resource);
    const { columns, data } = await read(source, 20);
    // The type is judged by the first row alone: 7 gives number, while text, null or a table
    // without rows gives text.
    const fields = columns.map((name, place) => ({
      name,
      type: typeof data[0]?.[place] === 'number' ? 'number' : 'text',
    }));
    return { columns, data, schema: { schema_hash: `hash-${source.resource}-${columns.length}`, fields } };
  };
  server.post(`${base}/:id/preview/`, async (request) => {
    const { columns, data, schema } = await schemaOf(request);
    // A limit that is missing, 0 or not a number becomes 20. The cut is needed here because read
    // ignores its row count for external sources.
    return { columns, data: data.slice(0, Number(request.body.limit) || 20), schema };
  });
  server.post(`${base}/:id/resources/`, (request) => {
    const { source_type } = sourceOf(request);
    if (source_type === 'external_connection') {
      return { resources: [{ resource: 'tracking', resource_kind: 'endpoint' }, { resource: 'orders' }] };
    }
    const tables = store.tables(1).map(({ name }) => name);
    return {
      resources: tables.map((table) => ({
        resource: table,
        resource_kind: 'table',
        catalog: '',
        schema: 'business',
        table,
      })),
    };
  });
  server.post(`${base}/:id/schema/`, async (request) => ({ schema: (await schemaOf(request)).schema }));

  const runs = '/api/yqt/pipeline_run';
  server.get(`${runs}/`, (request) => withRows(request, book.runs));
  server.get(`${runs}/:id/stages/`, (request) => {
    const { status, rows, started_at, finished_at } = runOf(request);
    const isOver = status === 'succeeded';
    // Stages aren't stored but worked out from the run. A failed run shows failed, pending,
    // pending; a successful one shows three successes, each with the total rows.
    return ['extract', 'load', 'check'].map((name, place) => ({
      id: place + 1,
      name,
      status: isOver ? 'succeeded' : place === 0 ? status : 'pending',
      rows: isOver ? rows : undefined,
      started_at: isOver || place === 0 ? started_at : undefined,
      finished_at: isOver ? finished_at : undefined,
    }));
  });
  server.get(`${runs}/:id/events/`, (request) => {
    const { status, started_at, finished_at, error } = runOf(request);
    // Built from the run's own times: the end appears once finished_at is set, and an unknown run
    // gets a warning instead of a known outcome.
    return [
      { id: 1, time: started_at, level: 'info', message: '开始运行' },
      ...(finished_at
        ? [{ id: 2, time: finished_at, level: error ? 'error' : 'info', message: error ?? '运行结束' }]
        : []),
      ...(status === 'unknown'
        ? [{ id: 3, time: started_at, level: 'warning', message: '与执行节点失去联系，结果未知' }]
        : []),
    ];
  });
  server.post(`${runs}/:id/cancel/`, (request) => {
    const entry = runOf(request);
    // Changing the status is all it takes to stop a run, as its background part checks for
    // 'running' before it writes anything.
    if (entry.status !== 'running') return reply(400, { detail: '运行已经结束' });
    return Object.assign(entry, { status: 'cancelled', finished_at: now(), error: String(request.body.reason ?? '') });
  });
  server.post(`${runs}/:id/retry/`, async (request) => {
    const { task_id, environment = 'test' } = runOf(request);
    // Starts a separate run and leaves the old entry alone. It reads the version deployed now,
    // which may differ from the one that the old run used.
    await run(Number(task_id), environment);
    return {};
  });
  server.post(`${runs}/:id/resolve/`, async (request) => {
    const entry = runOf(request);
    if (entry.status !== 'unknown') return reply(400, { detail: '结果已经确定' });
    const { resolution } = request.body;
    // Asking for a retry also marks the old run as failed, since anything but 'succeeded' does.
    Object.assign(entry, { status: resolution === 'succeeded' ? 'succeeded' : 'failed', finished_at: now() });
    if (resolution !== 'retry') return { resolved_run: entry };
    await run(Number(entry.task_id), entry.environment ?? 'test');
    // The run just started is at the front of the list, so the first entry is the retry.
    return { resolved_run: entry, retry_run: book.runs[0] };
  });

  server.get('/api/yqt/pipeline_source_state/', (request) => (isDemo(request) ? book.states : []));
  server.get('/api/yqt/pipeline_deployment/', (request) => (isDemo(request) ? book.deployments : []));
  server.get('/api/yqt/pipeline_version/', (request) => (isDemo(request) ? book.versions.map(shown) : []));
  server.get('/api/yqt/pipeline_quality/', (request) => (isDemo(request) ? book.quality : []));
  // Goes through withRows because the rows of older assets are unknown until they have been
  // counted.
  server.get('/api/yqt/pipeline_asset/', (request) => withRows(request, book.assets));

  return {
    /** Each pipeline where it is deployed. */
    runDue(isDue) {
      for (const { id, name, enabled, schedule_config } of book.pipelines) {
        for (const { pipeline_definition, environment } of book.deployments) {
          if (pipeline_definition !== id) continue;
          // The newest run comes first in the list, so this is the latest start whatever became of
          // it. A pipeline that never ran here has no last time.
          const last = book.runs.find((run) => run.task_id === id && run.environment === environment);
          const schedule = pipelineSchedule(schedule_config);
          if (isDue({ id, name, activate: enabled, last_execute_time: last?.started_at, ...schedule })) {
            // Not awaited, so one run doesn't hold up the others. Its entry is in the list at
            // once, and the next call takes it as the last start.
            void run(id, environment);
          }
        }
      }
    },
  };
}
