/*
 * Shows a list of job runs beside the log of one of them. The job list is loaded first; the run
 * picked from it supplies the id under which the log is loaded, so the log follows the choice
 * without a separate step. The list and the log report loading and failure apart, which lets a
 * failed log be retried while the jobs stay on screen.
 */
import { ReloadOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { getJobLog, getServerJobs } from '../../../services/serverConsole';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { inConsole } from '../frame/inConsole';
import { LogLines } from './LogLines';
import { formatDuration } from './lines';

/** The runs of the server's own jobs, and what each wrote. */
function ServerLog() {
  const { t } = useTranslation(['pages/systemLog', 'common']);
  const { value: jobs, hasFailed, loading, reload } = useLoaded('jobs', getServerJobs);
  const [chosen, choose] = useState<Id>();
  // Only the id is kept in state, so after a reload the row comes from the new list. With nothing
  // chosen, or a chosen run that is no longer listed, the first run stands in; with no jobs this
  // is undefined and the whole panel is left out.
  const shown = jobs?.find(({ id }) => id === chosen) ?? jobs?.[0];
  const log = useLoaded(shown?.id, getJobLog);

  async function refresh(): Promise<void> {
    await Promise.all([reload(), log.reload()]);
  }
  return (
    <PageContainer
      title={t('fuwuqirizhi')}
      actions={
        <Button icon={<ReloadOutlined />} loading={loading || log.loading} onClick={() => void refresh()}>
          {t('common:shuaxin')}
        </Button>
      }
    >
      {hasFailed && <LoadFailed onRetry={reload} />}
      {jobs?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} />}
      {shown && (
        <div className="yqt-server-log">
          <ul className="yqt-server-jobs">
            {jobs?.map(({ id, name, start_time, duration }) => (
              <li key={id}>
                <button type="button" aria-current={id === shown.id || undefined} onClick={() => choose(id)}>
                  <span>{name}</span>
                  <span>{formatDuration(duration)}</span>
                  <small>{formatTime(start_time)}</small>
                </button>
              </li>
            ))}
          </ul>
          {log.value !== undefined && <LogLines text={log.value} label={shown.name} />}
          {log.hasFailed && <LoadFailed onRetry={log.reload} />}
          {log.loading && log.value === undefined && <LoadingPage />}
        </div>
      )}
    </PageContainer>
  );
}
export default memo(inConsole(ServerLog));
