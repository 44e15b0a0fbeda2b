/*
 * Lists how far each source has been extracted in the chosen environment, with the details of the
 * selected state. The load function reads pipelines, deployments and states together, lets
 * currentStates drop those of other environments, pipelines or superseded versions, then adds
 * names and a derived status. The table and the detail both read that status, so statusOf is the
 * one place that decides it.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Environment, PipelineDeployment, SourceState } from '../../contracts/pipelines';
import type { Id } from '../../contracts/widget';
import {
  getPipeline,
  getPipelineDeployments,
  listDeployments,
  listPipelines,
  listSourceStates,
} from '../../services/pipeline';
import { formatTime } from '../../shell/ui/list/formatTime';
import { DetailList } from '../parts/DetailList';
import { liteColumns, withNames } from './columns';
import { LiteList } from './LiteList';
import { PipelineStatus } from './PipelineStatus';
import { useWpgsLiteContext } from './usePipelineFrame';
import { VersionNumber } from './VersionNumber';

/**
 * A source state with the two fields that load adds: the name of its pipeline and the status from
 * statusOf.
 */
type State = SourceState & { pipeline_name: string; status: string };

/**
 * The error is tested first, so a source that once succeeded and then broke shows as failed: batch
 * 12 with an error gives failed, batch 12 alone gives passed, and neither gives unknown.
 */
const statusOf = ({ last_error, last_successful_batch_id }: SourceState) => {
  if (last_error) return 'failed';
  return last_successful_batch_id ? 'passed' : 'unknown';
};

interface Wanted {
  environment: Environment;
  /**
   * Left undefined, it admits the states of every pipeline.
   */
  pipeline?: Id;
  deployments: readonly PipelineDeployment[];
}

/** The states of an environment, of a deployed pipeline only those of the version that runs there. */
export function currentStates(states: readonly SourceState[], { environment, pipeline, deployments }: Wanted) {
  // Maps each pipeline to the version active in this environment. Deployments without an active
  // version are left out, so their pipelines count as not deployed. Ids become text on both sides,
  // since a Map would treat 7 and "7" as different keys.
  const active = new Map(
    deployments
      .filter((one) => one.environment === environment && one.active_version)
      .map((one) => [String(one.pipeline_definition), String(one.active_version)]),
  );
  // If pipeline 7 runs version 3 here, its state for version 3 stays and the one for version 2
  // goes. Pipeline 8, with no entry in the map, keeps its states of all versions.
  return states.filter((state) => {
    const own = String(state.pipeline_definition);
    const version = active.get(own);
    return (
      state.environment === environment &&
      (pipeline === undefined || own === String(pipeline)) &&
      (version === undefined || version === String(state.pipeline_version))
    );
  });
}

/** How far each source has been extracted. */
export function SourceStateList() {
  const { t } = useTranslation('pages/wpgsLite');
  const { environment, pipeline } = useWpgsLiteContext();
  const [selectedId, setSelectedId] = useState<Id>();
  const columns = useMemo(() => {
    const { text, time, status } = liteColumns<State>(t);
    return [
      text('pipeline_name', 'pipeline', 160),
      text('resource', 'resource', 160),
      status(),
      text('last_successful_batch_id', 'lastBatch', 160),
      time('last_run_at', 'lastRun'),
      text('last_error', 'error', 240),
    ];
  }, [t]);

  async function load(): Promise<State[]> {
    // With a pipeline chosen, the single record is wrapped in an array so that both branches give
    // a list. The states are read whole in either case and narrowed afterwards. If one request
    // fails, the whole load fails.
    const [pipelines, deployments, states] = await Promise.all([
      pipeline ? getPipeline(pipeline).then((one) => [one]) : listPipelines(),
      pipeline ? getPipelineDeployments(pipeline) : listDeployments(),
      listSourceStates(),
    ]);
    const shown = currentStates(states, { environment, pipeline, deployments });
    // The status has to be added here because the source state has none of its own that the status
    // column could show.
    return withNames(shown, pipelines).map((state) => ({ ...state, status: statusOf(state) }));
  }
  return (
    <LiteList
      view="states"
      load={load}
      columns={columns}
      selectedId={selectedId}
      onSelect={setSelectedId}
      detail={(state) => (
        <DetailList
          title={state.resource ?? state.source_key}
          items={[
            { key: 'pipeline', label: t('pipeline'), value: state.pipeline_name },
            { key: 'status', label: t('status.title'), value: <PipelineStatus status={state.status} /> },
            { key: 'key', label: t('sourceKey'), value: state.source_key },
            {
              key: 'version',
              label: t('version'),
              value: state.pipeline_version && (
                <VersionNumber pipeline={state.pipeline_definition} version={state.pipeline_version} />
              ),
            },
            { key: 'batch', label: t('lastBatch'), value: state.last_successful_batch_id },
            { key: 'run', label: t('lastRun'), value: formatTime(state.last_run_at) },
            { key: 'error', label: t('error'), value: state.last_error },
          ]}
        />
      )}
    />
  );
}
