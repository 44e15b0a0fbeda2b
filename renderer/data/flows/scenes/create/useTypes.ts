import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import type { SceneType } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { getAppInterfaceAPI, getInterfaceAPI } from '../../../../services/flowScene';
import { getAppKey, getAppKeyObj } from '../../../../shell/ui/appKey';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';

/** A scene whose flow is drawn by hand. */
export const CUST_FLOW = 'custom_flow';

/** The applications of the "vkrd" pages that offer such scenes. */
const vkrd_appkeys: string[] = [];

/** What a page asks for beside its application, by a word in its address. */
const VARIANTS: { word: string; baseKey: string; query: Record<string, string> }[] = [
  { word: 'zezizi', baseKey: 'zezizi', query: { vendors: 'vu' } },
];

/** Where the kinds of scenes come from on this page, and whether flows drawn by hand are among them. */
export function sceneSource(pathname: string, appKey: string | undefined) {
  const isProject = pathname.includes('project');
  const hasCustom =
    isProject || pathname.includes('ddapp') || (pathname.includes('vkrd') && vkrd_appkeys.includes(appKey ?? ''));
  return { isProject, hasCustom, query: VARIANTS.find(({ word }) => pathname.includes(word))?.query ?? {} };
}

/** The kinds of scenes that can be made, in their groups. */
export function useTypes(appid: Id) {
  const { t } = useTranslation('components/createScene');
  const { pathname } = useLocation();
  const { isProject, hasCustom, query } = sceneSource(pathname, getAppKey());
  const { value, loading, hasFailed, reload } = useLoaded(appid, () =>
    isProject ? getAppInterfaceAPI(appid) : getInterfaceAPI({ ...getAppKeyObj(), appid, ...query }),
  );
  const types = useMemo(() => {
    const custom: SceneType = {
      id: CUST_FLOW,
      label: t('custom_flow'),
      scenario: t('flow_customization'),
      app: null,
      appkey: '',
      min_version: null,
      sort: null,
    };
    const offered = (value ?? []).filter(({ type }) => type !== -1);
    return value && hasCustom ? [...offered, custom] : offered;
  }, [value, hasCustom, t]);
  const scenarioList = [...new Set(types.map(({ scenario }) => scenario))];
  const [chosen, setScenario] = useState<string>();
  const scenario = chosen ?? scenarioList[0] ?? '';
  const typeList = types.filter((type) => type.scenario === scenario);
  return { typeList, scenarioList, scenario, setScenario, loading, hasFailed, reload };
}
