/*
 * Starts, retries, stops, lists and judges the runs of automation flows. The state of the runs is
 * kept in the book; the routes look a run up there for the caller's organisation, call
 * flowNodes.prepare where step data is needed, and shape the answer. Manual starts, new records
 * and retries all end in work, which hands the book a callback for the steps and doesn't wait for
 * the end, so results are read by later requests. The areas it takes from the server must exist
 * before flowRunRoutes is called.
 */
import type { FlowStep } from '../../renderer/contracts/flow';
import type { DagRun, SummaryRun } from '../../renderer/contracts/flowRun';
import type { Json } from '../../renderer/contracts/widget';
import { readPath } from '../../renderer/kernel/references/path';
import { type FlowEffects, findAction, resolveReferences } from '../data/flowActions';
import type { StoredFlow } from '../data/flows';
import type { FormRecords } from '../data/formRecords';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import { FlowRunBook, fillRuns, MOST_ELEMENTS, type StoredRun } from '../jobs/FlowRunBook';
import { isBetween } from '../jobs/JobBook';
import { page } from '../paging';
import type { SampleServer } from '../server';
import type { FlowWorker } from './flowNodes';

/** So that a loop which is too long fails, and isn't cut. */
const MOST = MOST_ELEMENTS + 1;

interface FlowRunsControl {
  book: FlowRunBook;
  /** Starts the flows that wait for new records of this form. */
  recordsAdded(request: FlowWorker, form: FormRecords, ids: readonly number[]): Promise<void>;
}

/** The log of automation flows, the steps of each run, and its results. */
export function flowRunRoutes(server: SampleServer): FlowRunsControl {
  const { accounts, flows, flowNodes, flowScenes, forms, shellFrame } = server.areas;
  // A function and not a value, so that the book reads the server's clock anew at each call.
  const now = () => server.now.getTime();
  const book = new FlowRunBook(now, flowNodes.outputsOf);
  fillRuns(book, flowNodes.flows, now());

  // Runs of a flow that is no longer in flowNodes.flows drop out here, and so out of the lists, of
  // judge and of the retry by number.
  const of = ({ organisationId }: SampleRequest) =>
    book.runs.filter(({ flow }) => flow.organisation === organisationId && flowNodes.flows.includes(flow));
  // Unlike of, this also reaches runs that aren't in book.runs, such as those inside a loop. A run
  // of another organisation gets the same 404 as an unknown id.
  function find(request: SampleRequest, id = request.body.dag_run_id): StoredRun {
    const run = book.find(String(id));
    if (!run || run.flow.organisation !== request.organisationId) throw new RefusedRequest(404, '运行记录不存在');
    return run;
  }
  /** Those of an application's scenes; application 0 has all flows. */
  function ofApplication(request: SampleRequest, appid: unknown): StoredRun[] {
    if (!appid || String(appid) === '0') return of(request);
    const ids = new Set(flowScenes.of(request, appid).flatMap((scene) => scene.flows.map(({ id }) => id)));
    return of(request).filter(({ flow }) => ids.has(flow.id));
  }

  /** The flow's summary fields, each earlier run with another row of the sample data. */
  function summaryOf(run: StoredRun): Json {
    const outputs = book.outputs(run);
    const fields = run.flow.summary?.summary_fields ?? [];
    return Object.fromEntries(
      fields.map(({ key = '', node_id, rule = '' }) => {
        // For a run without given, the first [0] of the rule becomes the run's number modulo 5:
        // number 13 turns rows[0].name into rows[3].name. Where that finds nothing, the next line
        // falls back to the rule as written.
        const path = run.given ? rule : rule.replace('[0]', `[${run.number % 5}]`);
        return [`${key}_idx_0`, readPath(outputs[node_id], path) ?? readPath(outputs[node_id], rule)];
      }),
    );
  }

  /** What a step has given: for the element or record of this run, else as at its last test. */
  async function outputOf(request: SampleRequest, run: StoredRun, step: FlowStep, input: Json): Promise<Json> {
    // The book's output will do unless the run was given an element or record of its own. Then the
    // step runs again with its input and the first result counts, except for a trigger or a run
    // whose given has loops.
    const isKnown = !run.given || run.given.loops || findAction(step)?.isTrigger;
    const given = isKnown ? book.outputs(run)[step.id] : (await flowNodes.run(request, step, input))[0];
    const { _sample_data_id, ...output } = (given ?? {}) as Json;
    return output;
  }

  // Tells a filter that was sent from one left empty; 0 and false count as sent.
  const asks = (value: unknown) => value !== undefined && value !== null && value !== '';
  server.post('/api/kr/dag_run/list/', async (request) => {
    const { flow_ids, state, p = 1, count = 20, show_summary, ...filter } = request.body;
    // The Set prepares each flow once, however many runs it has, and before the first summary is
    // read.
    for (const flow of new Set(of(request).map((run) => run.flow))) await flowNodes.prepare(request, flow);
    // An empty list of flows means no filter, just as a missing one does.
    const wanted = Array.isArray(flow_ids) && flow_ids.length ? new Set(flow_ids.map(String)) : undefined;
    const found: DagRun[] = [];
    for (const run of ofApplication(request, request.query.appid)) {
      if (wanted && !wanted.has(run.dag)) continue;
      const row: DagRun = book.shown(run);
      if (asks(state) && row.state !== state) continue;
      if (!isBetween(row.start_date, filter.start_date_gte as string, filter.start_date_lte as string)) continue;
      // The index filters compare values of the summary, so they apply only along with it.
      if (show_summary) {
        row.summary = summaryOf(run);
        // Undefined if the flow has no summary field with this index name, an empty string if the
        // field has no value in this run.
        const indexed = (name: string) => {
          const field = run.flow.summary?.summary_fields?.find(({ index_field }) => index_field === name);
          return field && String(row.summary![`${field.key}_idx_0`] ?? '');
        };
        const texts = ['index_str1', 'index_str2'].filter((name) => asks(filter[name]));
        // Text matches as a part of the value. A flow without the index field fails the test, and
        // its row is left out.
        if (!texts.every((name) => indexed(name)?.includes(String(filter[name])))) continue;
        const dates = ['index_datetime1', 'index_datetime2'];
        const fits = (name: string) =>
          isBetween(indexed(name), filter[`${name}_gte`] as string, filter[`${name}_lte`] as string);
        if (!dates.every(fits)) continue;
      }
      found.push(row);
    }
    const { results, count: total } = page(found, { p: String(p), count: String(count) });
    return { dag_runs: results, count: total };
  });

  const path = '/api/kr/dag_run/:flow';
  server.post(`${path}/detail/`, async (request) => {
    const run = find(request);
    await flowNodes.prepare(request, run.flow);
    return { entries: book.entries(run) };
  });
  server.post(`${path}/info/`, (request) => book.shown(find(request)));
  server.post(`${path}/task_data/`, async (request) => {
    const run = find(request);
    await flowNodes.prepare(request, run.flow);
    // Looked up among the flow's present nodes, not in run.steps, so a step deleted since the run
    // gets the 404 below.
    const step = flowNodes.stepsOf(run.flow.nodes).find(({ id }) => String(id) === String(request.body.node_id));
    if (!step) return reply(404, { detail: '该步骤已从流程中删除，数据不再保留' });
    // What the run was given for this step goes first; else the references in the step's present
    // params are filled from the book's outputs.
    const input = (run.given?.inputs?.[step.id] ?? resolveReferences(step.params ?? {}, book.outputs(run))) as Json;
    // Any state but success answers with null as output, and outputOf isn't called.
    const isDone = book.entries(run).find(({ task_id }) => task_id === step.id)?.state === 'success';
    return { value: { input, output: isDone ? await outputOf(request, run, step, input) : null } };
  });
  server.post(`${path}/retry/`, (request) => {
    const ids = Array.isArray(request.body.dag_run_ids) ? request.body.dag_run_ids : [];
    for (const id of ids) {
      const run = find(request, id);
      if (!book.runs.includes(run)) return reply(400, { detail: '循环中的执行请从外层重试' });
      retry(request, run);
    }
    return {};
  });
  server.post(`${path}/terminate/`, (request) => {
    book.stop(find(request));
    return {};
  });
  const effects = ({ account, organisationId }: FlowWorker, flow: string): FlowEffects => ({
    tell(people, content) {
      // Narrowed to the people of the run's organisation. Ids are compared as text, so 12 and '12'
      // mean the same person.
      const receivers = accounts
        .peopleOf(organisationId)
        .filter(({ id }) => people.some((one) => String(one) === String(id)));
      for (const one of receivers) shellFrame.send(one, { type: 'task', sender: account.name, title: flow, content });
    },
    addRecord(form, data) {
      const records = forms.find(form);
      // The right to add is asked for before the record is made, with the account that the run
      // works for.
      records.demand('add', account);
      // The keys under which number fields are stored. Values for them go through Number, so '12'
      // is passed on as 12; others stay as they are.
      const numbers = records.fields.flatMap(({ field, stored }) => (field.type === 'number' ? stored : []));
      const typed = Object.entries(data).map(([key, value]) => [key, numbers.includes(key) ? Number(value) : value]);
      records.create(Object.fromEntries(typed), account);
    },
  });
  /** With the rights of whoever has started it, on all rows that there are now. */
  function work(worker: FlowWorker, run: StoredRun): void {
    const others = effects(worker, run.flow.label);
    // What is changed in the flow from now on is for its next runs.
    if (run.dag === String(run.flow.id)) run.steps = structuredClone(run.flow.nodes);
    // Not awaited, so the request that starts a run is answered while its steps may still be going
    // on.
    void book.work(run, async (step, params) => {
      const action = findAction(step);
      // A run begun by a record holds it under the trigger's id. The trigger then gives just this
      // record, and flowNodes.run isn't called.
      const record = action?.isTrigger && run.begun?.[step.id];
      if (record) return [record as Json];
      const found = await flowNodes.run(worker, step, params, MOST);
      // Effects come after the step has run: if that fails, nobody is told and no record is added.
      action?.perform?.(params, others);
      return found;
    });
  }
  function start(worker: FlowWorker, flow: StoredFlow, begun?: Json): StoredRun {
    const run = book.start(flow, { begun });
    work(worker, run);
    return run;
  }
  function retry(worker: FlowWorker, run: StoredRun): void {
    book.retry(run);
    // The runs of a loop that the demo began with are on their own.
    if (run.dag !== String(run.flow.id)) run.begun = flowNodes.outputsOf(run.flow);
    work(worker, run);
  }
  server.post('/api/kr/flow/:id/manual_run/', (request) => {
    // Without begun, so the trigger isn't narrowed to a single record.
    const { dag, id } = start(request, flows.find(request));
    return { dag_id: dag, dag_run_id: id };
  });
  /** What flows add themselves starts none: two of them would go on for ever. */
  async function recordsAdded({ account, organisationId }: FlowWorker, { form }: FormRecords, ids: readonly number[]) {
    for (const flow of flowNodes.flows) {
      const [first] = flow.nodes;
      // The first step alone decides whether a flow waits for records; a flow without steps is
      // passed over.
      const isMeant = first && findAction(first)?.isTrigger && String(first.params?.form) === String(form.id);
      if (!isMeant || !flow.enable || flow.organisation !== organisationId) continue;
      // Works with the rights of the flow's maker, or of whoever added the records if that account
      // isn't found.
      const worker = { account: accounts.everybody.find(({ id }) => id === flow.maker) ?? account, organisationId };
      const records = await flowNodes.recordsOf(worker, form.sheet, ids);
      // One run per record: three records make three runs, each with its own record under the
      // first step's id, where work looks for it.
      for (const record of records) start(worker, flow, { [first.id]: record });
    }
  }

  /** A run that was started again keeps its old result until it has ended. */
  function resultOf(run: StoredRun): SummaryRun | undefined {
    const { dag_id, state, start_date, end_date, note } = book.shown(run);
    const row = { id: run.number, run_id: run.id, dag_id, start_date, end_date, is_edit: Boolean(run.verdict) };
    // A verdict given by hand goes before the run's own state, even while it is running.
    if (run.verdict) return { ...row, ...run.verdict };
    if (state === 'queued' || state === 'running') {
      // A first run that hasn't ended has no lastCode, and so no row.
      return run.lastCode === undefined ? undefined : { ...row, code: run.lastCode, msg: '正在重新执行' };
    }
    return { ...row, code: state === 'success' ? 0 : 1, msg: state === 'success' ? '执行成功' : messageOf(note) };
  }
  server.get('/api/kr/run_summary/', (request) => {
    const { appid, flow, code, start_date_gte, start_date_lte, ...paging } = request.query;
    const results = ofApplication(request, appid).flatMap((run) => {
      // Runs with a dag that ends in _loop get no row of their own.
      const row = run.dag.endsWith('_loop') ? undefined : resultOf(run);
      if (!row || (asks(flow) && String(run.flow.id) !== flow)) return [];
      // This filter knows just success and failure: '0' keeps code 0, while '1' keeps code 1 and
      // also the 100 of a verdict.
      if (asks(code) && (code === '0') !== (row.code === 0)) return [];
      return isBetween(row.start_date, start_date_gte, start_date_lte) ? [row] : [];
    });
    return page(results, paging);
  });
  // Takes the run's number, not the run id that find takes. The verdict is kept beside the run's
  // state, and resultOf lays it over the row.
  const judge = (request: SampleRequest, number: unknown) => {
    const run = of(request).find((one) => String(one.number) === String(number));
    if (!run) throw new RefusedRequest(404, '运行记录不存在');
    run.verdict = request.body.success ? { code: 0, msg: '手动修改为成功' } : { code: 100, msg: '手动修改为失败' };
  };
  const idsOf = ({ body }: SampleRequest): unknown[] => (Array.isArray(body.ids) ? body.ids : []);
  server.post('/api/kr/run_summary/:id/status/', (request) => {
    judge(request, request.params.id);
    return '修改成功';
  });
  server.post('/api/kr/run_summary/batch_status/', (request) => {
    for (const id of idsOf(request)) judge(request, id);
    return {};
  });
  server.post('/api/kr/run_summary/retry/', (request) => {
    // These are numbers of runs too, matched as text. Unknown ones are passed over, whereas
    // dag_run/retry answers them with a 404.
    const ids = new Set(idsOf(request).map(String));
    for (const run of of(request)) if (ids.has(String(run.number))) retry(request, run);
    return {};
  });
  return { book, recordsAdded };
}

/**
 * Takes msg out of a note that is JSON: {"msg":"x"} gives x, and an object as msg comes back as
 * JSON text. A note that can't be parsed is returned as it is; null, undefined and an empty note
 * fail to parse too and give an empty string.
 */
function messageOf(note: string | null | undefined): string {
  try {
    const { msg } = JSON.parse(note ?? '');
    return typeof msg === 'string' ? msg : JSON.stringify(msg);
  } catch {
    return note ?? '';
  }
}
