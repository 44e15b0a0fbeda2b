/** Automation flows: their steps, settings and variables, and starting them by hand. */
import type { FieldSchema, FlowRecord, FlowStep } from '../contracts/flow';
import type { DagRun } from '../contracts/flowRun';
import type { Id, Json } from '../contracts/widget';
import { recordsIn } from '../kernel/records';
import { startOnce } from '../shell/core/createOnce';
import { changedRecord, http, KR_BASE, pathOf, type RequestOptions, service } from '../shell/core/service';
import { getDagrunsAPI } from './flowRun';

type Quiet = Pick<RequestOptions, 'skipErrorMessage'>;

const flowPath = (id: Id) => pathOf`${KR_BASE}/flow/${id}/`;
const nodePath = (id: Id) => pathOf`${KR_BASE}/node/${id}/`;

export const getFlowList = (query: { count: number; app_id: Id }) =>
  http.get<{ results: { id: number; label: string }[] }>(`${KR_BASE}/flow/`, query);

/** A step whose connection is gone has none by name; one that can't be read is no step. */
export function readStep<Step extends Partial<FlowStep>>(step: Step): Step & Pick<FlowStep, 'api' | 'action'> {
  const { api, action, steps } = step;
  const inner = steps && { steps: recordsIn(steps).map((list) => ({ ...list, steps: readSteps(list.steps) })) };
  return { ...step, api: api ?? '', action: action ?? '', ...inner };
}

const readSteps = (steps: unknown): FlowStep[] => recordsIn(steps).map((step) => readStep(step) as unknown as FlowStep);

const readFlow = (flow: FlowRecord): FlowRecord => ({ ...flow, nodes: readSteps(flow.nodes) });

const readChange = ({ flow, ...change }: ChangedFlow): ChangedFlow => ({ ...change, flow: readFlow(flow) });

export const getFlowById = (id: Id) => service.get<FlowRecord>(flowPath(id)).then(readFlow);

export type FlowSettings = Partial<Pick<FlowRecord, 'label' | 'enable' | 'summary' | 'retry_policy'>>;
export const updateFlowById = (id: Id, data: FlowSettings, options?: Quiet) =>
  changedRecord(service.patch<FlowRecord>(flowPath(id), data, options), () => getFlowById(id)).then(readFlow);

/** Where a step stands: in which list, and behind which step. Without the latter it is the first one. */
export interface StepPlace {
  parent: number | null;
  dependency?: number;
}

/** The flow with the change, and the step that is new or was moved. */
export interface ChangedFlow {
  flow: FlowRecord;
  id?: number;
}

export const createNodeAPI = (step: { api: string; action: string; flow: number } & StepPlace, options?: Quiet) =>
  service.post<ChangedFlow>(`${KR_BASE}/node/`, step, options).then(readChange);

/** Deletes a step, or the branch that has this id. */
export const deleteNodeAPI = (id: Id, options?: Quiet) =>
  service.delete<FlowRecord>(nodePath(id), options).then(readFlow);

export const cloneNodeAPI = ({ id, label }: { id: Id; label: string }, options?: Quiet) =>
  service.post<ChangedFlow>(`${nodePath(id)}clone/`, { label }, options).then(readChange);

export const moveNodeAPI = (id: Id, place: StepPlace, options?: Quiet) =>
  service.post<ChangedFlow>(`${nodePath(id)}move/`, place, options).then(readChange);

/** @public */
export const addBrunchAPI = ({ id }: { id: Id }, options?: Quiet) =>
  service.post<ChangedFlow>(`${nodePath(id)}add_branch/`, undefined, options).then(readChange);

/** The flow's variables with their present values. */
export const getFlowVar = ({ id }: { id: Id }) => service.get<Json>(`${flowPath(id)}flow_var/`);

/** @public */
export const flowManunalFieldsAPI = ({ flowId }: { flowId: Id }) =>
  service.get<FieldSchema[]>(`${flowPath(flowId)}manual_fields/`);

export const flowManualRunAPI = ({ flowId, data }: { flowId: Id; data: Json }) =>
  startOnce(
    `flow ${flowId}`,
    () => service.post<Pick<DagRun, 'dag_id' | 'dag_run_id'>>(`${flowPath(flowId)}manual_run/`, data),
    async () =>
      (await getDagrunsAPI({ data: { flow_ids: [Number(flowId)], p: 1, count: 20 }, params: { appid: null } }))
        .dag_runs,
  );
