/** One step of an automation flow: its record, its test, and what its form asks the server for. */
import type { FieldSchema, FlowStep, Verification } from '../contracts/flow';
import type { Id, Json } from '../contracts/widget';
import { changedRecord, http, KR_BASE, pathOf, type RequestOptions, reading, service } from '../shell/core/service';
import { readStep } from './flow';

type Quiet = Pick<RequestOptions, 'skipErrorMessage' | 'signal'>;

const nodePath = (id: Id) => pathOf`${KR_BASE}/node/${id}/`;

export const getNodeById = (id: Id, options?: Quiet) => service.get<FlowStep>(nodePath(id), options).then(readStep);

export const updateNode = ({ id, data }: { id: Id; data: object }, options?: Quiet) =>
  changedRecord(service.patch<FlowStep>(nodePath(id), data, options), () => getNodeById(id, options)).then(readStep);

/** Tests a step on sample data. One that is skipped sends nothing. */
export async function verifyNode(id: Id, skip_verify = false, options?: Quiet): Promise<Verification> {
  if (skip_verify) return { state: 2 };
  return service.post<Verification>(
    `${nodePath(id)}verify/`,
    { skip_verify },
    { timeout: TEST_TIMEOUT_MS, ...options },
  );
}

const TEST_TIMEOUT_MS = 5 * 60_000;

/** Chooses the sample with which later steps are tested. */
export const selectNodeData = (id: Id, data_id: Id) => http.post(`${nodePath(id)}select_data/`, { data_id });

/**
 * After a test that gave samples, the first one is the chosen one. Fails when the server refuses the choice; any other
 * result comes back as it is.
 */
export async function selectDataAPIPromise(result: Verification, id: Id): Promise<Verification> {
  const first = result.state === 1 && Array.isArray(result.output) ? result.output[0] : undefined;
  const sample = first?._sample_data_id as Id | undefined;
  if (sample === undefined || sample === null) return result;
  await selectNodeData(id, sample);
  return { ...result, selected_id: sample };
}

/** The fields that depend on what the step's other fields hold. */
export const dy_fields = (id: Id, params: Json, options?: Quiet) =>
  service.post<FieldSchema[]>(`${nodePath(id)}dynamic_fields/`, { params }, { ...options, ...reading });

export interface ChoiceAnswer {
  records?: Json[];
  /** How the columns are called, in any of the forms that `readTranslation` knows. */
  translate?: unknown;
}

export const getNodeChoices = (
  id: Id,
  request: { dynamic_choices: string; key: string; params: Json },
  options?: Quiet,
) => service.post<ChoiceAnswer>(`${nodePath(id)}choices/`, request, { ...options, ...reading });

/** Choices of an action that stands in no step, with an account of its application. */
export const virtualDynamicChoicesAPI = (
  request: { dynamic_choices: string; auth: Id; api: string; action: string; params: Json },
  options?: Quiet,
) => service.post<Json[]>(`${KR_BASE}/action/choices/`, request, { ...options, ...reading });

/** The applications to which one application may connect. */
export const getInterfaceAuthAPI = (query: { appid: Id | null; [key: string]: unknown }) =>
  http.get<{ results: { key: string; label: string; image?: string; description?: string }[] }>(
    `${KR_BASE}/interface/apps/`,
    query,
  );

/** Keeps a file for the fields of a step. */
export function uploadFileAPI(file: File, options?: Quiet): Promise<{ url: string }> {
  const form = new FormData();
  form.append('file', file, file.name);
  return service.post<{ url: string }>(`${KR_BASE}/account/upload_file/`, form, options);
}

export interface NodeGroup {
  key: string;
  label: string;
  /** "auth" for the accounts of the steps. */
  type?: string;
  node_ids: number[];
  fields: FieldSchema[];
}

/** What is to be filled in so that a finished flow can run: for this one and those that belong to it. */
export interface QuickConfig {
  flows: { id: number; label: string }[];
  node_groups: NodeGroup[];
}

export const getQuickConfig = (flow: Id, options?: Quiet) =>
  service.get<QuickConfig>(pathOf`${KR_BASE}/flow/${flow}/quick_config/`, options);
