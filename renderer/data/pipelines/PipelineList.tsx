/*
 * Sets up the list of pipelines: its columns, the actions of a row and the button for a new one.
 * LiteList reads and shows the rows, while the actions lead to other pages and carry the current
 * environment along in the address.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { PipelineRecord } from '../../contracts/pipelines';
import { listPipelines } from '../../services/pipeline';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { liteColumns } from './columns';
import { LiteList } from './LiteList';
import { PipelineStatus } from './PipelineStatus';
import { useWpgsLiteContext } from './usePipelineFrame';

const { f_pipeline_add, f_pipeline_edit, f_pipeline_log, f_pipeline_run, f_pipeline_publish } = PERMISSIONS.m_pipeline;

/** All pipelines. */
export function PipelineList() {
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const { environment } = useWpgsLiteContext();
  // The path has to end in '?' or '&', because the environment is appended directly.
  // 'runs?pipeline=7&' becomes '/dataspace/pipelines/runs?pipeline=7&environment=…'; without the
  // '&' the id and the next name would run together.
  const pathTo = (path: string) => `/dataspace/pipelines/${path}environment=${environment}`;
  const columns = useMemo(() => {
    const { text, time, status, column } = liteColumns<PipelineRecord>(t);
    return [
      text('name', 'name', 200),
      text('description', 'description', 260),
      status(),
      column('enabled', 'enabled', 90, {
        // The flag becomes one of two states, so a record without it is shown as paused.
        render: (enabled) => <PipelineStatus status={enabled ? 'enabled' : 'paused'} />,
      }),
      time('update_time', 'updated'),
    ];
  }, [t]);
  // Made again when the environment changes, since the addresses contain it through pathTo;
  // without that dependency the actions would lead to the former environment.
  const actions = useMemo<TableAction<PipelineRecord>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_pipeline_edit,
        onClick: ({ id }) => navigate(pathTo(`${id}?`)),
      },
      {
        key: 'open',
        label: t('common:chakan'),
        permission: hasFeature(f_pipeline_run) ? f_pipeline_run : f_pipeline_publish,
        // Editing and viewing open the same page, so whoever may edit gets just the first. An
        // action names a single right, so viewing asks for the right to run if the user has it and
        // otherwise for the right to publish.
        hidden: () => hasFeature(f_pipeline_edit),
        onClick: ({ id }) => navigate(pathTo(`${id}?`)),
      },
      { key: 'topology', label: t('topology'), onClick: ({ id }) => navigate(pathTo(`${id}/topology?`)) },
      {
        key: 'runs',
        label: t('views.runs'),
        permission: f_pipeline_log,
        onClick: ({ id }) => navigate(pathTo(`runs?pipeline=${id}&`)),
      },
      {
        key: 'versions',
        label: t('views.versions'),
        // The pipeline goes into the query, unlike the topology above, where the id is part of the
        // path.
        onClick: ({ id }) => navigate(pathTo(`versions?pipeline=${id}&`)),
      },
    ],
    [t, navigate, environment, hasFeature],
  );
  return (
    <LiteList
      view=""
      load={listPipelines}
      columns={columns}
      actions={actions}
      buttons={
        hasFeature(f_pipeline_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => navigate(pathTo('new?'))}>
            {t('createPipeline')}
          </Button>
        )
      }
    />
  );
}
