/*
 * Keeps automation flows and changes the trees of steps in them. The flows sit in the array of the
 * flowNodes area, so a change is seen there at once. A step can hold lists of inner steps, and its
 * parent is the id of the list it lies in, or null at the top. Routes that change steps find the
 * flow, alter one of its lists, often through listIn and insert, and end in changed, which
 * switches the flow off and answers with it.
 */
import type { FieldSchema, FlowRecord, FlowStep } from '../../renderer/contracts/flow';
import { newStep, type StoredFlow } from '../data/flows';
import { notFound, RefusedRequest, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

export interface FlowsControl {
  of(request: SampleRequest): StoredFlow[];
  find(request: SampleRequest, id?: unknown): StoredFlow;
  /** A new flow, with its own copy of the steps of another. */
  add(request: SampleRequest, label: string, like?: StoredFlow): StoredFlow;
  manualFields: FieldSchema[];
  /** Whether the account has made the flow that a request changes, itself or one of its steps. */
  isOwn(request: SampleRequest): boolean;
}

const FIRST_NEW_ID = 720000;

/** The trees of automation flows: every change answers with the whole flow. */
export function flowRoutes(server: SampleServer): FlowsControl {
  const { flows, stepsOf, prepare, ...nodes } = server.areas.flowNodes;
  // One counter for flows, steps and the lists in them, so that no two of them get the same new
  // id: isOwn and the DELETE route look an id up without knowing its kind. The first one given is
  // 720001.
  let lastId = FIRST_NEW_ID;
  const nextId = () => {
    lastId += 1;
    return lastId;
  };

  // A new array, but of the stored flows themselves: callers such as the scenes switch flows on
  // and off through it.
  const of = ({ organisationId }: SampleRequest) => flows.filter(({ organisation }) => organisation === organisationId);
  function find(request: SampleRequest, id: unknown = request.params.id): StoredFlow {
    const found = of(request).find((flow) => String(flow.id) === String(id));
    if (!found) throw new RefusedRequest(404, '流程不存在');
    return found;
  }
  // Takes off the fields that the answer leaves out. The copy is shallow, so its nodes are still
  // the stored ones.
  const shown = ({
    organisation: _organisation,
    maker: _maker,
    quick: _quick,
    tested: _tested,
    variables: _own,
    ...flow
  }: StoredFlow) => flow as FlowRecord;

  function add(request: SampleRequest, label: string, like?: StoredFlow): StoredFlow {
    const { steps, ids } = copyOf(like?.nodes ?? [], null);
    // quick names steps by id, so it has to follow the copied steps; an id that wasn't copied
    // stays.
    const newIds = (fields: { step: number; keys: string[] }[]) =>
      fields.map(({ step, keys }) => ({ step: ids.get(step) ?? step, keys }));
    const flow: StoredFlow = {
      id: nextId(),
      organisation: request.organisationId,
      maker: request.account.id,
      label,
      enable: false,
      verify_data: {},
      nodes: steps,
      quick: like?.quick?.map((group) => ({ ...group, fields: newIds(group.fields) })),
    };
    flows.push(flow);
    return flow;
  }

  /** With ids of their own for all that is in them. References between copied steps follow. */
  function copyOf(list: FlowStep[], parent: number | null) {
    // From old step ids to new ones: filled while the tree is copied, read when that is done.
    const ids = new Map<number, number>();
    const copy = (from: FlowStep, into: number | null): FlowStep => {
      const id = nextId();
      ids.set(from.id, id);
      // Inner steps get the new id of their list as parent, so that id is drawn before they are
      // copied.
      const steps = from.steps?.map((inner) => {
        const inner_id = nextId();
        return { id: inner_id, steps: inner.steps.map((step) => copy(step, inner_id)) };
      });
      // The inner steps have been copied already, so they are kept out of the clone below.
      const { steps: _steps, ...own } = from;
      return { ...structuredClone(own), id, parent: into, status: 0, ...(steps && { steps }) };
    };
    const steps = list.map((step) => copy(step, parent));
    // A second pass, since a step may refer to one that is copied after it. If step 7 became
    // 720005, '{{7' turns into '{{720005'; ids from outside the copy stay.
    for (const step of stepsOf(steps)) {
      const text = JSON.stringify(step.params ?? {});
      step.params = JSON.parse(
        text.replace(/\{\{(\d+)/g, (all, id) => all.replace(id, String(ids.get(Number(id)) ?? id))),
      );
    }
    return { steps, ids };
  }

  /** The list that has this id; the flow's own one without any. */
  function listIn(flow: StoredFlow, parent: unknown): FlowStep[] {
    if (parent === null || parent === undefined) return flow.nodes;
    // parent is the id of a list, such as a branch, and not of the step that holds it.
    const list = stepsOf(flow.nodes)
      .flatMap(({ steps = [] }) => steps)
      .find(({ id }) => id === parent);
    if (!list) throw new RefusedRequest(404, '分支不存在');
    return list.steps;
  }

  function insert(flow: StoredFlow, step: FlowStep, { parent = null, dependency }: Record<string, unknown>): void {
    const list = listIn(flow, parent);
    // Without a dependency behind is -1, and the step goes to the front of the list; with one at
    // index 1 it goes to index 2.
    const behind = list.findIndex(({ id }) => id === dependency);
    // Refused before anything has changed, which the move route relies on.
    if (dependency !== undefined && behind < 0) throw new RefusedRequest(400, '前一个步骤已被删除，请刷新后重试');
    step.parent = parent as number | null;
    list.splice(behind + 1, 0, step);
  }

  /** Whoever changes a flow that is on switches it off. */
  function changed(flow: StoredFlow, id?: number) {
    flow.enable = false;
    return { flow: shown(flow), id };
  }

  server.get('/api/kr/flow/', (request) => {
    const results = of(request).map(({ id, label }) => ({ id, label }));
    return { results, count: results.length };
  });
  server.get('/api/kr/flow/:id/', async (request) => {
    const flow = find(request);
    await prepare(request, flow);
    return shown(flow);
  });
  server.route('PATCH', '/api/kr/flow/:id/', (request) => {
    const flow = find(request);
    const { label, enable = false, summary, retry_policy } = request.body as Partial<FlowRecord>;
    // The way through JSON drops undefined fields, so what isn't sent keeps its value. Not so
    // enable, which is false by default: a body with just a label renames the flow and switches it
    // off.
    Object.assign(flow, JSON.parse(JSON.stringify({ label, enable, summary, retry_policy })));
    return shown(flow);
  });
  server.get('/api/kr/flow/:id/flow_var/', (request) => find(request).variables ?? {});

  server.post('/api/kr/node/', (request) => {
    const { api, action, flow: id, ...place } = request.body;
    const flow = find(request, id);
    // How many inner lists the step begins with: two for if_else and branch, one for a loop, else
    // none.
    const lists = { if_else: 2, branch: 2 }[String(action)] ?? (String(action).startsWith('loop_') ? 1 : 0);
    const step = newStep(nextId(), [String(api), String(action)], { meta: { step: api ? 2 : 0 } });
    if (!api) step.action_info = {};
    if (lists) step.steps = Array.from({ length: lists }, () => ({ id: nextId(), steps: [] }));
    // place is the rest of the body, from which insert reads parent and dependency.
    insert(flow, step, place);
    return changed(flow, step.id);
  });
  server.post('/api/kr/node/:id/clone/', (request) => {
    const { flow, step } = nodes.find(request, request.params.id);
    const copy = copyOf([step], step.parent).steps[0]!;
    copy.label = String(request.body.label ?? '');
    // Right behind the original, in the same list.
    insert(flow, copy, { parent: step.parent, dependency: step.id });
    return changed(flow, copy.id);
  });
  server.post('/api/kr/node/:id/move/', (request) => {
    const { flow, step } = nodes.find(request, request.params.id);
    const { parent } = request.body;
    // Without this check the step would be hung into a list that has just left the flow together
    // with it.
    const isInside = stepsOf([step]).some(({ steps }) => steps?.some(({ id }) => id === parent));
    if (isInside) throw new RefusedRequest(400, '步骤不能移动到自己里面');
    const from = listIn(flow, step.parent);
    // Taken out first, so that insert counts in the list without it: to move A behind C in A, B,
    // C, it finds C at index 1 of B, C and puts A at index 2.
    const place = from.indexOf(step);
    from.splice(place, 1);
    try {
      insert(flow, step, request.body);
    } catch (failure) {
      // insert throws before it changes the step or a list, so putting the step back at its old
      // place restores the flow.
      from.splice(place, 0, step);
      throw failure;
    }
    return changed(flow, step.id);
  });
  server.post('/api/kr/node/:id/add_branch/', (request) => {
    const { flow, step } = nodes.find(request, request.params.id);
    if (step.action !== 'branch') throw new RefusedRequest(400, '这个步骤没有分支');
    step.steps!.push({ id: nextId(), steps: [] });
    return changed(flow, step.id);
  });
  server.route('DELETE', '/api/kr/node/:id/', (request) => {
    const isWanted = ({ id }: { id: number }) => String(id) === request.params.id;
    for (const flow of of(request)) {
      const all = stepsOf(flow.nodes);
      const step = all.find(isWanted);
      // The id may be that of a branch and not of a step; then this is the step that holds it.
      const holder = all.find(({ steps }) => steps?.some(isWanted));
      if (!step && !holder) continue;
      if (step) {
        const list = listIn(flow, step.parent);
        // Whatever is nested in the step goes with it.
        list.splice(list.indexOf(step), 1);
      } else if (holder?.action !== 'branch' || holder.steps!.length < 2) {
        // Also the answer for the lists of other steps than branch, which can't be deleted one by
        // one.
        throw new RefusedRequest(400, '最后分支不可删除');
      } else holder.steps = holder.steps!.filter((list) => !isWanted(list));
      return changed(flow).flow;
    }
    return notFound('步骤不存在');
  });

  const manualFields: FieldSchema[] = [
    { key: 'note', label: '说明', type: 'str', required: true, default: '手动运行' },
  ];
  server.get('/api/kr/flow/:id/manual_fields/', (request) => {
    // Called for its 404 alone, as the fields are the same for all flows.
    find(request);
    return manualFields;
  });
  function isOwn(request: SampleRequest): boolean {
    const { params, body, account } = request;
    // Requests on a flow or step have its id in the path; one that adds a step names the flow in
    // its body.
    const id = String(params.id ?? body.flow);
    // The id may be that of the flow, of a step, or of a list within a step.
    const holds = (flow: StoredFlow) =>
      String(flow.id) === id ||
      stepsOf(flow.nodes).some((step) => [step, ...(step.steps ?? [])].some((one) => String(one.id) === id));
    return of(request).some((flow) => flow.maker === account.id && holds(flow));
  }
  return { of, find, add, manualFields, isOwn };
}
