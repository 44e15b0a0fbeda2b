/*
 * Builds a connected set of sample pipelines with their versions, deployments, runs, source
 * states, assets and quality results. Each plan is worked through once: its sources form the
 * draft, its number of versions decides the environments, and each environment gets a deployment,
 * states and runs. Ids are derived from the plan's place or from the length of the list being
 * filled, so the order of the pushes sets them. All times are counted back from the moment passed
 * in.
 */
import type {
  DataAsset,
  Environment,
  PipelineDeployment,
  PipelineRecord,
  PipelineRun,
  PipelineSource,
  PipelineVersion,
  QualityResult,
  SourceState,
} from '../../renderer/contracts/pipelines';

export interface StoredVersion extends PipelineVersion {
  /** What the draft was when it was published. */
  config: PipelineRecord['draft_config'];
}

/**
 * The lists refer to one another by id: `pipeline_definition` names the pipeline, or `task_id` in
 * a run, while `active_version` and `pipeline_version` name a version.
 */
export interface PipelineBook {
  pipelines: (PipelineRecord & { id: number })[];
  versions: StoredVersion[];
  deployments: PipelineDeployment[];
  runs: PipelineRun[];
  states: SourceState[];
  quality: QualityResult[];
  assets: DataAsset[];
}

/**
 * The last number steers the rest: 0 leaves a draft without runs or assets, 1 deploys to test
 * alone, and more deploy to both environments.
 */
const PLANS: [name: string, description: string, tables: string[], versions: number][] = [
  ['订单入湖', '每晚抽取订单与客户', ['销售订单', '华东客户清单'], 3],
  ['库存快照', '每小时同步仓库库存', ['库存快照'], 2],
  ['项目数据', '项目任务与部门', ['项目任务', '部门'], 1],
  ['物流轨迹', '从物流接口抽取，尚未发布', ['tracking'], 0],
];

/** Four pipelines: two of them run in both environments, and nobody knows how one run has ended. */
export function pipelineBook(now: Date): PipelineBook {
  const ago = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString();
  const book: PipelineBook = {
    pipelines: [],
    versions: [],
    deployments: [],
    runs: [],
    states: [],
    quality: [],
    assets: [],
  };
  for (const [place, [name, description, tables, count]] of PLANS.entries()) {
    const id = 601 + place;
    // Tied to the last plan by its place; a plan put in front of it has to move this number too.
    const isApplication = place === 3;
    const connection_ref = { kind: isApplication ? ('external_connection' as const) : ('datasource' as const), id: 1 };
    const sources = tables.map(
      (resource, position): PipelineSource => ({
        source_key: `source_${position + 1}`,
        resource,
        source_type: isApplication ? 'external_connection' : 'db',
        datasource_id: isApplication ? '' : 1,
        external_connection_id: isApplication ? 1 : null,
        resource_kind: isApplication ? 'endpoint' : 'table',
        catalog: '',
        schema: isApplication ? '' : 'business',
        table: isApplication ? '' : resource,
        schema_hash: `hash-${resource}`,
        selected_fields: [],
        extraction_mode: position ? 'full' : 'incremental',
        filter_config: {},
        pagination_config: {},
        ods: { table: `ods_${resource}` },
        enabled: position === 0,
      }),
    );
    // `sources` and `resources` are the same array, and each version below keeps this very object
    // as its `config`. Changing the draft in place would change the published versions with it.
    const draft_config = { connection_ref, sources, resources: sources, retention_days: 30 };
    book.pipelines.push({
      id,
      name,
      description,
      connection_ref,
      draft_config,
      schedule_config:
        place === 1
          ? { mode: 'scheduled', frequency: 'interval', interval_minutes: 60 }
          : place === 0
            ? { mode: 'scheduled', frequency: 'daily', time: '02:00' }
            : {},
      enabled: count > 0,
      status: count ? 'published' : 'draft',
      update_time: ago(place * 30 + 2),
    });
    // Pipeline 601 gets the versions 6011 to 6013, created 149, 77 and 5 hours ago. `unshift` puts
    // the newest first. The ids stay apart as long as a pipeline has fewer than ten versions.
    for (let number = 1; number <= count; number++) {
      const status = number === count ? 'published' : 'superseded';
      const version = { id: id * 10 + number, pipeline_definition: id, number, status, created_by: '林清' };
      book.versions.unshift({ ...version, create_time: ago((count - number) * 72 + 5), config: draft_config });
    }
    const environments: Environment[] = count > 1 ? ['test', 'production'] : count ? ['test'] : [];
    for (const environment of environments) {
      // Test runs the newest version and production the one before: 6013 and 6012 for pipeline
      // 601. Production exists only from two versions on, so the number never falls below 1.
      const active = id * 10 + (environment === 'test' ? count : count - 1);
      book.deployments.push({
        id: book.deployments.length + 1,
        environment,
        pipeline_definition: id,
        active_version: active,
        update_time: ago(5),
      });
      for (const [position, { source_key, resource }] of sources.entries()) {
        // States are kept for the active and the first version. Where these are the same, as with
        // 6021 in production, the Set leaves one.
        for (const version of new Set([active, id * 10 + 1])) {
          book.states.push({
            id: book.states.length + 1,
            environment,
            pipeline_definition: id,
            pipeline_version: version,
            source_key,
            resource,
            last_run_at: ago(3 + position),
            ...(position === 1 && environment === 'production' ? { last_error: '源表结构已变化：缺少列“等级”' } : {}),
            last_successful_batch_id: `batch-${version}-${position + 1}`,
          });
        }
      }
      // Six runs a day apart, the latest two hours ago, each finished six minutes after its start.
      // The fourth has failed; the unknown one gets no end.
      for (let run = 0; run < 6; run++) {
        const isUnknown = place === 1 && environment === 'production' && run === 0;
        const isFailed = !isUnknown && run === 3;
        book.runs.push({
          id: 7000 + book.runs.length,
          task_id: id,
          environment,
          pipeline_version: active,
          status: isUnknown ? 'unknown' : isFailed ? 'failed' : 'succeeded',
          started_at: ago(run * 24 + 2),
          ...(isUnknown ? {} : { finished_at: ago(run * 24 + 1.9) }),
          ...(isFailed && { error: '连接超时' }),
        });
      }
    }
    for (const [position, resource] of tables.entries()) {
      // A pipeline that was never published has produced no tables, so it has neither assets nor
      // quality results.
      if (!count) continue;
      book.assets.push({
        id: book.assets.length + 1,
        pipeline_definition: id,
        name: `ods_${resource}`,
        layer: 'ODS',
        status: 'active',
        tags: position ? ['客户'] : ['交易', '每日'],
        update_time: ago(3),
      });
      // Both ids are worked out before `push` adds anything, so the second needs + 2: the first
      // table gets 1 and 2, the next 3 and 4.
      book.quality.push(
        {
          id: book.quality.length + 1,
          pipeline_definition: id,
          rule: '主键不为空',
          resource,
          status: 'passed',
          score: 100,
          checked_at: ago(3),
        },
        {
          id: book.quality.length + 2,
          pipeline_definition: id,
          rule: '金额大于零',
          resource,
          status: position ? 'failed' : 'passed',
          score: position ? 87 : 99.5,
          checked_at: ago(3),
        },
      );
    }
  }
  // Newest first over all pipelines. ISO times in UTC sort as text just as they do in time. The
  // ids were given before, so they do not follow this order.
  book.runs.sort((one, other) => String(other.started_at).localeCompare(String(one.started_at)));
  return book;
}
