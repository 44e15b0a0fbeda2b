/*
 * Lists pipeline runs and, for the selected one, shows its details, stages and events along with
 * the actions that its status permits. The list loads runs and pipeline names together and passes
 * each selected run to RunDetail with a refresh function. RunDetail loads stages and events by run
 * id and status, and sends cancel, retry and resolve through one shared helper that confirms,
 * acts, reports and then refreshes. A refresh that brings a new status therefore also reloads the
 * stages and changes the buttons.
 */
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PipelineRun, RunEvent, RunStage } from '../../contracts/pipelines';
import type { Id } from '../../contracts/widget';
import type { TextIn, TextKey } from '../../locales/texts';
import {
  cancelTaskRun,
  getRunStages,
  listPipelines,
  listRuns,
  listTaskRunEvents,
  RESOLUTIONS,
  type Resolution,
  resolvePipelineRun,
  retryPipelineRun,
} from '../../services/pipeline';
import { failureText } from '../../shell/core/failures';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { type ConfirmRequest, showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../shell/ui/list/formatTime';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { DetailList } from '../parts/DetailList';
import { liteColumns, withNames } from './columns';
import { LiteList } from './LiteList';
import { PipelineStatus } from './PipelineStatus';
import { useWpgsLiteContext } from './usePipelineFrame';
import { VersionNumber } from './VersionNumber';

/**
 * A run as the list shows it, with the pipeline name that load adds through withNames.
 */
type Run = PipelineRun & { pipeline_name: string };

/**
 * Queued counts as running here: such a run can be cancelled and not retried, and LiteList gets
 * the same test as isChanging.
 */
const isRunning = ({ status }: PipelineRun) => status === 'running' || status === 'queued';

/** What has run, and how it ended; each run with its stages and events. */
export function RunList() {
  const { t } = useTranslation('pages/wpgsLite');
  const { pipeline } = useWpgsLiteContext();
  const [selectedId, setSelectedId] = useState<Id>();
  const columns = useMemo(() => {
    const { text, number, time, status, column } = liteColumns<Run>(t);
    return [
      text('pipeline_name', 'pipeline', 160),
      column('environment', 'environment', 115, {
        // The cell value is the last part of a translation key, so a run without an environment
        // must skip the lookup and show an empty cell.
        render: (name) => (name ? t(`environments.${name as TextIn<'pages/wpgsLite', 'environments'>}`) : ''),
      }),
      status(),
      number('rows', 'rows'),
      time('started_at', 'startedAt'),
      time('finished_at', 'finishedAt'),
      text('error', 'error', 200),
    ];
  }, [t]);

  async function load(): Promise<Run[]> {
    // The names are an extra: if the pipelines cannot be read, an empty list stands in and the
    // runs still load. A failure of listRuns is not caught here and rejects the load.
    const [runs, pipelines] = await Promise.all([listRuns(), listPipelines().catch(() => [])]);
    // A run refers to its pipeline by task_id, which may be a number, hence the comparison as
    // text.
    const own = pipeline ? runs.filter(({ task_id }) => String(task_id) === pipeline) : runs;
    // The rows of the other lists carry their pipeline in pipeline_definition, so each run gets a
    // copy of its task_id under that name before withNames sees it. The spread leaves the loaded
    // runs themselves unchanged.
    return withNames(
      own.map((run) => ({ ...run, pipeline_definition: run.task_id })),
      pipelines,
    );
  }
  return (
    <LiteList
      view="runs"
      load={load}
      columns={columns}
      isChanging={isRunning}
      selectedId={selectedId}
      onSelect={setSelectedId}
      detail={(run, refresh) => <RunDetail run={run} refresh={refresh} />}
    />
  );
}

/**
 * Shared empty lists keep the same reference from render to render, where a fresh [] would look
 * like a change.
 */
const NO_STAGES: RunStage[] = [];
const NO_EVENTS: RunEvent[] = [];

/**
 * Shows one run and the buttons for it, which appear to users who hold the run permission. The
 * status picks exactly one of them: running or queued offers cancel, unknown offers the menu of
 * resolutions, and any other status, such as failed, offers retry.
 */
function RunDetail({ run, refresh }: { run: Run; refresh(): Promise<void> }) {
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const { id, status } = run;
  // Another state has other stages; a late answer for another run is dropped.
  const { value: detail } = useLoaded(`${id} ${status}`, async () => {
    try {
      // Both answers are needed: if either request fails, the catch reports it once and both lists
      // come out empty.
      const [stages, events] = await Promise.all([getRunStages(id), listTaskRunEvents(id)]);
      return { stages, events };
    } catch (failure) {
      message.error(await failureText(failure, t('loadFailed')));
      return { stages: NO_STAGES, events: NO_EVENTS };
    }
  });

  /** Asks, acts, says what has come of it, and reads the list again. */
  const act = (
    key: 'cancel' | 'retry' | 'resolve',
    request: ConfirmRequest,
    action: () => Promise<TextKey<'pages/wpgsLite'>[]>,
  ) =>
    showConfirm({
      cancelText: t('close'),
      ...request,
      // The action returns the keys of its success messages, shown in that order, and the refresh
      // follows so that the list reads the state after the change. A failed action skips both and
      // shows the server's failure, with the text for this key, such as retryFailed, as the
      // fallback.
      async onOk() {
        try {
          for (const text of await action()) message.success(t(text));
          await refresh();
        } catch (failure) {
          message.error(await failureText(failure, t(`${key}Failed`)));
        }
      },
    });

  const cancel = () =>
    act(
      'cancel',
      { title: t('confirmCancel'), content: t('cancelDescription'), okText: t('cancelRun'), type: 'error' },
      async () => {
        // The reason goes to the server as text in the language that the user has chosen.
        await cancelTaskRun(id, { reason: t('cancelReason') });
        return ['runCancelled'];
      },
    );
  const retry = () =>
    act('retry', { title: t('confirmRetry'), content: t('retryDescription'), okText: t('retryPipeline') }, async () => {
      await retryPipelineRun(id);
      return ['pipelineRetryQueued'];
    });
  const resolve = (resolution: Resolution) =>
    act(
      'resolve',
      {
        title: t('resolveUnknown'),
        content: t('resolveUnknownDescription'),
        okText: t(`resolutions.${resolution}`),
      },
      async () => {
        // The answer, not the chosen resolution, tells whether a new run follows. With retry_run
        // set, two messages appear, first that the unknown state is resolved and then that a retry
        // is queued; otherwise just the first.
        const { retry_run } = await resolvePipelineRun(id, { resolution, note: t('resolvedFromWorkbench') });
        return retry_run ? ['unknownResolved', 'pipelineRetryQueued'] : ['unknownResolved'];
      },
    );

  // The detail is undefined until the first load has answered, so both lists start out empty.
  const { stages = NO_STAGES, events = NO_EVENTS } = detail ?? {};
  return (
    <>
      <DetailList
        title={run.pipeline_name}
        items={[
          { key: 'id', label: t('run'), value: id },
          { key: 'status', label: t('status.title'), value: <PipelineStatus status={status} /> },
          {
            key: 'version',
            label: t('version'),
            value: run.pipeline_version && <VersionNumber pipeline={run.task_id} version={run.pipeline_version} />,
          },
          { key: 'started', label: t('startedAt'), value: formatTime(run.started_at) },
          { key: 'finished', label: t('finishedAt'), value: formatTime(run.finished_at) },
          { key: 'error', label: t('error'), value: run.error },
        ]}
      />
      {hasFeature(PERMISSIONS.m_pipeline.f_pipeline_run) && (
        <div className="yqt-lite-actions">
          {isRunning(run) && (
            <Button danger onClick={cancel}>
              {t('cancelRun')}
            </Button>
          )}
          {status === 'unknown' && (
            <ChoiceMenu
              menu={{
                items: RESOLUTIONS.map((key) => ({ key, label: t(`resolutions.${key}`) })),
                // The menu items are built from RESOLUTIONS with the resolution as their key,
                // which is what makes this cast hold.
                onClick: ({ key }) => resolve(key as Resolution),
              }}
            >
              <Button type="primary">{t('resolveUnknown')}</Button>
            </ChoiceMenu>
          )}
          {!isRunning(run) && status !== 'unknown' && <Button onClick={retry}>{t('retryPipeline')}</Button>}
        </div>
      )}
      <DetailList
        title={t('stages')}
        items={stages.map((stage) => ({
          key: String(stage.id),
          label: t(`stage.${stage.name}`, { defaultValue: stage.name }),
          value: (
            <>
              <PipelineStatus status={stage.status} /> {stage.rows}
            </>
          ),
        }))}
      />
      <DetailList
        title={t('events')}
        items={events.map(({ id: key, time, message: text }) => ({
          key: String(key),
          label: formatTime(time),
          value: text,
        }))}
      />
    </>
  );
}
