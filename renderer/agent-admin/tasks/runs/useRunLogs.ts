import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AutomationRun } from '../../../services/agent/automation';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useTold } from '../../parts/useTold';
import { hasMoreRuns, joinRuns, RUN_LOG_PAGE_SIZE, reaches, runsIn } from './runLog';

interface Logs {
  /** The task whose runs these are; undefined for all. */
  of?: string;
  runs: AutomationRun[];
  page: number;
  hasMore: boolean;
  isLoaded: boolean;
  hasFailed?: boolean;
}

const NONE: Logs = { runs: [], page: 0, hasMore: false, isLoaded: false };

/** The runs of one task or of all, page by page. A refresh puts new ones before those that are loaded. */
export function useRunLogs(taskId: string | undefined) {
  const { t } = useTranslation('pages/automation');
  const told = useTold();
  const [logs, setLogs] = useState(NONE);
  const [isLoadingMore, setLoadingMore] = useState(false);
  const latest = useRef({ logs, taskId });
  latest.current = { logs, taskId };

  const read = useCallback(
    async (page: number, join: (shown: Logs, runs: AutomationRun[], hasMore: boolean) => Partial<Logs>) => {
      const answer = await quietAgentApi.getAutomationRunLogs({ taskId, page, pageSize: RUN_LOG_PAGE_SIZE });
      if (latest.current.taskId !== taskId) return; // the user looks at another task
      const runs = runsIn(answer);
      const hasMore = hasMoreRuns(answer, page);
      setLogs((shown) => {
        const known = shown.of === taskId ? shown : NONE;
        return { ...known, of: taskId, isLoaded: true, hasFailed: false, ...join(known, runs, hasMore) };
      });
    },
    [taskId],
  );

  const operations = useMemo(
    () => ({
      /** Begins anew with the first page. */
      async reload(): Promise<void> {
        const isRead = await told(() => read(1, (_shown, runs, hasMore) => ({ runs, page: 1, hasMore })), {
          failure: t('loadFailed'),
        });
        if (isRead || latest.current.taskId !== taskId) return;
        setLogs((shown) => (shown.isLoaded && shown.of === taskId ? shown : { ...NONE, of: taskId, hasFailed: true }));
      },
      /** Nobody asked for it, so a failure is no news: the next one brings what is missing. */
      refresh: () =>
        read(1, (shown, runs, hasMore) =>
          reaches(runs, shown.runs) ? { runs: joinRuns(runs, shown.runs) } : { runs, page: 1, hasMore },
        ).catch(() => {}),
      async loadMore(): Promise<void> {
        setLoadingMore(true);
        const page = latest.current.logs.page + 1;
        await told(() => read(page, (shown, runs, hasMore) => ({ runs: joinRuns(shown.runs, runs), page, hasMore })), {
          failure: t('loadFailed'),
        });
        setLoadingMore(false);
      },
    }),
    [read, told, t],
  );
  useEffect(() => void operations.reload(), [operations]);
  return { ...(logs.of === taskId ? logs : NONE), isLoadingMore, ...operations };
}
