/** Pipelines: their drafts, versions and deployments, their runs, and what these have left behind. */
import type {
  DataAsset,
  DiscoveredResource,
  Environment,
  PipelineDeployment,
  PipelineRecord,
  PipelineRun,
  PipelineSource,
  PipelineVersion,
  QualityResult,
  ResourceSchema,
  RunEvent,
  RunStage,
  SourceState,
} from '../contracts/pipelines';
import type { Id, Json } from '../contracts/widget';
import { isRecord, withoutNulls } from '../kernel/records';
import { startOnce } from '../shell/core/createOnce';
import { pathOf, service, YBI_BASE } from '../shell/core/service';

/**
 * Neither base ends in a slash, so each path appended to them has to begin with one.
 */
const PIPELINES = `${YBI_BASE}/pipeline`;
const RUNS = `${YBI_BASE}/pipeline_run`;
/** The pages say why a call failed. */
const quiet = { skipErrorMessage: true };

/** Lists come bare, or under a name. */
export function toList<Entry>(answer: unknown): Entry[] {
  // A bare array is returned as it is. In a record the first of `results`, `data` and `items` that
  // holds an array wins: `{ results: null, data: [a] }` gives `[a]`. Any other answer gives an
  // empty list, while a failed call still rejects in the caller.
  if (Array.isArray(answer)) return answer;
  if (!isRecord(answer)) return [];
  return ([answer.results, answer.data, answer.items].find(Array.isArray) as Entry[] | undefined) ?? [];
}

/**
 * Entries pass through `withoutNulls` one by one, which is why they have to be objects.
 */
const list = async <Entry extends object>(path: string) =>
  toList<Entry>(await service.get(path, quiet)).map(withoutNulls);
/**
 * The answer is handed on without `withoutNulls`, so a run that comes from here isn't treated like
 * one from `listRuns`.
 */
const post = <Answer = unknown>(path: string, body?: object) => service.post<Answer>(path, body, quiet);

export const listPipelines = () => list<PipelineRecord>(`${PIPELINES}/`);
export const getPipeline = async (id: Id) =>
  withoutNulls(await service.get<PipelineRecord>(PIPELINES + pathOf`/${id}/`, quiet));
export const getPipelineVersions = (id: Id) => list<PipelineVersion>(PIPELINES + pathOf`/${id}/versions/`);
export const getPipelineDeployments = (id: Id) => list<PipelineDeployment>(PIPELINES + pathOf`/${id}/deployments/`);

type Draft = Omit<PipelineRecord, 'id'>;
/**
 * `listedAt` names the same path that `listPipelines` reads, so the two must change together.
 */
export const createPipeline = (pipeline: Draft) =>
  service.post<{ id: Id }>(`${PIPELINES}/`, pipeline, { ...quiet, listedAt: `${PIPELINES}/` });
export const updatePipeline = (id: Id, changes: Partial<Draft>) =>
  service.patch(PIPELINES + pathOf`/${id}/`, changes, quiet);

export const validatePipeline = (id: Id) =>
  post<{ valid: boolean; errors?: string[] }>(PIPELINES + pathOf`/${id}/validate/`);
export const publishPipeline = (id: Id) => post(PIPELINES + pathOf`/${id}/publish/`);
export const deployPipeline = (id: Id, environment: Environment, version: Id) =>
  post(PIPELINES + pathOf`/${id}/deploy/`, { environment, version });
/**
 * The version to go back to has to be named by the caller, as with a deployment; nothing here
 * picks the previous one.
 */
export const rollbackPipeline = (id: Id, environment: Environment, version: Id) =>
  post(PIPELINES + pathOf`/${id}/rollback/`, { environment, version });
/**
 * The key holds the pipeline and the environment, so starts in two environments count as different
 * ones. The last function looks up the pipeline's runs, whose `task_id` is the pipeline's id; both
 * sides become strings, so 7 matches "7".
 */
export const runPipeline = (id: Id, target: { environment: Environment }) =>
  startOnce(
    `pipeline ${id} ${target.environment}`,
    () => post(PIPELINES + pathOf`/${id}/run/`, target),
    async () => (await listRuns()).filter(({ task_id }) => String(task_id) === String(id)),
  );

/**
 * A row is either an array of values or a record, so whoever shows `data` has to handle both.
 */
export interface PipelinePreview {
  columns: unknown[];
  data: (unknown[] | Json)[];
  schema?: ResourceSchema;
}

export const previewPipeline = (id: Id, request: { source_key: string; resource: string; limit: number }) =>
  post<PipelinePreview>(PIPELINES + pathOf`/${id}/preview/`, request);
export const listPipelineResources = (id: Id, request: { source_key: string }) =>
  post<{ resources?: DiscoveredResource[] }>(PIPELINES + pathOf`/${id}/resources/`, request);
export const getPipelineResourceSchema = (id: Id, source: Partial<PipelineSource>) =>
  post<{ schema?: ResourceSchema }>(PIPELINES + pathOf`/${id}/schema/`, source);

export const listRuns = () => list<PipelineRun>(`${RUNS}/`);
export const getRunStages = (id: Id) => list<RunStage>(RUNS + pathOf`/${id}/stages/`);
export const listTaskRunEvents = (id: Id) => list<RunEvent>(RUNS + pathOf`/${id}/events/`);
export const cancelTaskRun = (id: Id, why: { reason: string }) => post<PipelineRun>(RUNS + pathOf`/${id}/cancel/`, why);
/**
 * A retry knows the run but not its pipeline, so the lookup first finds that run's `task_id` and
 * then the other runs that share it. The retried run is left out because it was there before: with
 * runs 4 and 5 of one pipeline, retrying 4 yields 5.
 */
export const retryPipelineRun = (id: Id) =>
  startOnce(
    `pipeline run ${id}`,
    () => post(RUNS + pathOf`/${id}/retry/`),
    async () => {
      const runs = await listRuns();
      const pipeline = runs.find((run) => run.id === id)?.task_id;
      return runs.filter((run) => run.task_id === pipeline && run.id !== id);
    },
  );

/**
 * The type below is derived from this list, so a new entry extends both at once.
 */
export const RESOLUTIONS = ['succeeded', 'failed', 'retry'] as const;
export type Resolution = (typeof RESOLUTIONS)[number];
export const resolvePipelineRun = (id: Id, answer: { resolution: Resolution; note: string }) =>
  post<{ resolved_run?: PipelineRun; retry_run?: PipelineRun }>(RUNS + pathOf`/${id}/resolve/`, answer);

/**
 * These five take no pipeline id, unlike `getPipelineVersions` and `getPipelineDeployments`, so
 * narrowing to one pipeline is left to the caller.
 */
export const listSourceStates = () => list<SourceState>(`${YBI_BASE}/pipeline_source_state/`);
export const listDeployments = () => list<PipelineDeployment>(`${YBI_BASE}/pipeline_deployment/`);
export const listVersions = () => list<PipelineVersion>(`${YBI_BASE}/pipeline_version/`);
export const listQuality = () => list<QualityResult>(`${YBI_BASE}/pipeline_quality/`);
export const listAssets = () => list<DataAsset>(`${YBI_BASE}/pipeline_asset/`);
