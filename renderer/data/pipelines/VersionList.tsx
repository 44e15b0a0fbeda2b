/*
 * Lists the published versions of pipelines with the environments where each is active, and offers
 * to roll an environment back to one of them. The load function reads pipelines, versions and
 * deployments together and joins them by id. The rollback action asks first, calls the server for
 * the environment in the context, and then announces the change with a window event.
 */
import { Tag } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Environment, PipelineVersion } from '../../contracts/pipelines';
import {
  getPipeline,
  getPipelineDeployments,
  getPipelineVersions,
  listDeployments,
  listPipelines,
  listVersions,
  rollbackPipeline,
} from '../../services/pipeline';
import { failureText } from '../../shell/core/failures';
import { PERMISSIONS } from '../../shell/core/permissions';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { liteColumns, withNames } from './columns';
import { LiteList } from './LiteList';
import { REFRESH_EVENT, useWpgsLiteContext } from './usePipelineFrame';

interface Version extends PipelineVersion {
  /**
   * Added by load through withNames.
   */
  pipeline_name: string;
  /** Where it runs. */
  environments: Environment[];
}

/** What was published, and where it runs. */
export function VersionList() {
  const { t } = useTranslation('pages/wpgsLite');
  const message = useMessage();
  const { environment, pipeline } = useWpgsLiteContext();
  const columns = useMemo(() => {
    const { text, number, time, status, column } = liteColumns<Version>(t);
    return [
      text('pipeline_name', 'pipeline', 180),
      number('number', 'version', 90),
      status(),
      column('environments', 'deployedTo', 160, {
        sorter: false,
        // A version that is active nowhere has an empty array and so an empty cell.
        render: (names) => (names as Environment[]).map((name) => <Tag key={name}>{t(`environments.${name}`)}</Tag>),
      }),
      text('created_by', 'createdBy', 110),
      time('create_time', 'created'),
    ];
  }, [t]);

  async function load(): Promise<Version[]> {
    // For one pipeline the narrower requests are used, so no filter is needed afterwards; its
    // record is wrapped in an array to match the list.
    const [pipelines, versions, deployments] = await Promise.all([
      pipeline ? getPipeline(pipeline).then((one) => [one]) : listPipelines(),
      pipeline ? getPipelineVersions(pipeline) : listVersions(),
      pipeline ? getPipelineDeployments(pipeline) : listDeployments(),
    ]);
    // A version can be active in several environments and then collects them all. Ids are compared
    // as text, so an active_version of 4 matches the id "4".
    return withNames(versions, pipelines).map((version) => ({
      ...version,
      environments: deployments
        .filter(({ active_version }) => String(active_version) === String(version.id))
        .map((deployment) => deployment.environment),
    }));
  }

  // Both callbacks read environment, so the actions are rebuilt when it changes; otherwise a
  // rollback could go to the environment chosen before.
  const actions = useMemo<TableAction<Version>[]>(
    () => [
      {
        key: 'rollback',
        label: t('rollback'),
        permission: PERMISSIONS.m_pipeline.f_pipeline_publish,
        // A version that already runs in the chosen environment cannot be rolled back to there,
        // but it can be once another environment is chosen.
        disabled: ({ environments }) => environments.includes(environment),
        onClick: ({ id, pipeline_definition, number, pipeline_name }) =>
          showConfirm({
            title: t('confirmRollback'),
            content: t('rollbackDescription', {
              name: pipeline_name,
              version: number ?? id,
              environment: t(`environments.${environment}`),
            }),
            okText: t('rollback'),
            async onOk() {
              try {
                await rollbackPipeline(pipeline_definition, environment, id);
                message.success(t('pipelineRolledBack'));
                // Sent after the server has accepted the rollback, so that listeners read the new
                // deployment. A failure skips it and shows a message instead.
                window.dispatchEvent(new Event(REFRESH_EVENT));
              } catch (failure) {
                message.error(await failureText(failure, t('rollbackFailed')));
              }
            },
          }),
      },
    ],
    [t, message, environment],
  );
  return <LiteList view="versions" load={load} columns={columns} actions={actions} />;
}
