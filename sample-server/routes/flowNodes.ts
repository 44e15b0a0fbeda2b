/*
 * Holds the automation flows of the sample server and answers requests for their steps: the form
 * of a step, its choices, its changes and its tests. `find` looks a step up among the flows of the
 * worker's organisation. A test fills the step's params from `outputsOf`, passes them to `run`,
 * and stores the result in the flow's `verify_data`, from which later steps draw in turn. Steps
 * must therefore be tested in the order of the flow, which `prepare` does once for each flow.
 * `run` also serves callers that pass a limit of their own through `most`.
 */
import { randomUUID } from 'node:crypto';
import mapKeys from 'lodash/mapKeys';
import type { FieldSchema, FlowStep, Verification } from '../../renderer/contracts/flow';
import { FieldType, type Id, type Json } from '../../renderer/contracts/widget';
import { type ActionContext, findAction, flowActions, resolveReferences, SAMPLE } from '../data/flowActions';
import { flows, type StoredFlow } from '../data/flows';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import { quoted, type Select } from '../store';

/** With whose rights a flow works. */
export type FlowWorker = Pick<SampleRequest, 'account' | 'organisationId'>;

export interface FlowNodesControl {
  flows: StoredFlow[];
  /** All steps of a list with those inside them, in the order of the flow. */
  stepsOf(steps: FlowStep[]): FlowStep[];
  /**
   * Refuses with a 404 when no flow of the worker's organisation has the step, so callers need not
   * check for undefined.
   */
  find(worker: FlowWorker, id: unknown): { flow: StoredFlow; step: FlowStep };
  /** The step with the fields of its action. */
  shown(worker: FlowWorker, step: FlowStep): FlowStep;
  /** What the flow's steps have last given, by their ids. */
  outputsOf(flow: StoredFlow): Json;
  /** Records of a form, as its data sheet has them. */
  recordsOf(worker: FlowWorker, sheet: Id, ids: readonly number[]): Promise<Json[]>;
  /** What a step gives for these values: for a sample, unless it may take more. */
  run(worker: FlowWorker, step: FlowStep, params: Json, most?: number): Promise<Json[]>;
  /** Runs a step on the sample data of the others, and keeps the result with its flow. */
  test(worker: FlowWorker, id: unknown): Promise<Verification>;
  /** Gives a flow of the demo the results of its tests. */
  prepare(worker: FlowWorker, flow: StoredFlow): Promise<void>;
}

/** The steps of automation flows: their forms, what these ask for, and their tests. */
export function flowNodeRoutes(server: SampleServer): FlowNodesControl {
  const stored = server.seed === 'demo' ? flows() : [];
  // Holds the promise, not just a mark, so that requests arriving during the tests wait for the
  // same pass.
  const prepared = new Map<StoredFlow, Promise<void>>();

  // A step comes before those inside it. A step 1, a loop 2 holding 4 and 5, and a step 6 give 1,
  // 2, 4, 5, 6.
  const stepsOf = (steps: FlowStep[]): FlowStep[] =>
    steps.flatMap((step) => [step, ...(step.steps ?? []).flatMap((list) => stepsOf(list.steps))]);

  // Reads `control.flows` at each call, so a list assigned there later is respected. `control` is
  // set up further down, which works because nothing calls this before then.
  const visible = ({ organisationId }: FlowWorker) =>
    control.flows.filter(({ organisation }) => organisation === organisationId);

  function find(worker: FlowWorker, id: unknown) {
    for (const flow of visible(worker)) {
      const step = stepsOf(flow.nodes).find((entry) => String(entry.id) === String(id));
      if (step) return { flow, step };
    }
    throw new RefusedRequest(404, '步骤不存在');
  }

  async function read({ organisationId }: FlowWorker, select: Select, rows?: number): Promise<Json[]> {
    const { columns, data } = await server.store.run(organisationId, select, { rows });
    // Pairs values with columns by position: columns a and b with the row [1, 2] give { a: 1, b: 2
    // }.
    return data.map((row) => Object.fromEntries(columns.map((name, place) => [name, row[place]])));
  }
  /** Under the names of the source: people may give the columns others. */
  async function rowsOf(sheet: Id, worker: FlowWorker): Promise<Json[]> {
    const sources = new Map(columnsOf(sheet, worker).map(({ name, o_name }) => [name, o_name]));
    const found = await read(worker, server.store.sheet(sheet, worker.account));
    // A column absent from the map, such as one with a formula, keeps the name it has.
    return found.map((row) => mapKeys(row, (_value, name) => sources.get(name) ?? name));
  }
  // Columns with a formula are left out, and without a chosen sheet there are none.
  const columnsOf = (sheet: unknown, { account }: FlowWorker) =>
    sheet ? server.store.columns(sheet as number, account).filter(({ formula }) => !formula) : [];
  // `most` is only handed on to the action; `rows` does not apply it itself.
  const context = (worker: FlowWorker, most = SAMPLE): ActionContext => ({
    most,
    columns: (sheet) => columnsOf(sheet, worker),
    rows: (sheet) => rowsOf(sheet as Id, worker),
    formFields: (form) => server.areas.forms.find(form).plainFields,
    async records(form) {
      const { sheet } = server.areas.forms.find(form).form;
      const found = await read(worker, server.store.sheet(sheet, worker.account), 20);
      // Stands in for a form without records, so that a step on it still has a sample. A number
      // column gets 1 and another column its own name, as in { 地点: '地点' }.
      const example = columnsOf(sheet, worker).map(({ name, data_type }) => [
        name,
        data_type === FieldType.number ? 1 : name,
      ]);
      return found.length > 0 ? found : [Object.fromEntries(example)];
    },
  });
  function recordsOf(worker: FlowWorker, sheet: Id, ids: readonly number[]): Promise<Json[]> {
    const { sql, values } = server.store.sheet(sheet, worker.account);
    // The ids travel as one JSON text, so a single placeholder serves for however many there are.
    // It is the last in the statement, hence its value comes after those of the sheet. No ids give
    // no rows, and the order of the ids is not kept.
    const named = `select * from (${sql}) where ${quoted('编号')} in (select value from json_each(?))`;
    return read(worker, { sql: named, values: [...values, JSON.stringify(ids)] });
  }

  /** None once their sheet or form has gone: whoever opens the step then chooses another one. */
  function dynamicFields(worker: FlowWorker, step: FlowStep, params: Json): FieldSchema[] {
    try {
      return findAction(step)?.dynamicFields?.(params, context(worker)) ?? [];
    } catch (failure) {
      if (failure instanceof RefusedRequest) return [];
      throw failure;
    }
  }

  // Returns a copy, so the fields are worked out afresh for each answer and not stored with the
  // step.
  function shown(worker: FlowWorker, step: FlowStep): FlowStep {
    const fields = findAction(step)?.fields ?? [];
    return { ...step, input_fields: [...fields, ...dynamicFields(worker, step, step.params ?? {})] };
  }

  /** By the steps' ids; the flow's variables stand under 0. */
  function outputsOf({ nodes, verify_data, variables = {} }: StoredFlow): Json {
    const outputs = stepsOf(nodes).flatMap(({ id }) => {
      const { output, selected_id } = verify_data[id] ?? {};
      // An output may be a list of samples or a single value; both are treated as a list from here
      // on.
      const samples = Array.isArray(output) ? output : [output];
      // If samples 5-1 and 5-2 exist and 5-2 is selected, later steps see the second. Without a
      // valid selection the first counts, and a step without output is left out.
      const chosen = samples.find((sample) => sample?._sample_data_id === selected_id) ?? samples[0];
      return chosen ? [[id, chosen] as const] : [];
    });
    return { 0: variables, ...Object.fromEntries(outputs) };
  }

  async function test(worker: FlowWorker, id: unknown): Promise<Verification> {
    const { flow, step } = find(worker, id);
    const result = await tryStep(worker, flow, step);
    // Replaces the whole earlier result, including a sample that somebody had selected. If
    // `tryStep` throws, the earlier result stays.
    flow.verify_data[step.id] = result;
    step.status = result.state;
    return result;
  }

  async function run(worker: FlowWorker, step: FlowStep, params: Json, most?: number): Promise<Json[]> {
    const action = findAction(step);
    if (!action) throw new RefusedRequest(400, '请先选择要执行的操作');
    // What a run finds may be empty: then there is nothing to do.
    const entered = most === undefined ? params : (step.params ?? {});
    // A test checks the values after references are filled in, a run with `most` checks the params
    // as entered. If {{1.data}} turns out to be an empty list, the test refuses a required field
    // but the run carries on with the list.
    const missing = shown(worker, step).input_fields?.find(({ key, required }) => required && isBlank(entered[key]));
    if (missing) throw new RefusedRequest(400, `请填写“${missing.label}”`);
    return await action.run(params, context(worker, most));
  }

  async function tryStep(worker: FlowWorker, flow: StoredFlow, step: FlowStep): Promise<Verification> {
    const params = resolveReferences(step.params ?? {}, outputsOf(flow)) as Json;
    try {
      const samples = await run(worker, step, params);
      // Numbered from 1 after the step: the first sample of step 710101 is 710101-1. `select_data`
      // finds samples by these ids.
      const output = samples.map((sample, place) => ({ ...sample, _sample_data_id: `${step.id}-${place + 1}` }));
      return { state: 1, output, selected_id: output[0]?._sample_data_id };
    } catch (failure) {
      // A refusal is a result of the test and is kept as state 3 with its message; other errors
      // are passed on.
      if (failure instanceof RefusedRequest) return { state: 3, message: failure.message };
      throw failure;
    }
  }

  function prepare(worker: FlowWorker, flow: StoredFlow): Promise<void> {
    const isTested = (id: number) => flow.tested === 'all' || flow.tested?.includes(id);
    const testAll = async () => {
      // One after another, not at once, because each test reads what the earlier ones have stored.
      // Steps whose status is no longer 0 are passed over.
      for (const { id, status } of stepsOf(flow.nodes)) if (status === 0 && isTested(id)) await test(worker, id);
    };
    // There is no await between reading the map and setting it, so two requests cannot both start
    // the tests.
    const running = prepared.get(flow) ?? testAll();
    prepared.set(flow, running);
    return running;
  }

  // The keys are the part of a source before its first dot; `choose` refuses a source that is not
  // among them.
  const choices: Record<string, (request: SampleRequest, params: Json) => Json[]> = {
    people: ({ organisationId }) =>
      server.areas.accounts.peopleOf(organisationId).map(({ id, name }) => ({ id, name })),
    forms: () => server.areas.forms.all.map(({ form: { id, name } }) => ({ id, name })),
    datasheet: ({ organisationId }) => server.store.tables(organisationId).map(({ id, name }) => ({ id, name })),
    datasheet_columns: (request, { sheet }) =>
      context(request)
        .columns(sheet)
        .map(({ o_name, name, data_type }) => ({ o_name, name, data_type })),
  };
  const choose = (request: SampleRequest, source: unknown, params: unknown): Json[] => {
    // What follows the dot is not used here: `datasheet_columns.x` leads to `datasheet_columns`.
    const records = choices[String(source).split('.')[0]!];
    if (!records) throw new RefusedRequest(400, '没有这种选项');
    return records(request, (params ?? {}) as Json);
  };

  const path = '/api/kr/node/:id/';
  server.get(path, (request) => shown(request, find(request, request.params.id).step));
  server.route('PATCH', path, (request) => {
    const { flow, step } = find(request, request.params.id);
    // Id, fields and inner steps are discarded, so this request cannot change them. `skip_verify`
    // and `auth` are taken out because they are not stored under these names.
    const { id: _id, input_fields: _fields, steps: _steps, skip_verify: isSkipped, auth, ...changes } = request.body;
    // Params belong to an action, so another action starts with none. This must happen before the
    // assignment below, or params sent in the same request would be lost.
    if (changes.action !== undefined && changes.action !== step.action) step.params = {};
    if (auth !== undefined) step.auth_id = auth as FlowStep['auth_id'];
    Object.assign(step, changes);
    // Each change switches the flow off, even one to the label, so it has to be enabled again
    // afterwards.
    flow.enable = false;
    // A new label or description leaves the test result valid; other changes put the step back to
    // untested or skipped.
    const isOnlyNamed =
      auth === undefined && Object.keys(changes).every((key) => key === 'label' || key === 'description');
    if (!isOnlyNamed) step.status = isSkipped ? 2 : 0;
    // Has no output, so later steps no longer find a sample of this step.
    if (isSkipped) flow.verify_data[step.id] = { state: 2 };
    return shown(request, step);
  });
  server.post(`${path}verify/`, async (request) => {
    // Gives the other steps their outputs first, since the params of this one may refer to them.
    await prepare(request, find(request, request.params.id).flow);
    return test(request, request.params.id);
  });
  server.post(`${path}select_data/`, (request) => {
    const { flow, step } = find(request, request.params.id);
    const result = flow.verify_data[step.id];
    const samples = Array.isArray(result?.output) ? result.output : [];
    const sample = samples.find(({ _sample_data_id: id }) => id === request.body.data_id);
    if (!result || !sample) return reply(404, { detail: '样例数据不存在，请重新测试' });
    result.selected_id = request.body.data_id as string;
    return {};
  });
  // Uses the params of the request, not the stored ones, so a form can ask for the fields of a
  // sheet before it is saved.
  server.post(`${path}dynamic_fields/`, (request) =>
    dynamicFields(request, find(request, request.params.id).step, (request.body.params ?? {}) as Json),
  );
  server.post(`${path}choices/`, (request) => {
    // Only makes sure that the step exists and belongs to the organisation.
    find(request, request.params.id);
    const { dynamic_choices, params } = request.body;
    const records = choose(request, dynamic_choices, params);
    const isColumn = String(dynamic_choices).startsWith('datasheet_columns.');
    return { records, translate: isColumn ? columnNames(records) : [] };
  });
  server.post('/api/kr/action/choices/', (request) =>
    choose(request, request.body.dynamic_choices, request.body.params),
  );

  server.get('/api/kr/interface/apps/', () => {
    // One entry for each api: where several actions share one, the label of the last is used.
    const labels = new Map(flowActions.map(({ api, labels: [label] }) => [api, label]));
    return { results: Array.from(labels, ([key, label]) => ({ key, label })) };
  });

  server.get('/api/kr/flow/:id/quick_config/', async (request) => {
    const flow = visible(request).find(({ id }) => String(id) === request.params.id);
    if (!flow) return reply(404, { detail: '流程不存在' });
    // Must be finished before the fields are read, since they are shown together with the state of
    // the tested steps.
    await prepare(request, flow);
    const steps = new Map(stepsOf(flow.nodes).map((step) => [step.id, shown(request, step)]));
    const groups = (flow.quick ?? []).map(({ key, label, fields }) => ({
      key,
      label,
      type: 'node',
      node_ids: fields.map(({ step }) => step),
      fields: fields.flatMap(({ step, keys }) =>
        keys.flatMap((name) => {
          const field = steps.get(step)?.input_fields?.find((entry) => entry.key === name);
          // A key that the step does not offer, perhaps because its sheet has gone, is left out of
          // the group.
          return field ? [{ key: name, label: field.label, type: field.type, node_id: step }] : [];
        }),
      ),
    }));
    return { flows: [{ id: flow.id, label: flow.label }], node_groups: groups };
  });

  server.post('/api/kr/account/upload_file/', ({ files }) => {
    const file = files.find(({ field }) => field === 'file');
    if (!file) return reply(400, { detail: '没有收到文件' });
    // The random part keeps uploads of the same name apart, and encoding keeps a slash or a space
    // in the name from changing the path.
    const address = `/media/flow/${randomUUID()}-${encodeURIComponent(file.name)}`;
    server.areas.system.media.set(address, file);
    return { url: address };
  });

  const control: FlowNodesControl = {
    ...{ flows: stored, stepsOf, find, shown, outputsOf, recordsOf, run, test, prepare },
  };
  return control;
}

/**
 * Zero and false count as filled in; an empty list does not.
 */
const isBlank = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && value.length === 0);

/** What people call the columns, and the values that those with few of them have. */
const columnNames = (columns: Json[]) =>
  columns.map(({ name }) => ({
    source_label: `订单 · ${name}`,
    target_label: name,
    ...(name === '大区' && {
      options: ['华东', '华南', '华北', '西南', '华中'].map((value) => ({ value, label: value })),
    }),
  }));
