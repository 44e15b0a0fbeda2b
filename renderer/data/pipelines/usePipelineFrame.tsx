import { Segmented } from 'antd';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import type { Environment } from '../../contracts/pipelines';
import { useMayOpen } from '../../shell/core/visibleRoutes';
import type { PageTab } from '../../shell/ui/page/PageTabs';

const ENVIRONMENTS: Environment[] = ['test', 'production'];
const VIEWS = ['', 'runs', 'states', 'versions', 'quality', 'assets'] as const;
export type PipelineView = (typeof VIEWS)[number];

/** Asks the pages of pipelines to read their records again. */
export const REFRESH_EVENT = 'wpgs-lite-refresh';

/** The environment that the pages speak of, and the one pipeline whose records they show, if the address names one. */
export function useWpgsLiteContext() {
  const [address, setAddress] = useSearchParams();
  const environment = ENVIRONMENTS.find((one) => one === address.get('environment')) ?? 'production';
  const pipeline = address.get('pipeline') ?? undefined;
  return {
    environment,
    pipeline,
    setEnvironment(next: Environment) {
      const query = new URLSearchParams(address);
      query.set('environment', next);
      setAddress(query, { replace: true });
    },
    /** An address of these pages with the same environment. */
    pathTo(path: string, query: Record<string, string> = {}) {
      return `/dataspace/pipelines${path && `/${path}`}?${new URLSearchParams({ environment, ...query })}`;
    },
  };
}

export function EnvironmentSwitch() {
  const { t } = useTranslation('pages/wpgsLite');
  const { environment, setEnvironment } = useWpgsLiteContext();
  return (
    <Segmented
      value={environment}
      aria-label={t('environment')}
      options={ENVIRONMENTS.map((value) => ({ value, label: t(`environments.${value}`) }))}
      onChange={setEnvironment}
    />
  );
}

/** What the lists of pipelines have in common: they are tabs of one page. */
export function usePipelineFrame(view: PipelineView) {
  const { t } = useTranslation('pages/wpgsLite');
  const navigate = useNavigate();
  const { pipeline, pathTo } = useWpgsLiteContext();
  const mayOpen = useMayOpen();
  const tabs = useMemo(
    (): PageTab[] =>
      VIEWS.filter((key) => mayOpen(`/dataspace/pipelines/${key}`)).map((key) => ({
        key,
        label: t(`views.${key || 'pipelines'}`),
      })),
    [t, mayOpen],
  );
  return {
    title: t('title'),
    tabs,
    activeTab: view,
    onTabChange: (next: string) => void navigate(pathTo(next, next && pipeline ? { pipeline } : {})),
  };
}

export function useRefreshEvent(refresh: () => unknown): void {
  useEffect(() => {
    const listener = () => void refresh();
    window.addEventListener(REFRESH_EVENT, listener);
    return () => window.removeEventListener(REFRESH_EVENT, listener);
  }, [refresh]);
}
