/*
 * Shows the user's skills and connectors as two tabs of one page. Only the manager of the chosen
 * tab is rendered, so a change of tab unmounts the other one and drops its local state.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { PageTabs } from '../../../shell/ui/page/PageTabs';
import { ConnectorManager } from '../../connectors/mine/ConnectorManager';
import { SkillManager } from './SkillManager';

interface SkillsAndConnectorsProps {
  /**
   * Handed to SkillManager alone; nothing in the connectors tab calls it.
   */
  onSkillsChanged?(): void;
}

/** What the user's agents can do, and with what. */
export default function SkillsAndConnectors({ onSkillsChanged }: SkillsAndConnectorsProps) {
  const { t } = useTranslation('pages/skills');
  const [tab, setTab] = useState('skills');
  return (
    <PageContainer
      title={t('mine.title')}
      afterHeader={
        <PageTabs
          activeKey={tab}
          onChange={setTab}
          items={[
            { key: 'skills', label: t('mine.skillsTab') },
            { key: 'connectors', label: t('mine.connectorsTab') },
          ]}
        />
      }
    >
      {tab === 'skills' ? <SkillManager onSkillsChanged={onSkillsChanged} /> : <ConnectorManager />}
    </PageContainer>
  );
}
