/*
 * Shows the providers or the usage of the models as tabs of one page. The address holds the chosen
 * tab, so a link or a reload opens the same one.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { ProvidersTab } from './providers/ProvidersTab';
import { UsageTab } from './usage/UsageTab';

const TABS = ['providers', 'usage'] as const;

/** The models with which all agents think, and what they cost. */
export default function AiModuleManagement() {
  const { t } = useTranslation('pages/aiModuleManage');
  const [query, setQuery] = useSearchParams();
  // An absent or unknown tab in the address falls back to the providers.
  const tab = TABS.find((key) => key === query.get('tab')) ?? 'providers';
  const layout = useMemo(
    () => ({ title: t('title'), tabs: TABS.map((key) => ({ key, label: t(`tabs.${key}`) })) }),
    [t],
  );
  const Tab = tab === 'usage' ? UsageTab : ProvidersTab;
  return (
    <Tab layout={{ ...layout, activeTab: tab, onTabChange: (key) => setQuery({ tab: key }, { replace: true }) }} />
  );
}
