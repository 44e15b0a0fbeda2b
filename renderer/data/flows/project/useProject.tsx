/*
 * Gives the project pages their common head and application picker, and opens single flows. The
 * address holds the state: appid and view are read from it, and both the tabs and the picker
 * change them by navigating.
 */
import { Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate, useParams } from 'react-router';
import { openAddress } from '../../../platform/openAddress';
import { selectApps } from '../../../shell/core/applications';
import { selectWorkBenchSlice } from '../../../shell/core/flowWorkbench';
import { useAppStore } from '../../../shell/core/store';
import { useMayOpen } from '../../../shell/core/visibleRoutes';
import { getAppKeyString } from '../../../shell/ui/appKey';

const VIEWS = ['scenes', 'summary', 'runs'] as const;
/**
 * Takes the place of an application id in the address, and is a string like the other route
 * parameters.
 */
export const PLATFORM = '0';

/** The application whose flows a page is about, and the head that its three pages share. */
export function useProject() {
  const { t } = useTranslation('pages/flows');
  const { appid = PLATFORM } = useParams();
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const apps = useAppStore(selectApps);
  const mayOpen = useMayOpen();
  const view = pathname.split('/').at(-1) ?? '';

  const head = useMemo(
    () => ({
      title: t('project.title'),
      tabs: VIEWS.filter((key) => mayOpen(`/dataspace/project/${appid}/${key}`)).map((key) => ({
        key,
        label: t(`project.${key}`),
      })),
      activeTab: view,
      onTabChange: (key: string) => navigate(`/dataspace/project/${appid}/${key}`),
    }),
    [t, view, appid, navigate, mayOpen],
  );
  // Changes the application and keeps the view: on /dataspace/project/5/runs, choosing 7 leads to
  // /dataspace/project/7/runs. The ids become strings because the value from the address is one
  // and has to match an option.
  const picker = (
    <Select
      className="yqt-project-app"
      aria-label={t('project.application')}
      value={appid}
      options={[
        ...apps.map(({ id, name }) => ({ value: String(id), label: name })),
        { value: PLATFORM, label: t('project.platform') },
      ]}
      onChange={(id) => navigate(`/dataspace/project/${id}/${view}`)}
    />
  );
  return { appid, head, picker };
}

/**
 * The state is JSON with a numeric id, so "12" becomes {"id":12}, encoded because quotes and
 * braces can't stand in a query as they are.
 */
export const workbenchOf = (id: string | number) =>
  `/flows/workbench?state=${encodeURIComponent(JSON.stringify({ id: Number(id) }))}`;

/** Flows that were drawn by hand open in the designer, those of a finished scene in their short form. */
export function useOpenFlow() {
  const { appid = PLATFORM } = useParams();
  const { unbindFlowId } = useAppStore(selectWorkBenchSlice);
  return (id: string | number, sceneType: number | undefined) => {
    // One of the three is enough. The id may come as a string, which includes would not find among
    // numbers.
    const isDrawn = appid === PLATFORM || sceneType === -1 || unbindFlowId.includes(Number(id));
    openAddress(isDrawn ? workbenchOf(id) : `/config/${id}${getAppKeyString()}`);
  };
}
