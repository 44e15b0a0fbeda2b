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
export function useRunLogs(taskId: string | undefined, mayRead: boolean) {
  const { t } = useTranslation('pages/automation');
  const told = useTold();
  const [logs, setLogs] = useState(NONE);
  const [isLoadingMore, setLoadingMore] = useState(false);
  const latest = useRef({ logs, taskId });
  latest.current = { logs, taskId };

  const read = useCallback(
    async (page: number) => {
      const answer = await quietAgentApi.getAutomationRunLogs({ taskId, page, pageSize: RUN_LOG_PAGE_SIZE });
      return { runs: runsIn(answer), page, hasMore: hasMoreRuns(answer, page) };
    },
    [taskId],
  );
  const show = useCallback(
    (change: (shown: Logs) => Partial<Logs>) => {
      if (latest.current.taskId !== taskId) return; // the user looks at another task
      setLogs((before) => {
        const shown = before.of === taskId ? before : NONE;
        return { ...shown, of: taskId, isLoaded: true, hasFailed: false, ...change(shown) };
      });
    },
    [taskId],
  );

  const operations = useMemo(
    () => ({
      /** As many pages as are shown, all at once: whoever deletes an old run stays where he is. */
      async reload(): Promise<void> {
        if (!mayRead) return;
        const { logs: shown } = latest.current;
        const wanted = shown.of === taskId ? shown.page : 1;
        const isRead = await told(
          async () => {
            let found = await read(1);
            while (found.hasMore && found.page < wanted) {
              const next = await read(found.page + 1);
              found = { ...next, runs: joinRuns(found.runs, next.runs) };
            }
            show(() => found);
          },
          { failure: t('loadFailed') },
        );
        if (isRead || latest.current.taskId !== taskId) return;
        setLogs((before) =>
          before.isLoaded && before.of === taskId ? before : { ...NONE, of: taskId, hasFailed: true },
        );
      },
      /** Nobody asked for it, so a failure is no news: the next one brings what is missing. */
      async refresh(): Promise<void> {
        const found = mayRead ? await read(1).catch(() => undefined) : undefined;
        if (found) show(({ runs }) => (reaches(found.runs, runs) ? { runs: joinRuns(found.runs, runs) } : found));
      },
      async loadMore(): Promise<void> {
        setLoadingMore(true);
        await told(
          async () => {
            const next = await read(latest.current.logs.page + 1);
            show(({ runs }) => ({ ...next, runs: joinRuns(runs, next.runs) }));
          },
          { failure: t('loadFailed') },
        );
        setLoadingMore(false);
      },
    }),
    [read, show, told, t, mayRead],
  );
  useEffect(() => void operations.reload(), [operations]);
  return { ...(logs.of === taskId ? logs : NONE), isLoadingMore, ...operations };
}
