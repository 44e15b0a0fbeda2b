/*
 * Shows one of four views, picked by two independent states: whether the page goes by people or by
 * resources, and which tab is active. The page itself loads nothing; it holds the tabs and the
 * switch, and the chosen view does the rest.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PageContainer } from '../../shell/ui/page/PageContainer';
import { PageTabs } from '../../shell/ui/page/PageTabs';
import { QuickPermission } from './views/ByPrincipal';
import { ResourcePermission } from './views/ByResource';
import { UserFinalPermission } from './views/FinalOfUser';
import { ResourceUserPermission } from './views/UsersOfResource';
import './permissions.css';

/**
 * Both sides need the same tab numbers, because switching the side keeps the tab.
 */
const VIEWS = {
  principal: { 1: QuickPermission, 2: UserFinalPermission },
  resource: { 1: ResourcePermission, 2: ResourceUserPermission },
};

/** Who may see and do what: by the people or by the resources, as it is granted or as it comes out for each user. */
export default function PermissionManagement() {
  const { t } = useTranslation('pages/permissions');
  const [tab, setTab] = useState<1 | 2>(1);
  const [view, setView] = useState<keyof typeof VIEWS>('principal');
  // With 'resource' and tab 2 it is ResourceUserPermission. Another cell means another component,
  // so React mounts it anew and what the former view kept in its own state is gone.
  const View = VIEWS[view][tab];
  return (
    <PageContainer title={t('quanxianguanli')} className="yqt-permissions">
      <PageTabs
        ariaLabel={t('quanxianguanli')}
        activeKey={String(tab)}
        onChange={(key) => setTab(key === '2' ? 2 : 1)}
        items={[
          { key: '1', label: t('tabs.quick') },
          { key: '2', label: t('tabs.userFinal') },
        ]}
        extra={
          <span>
            {t('view.label')}
            {t(`view.${view}`)}
            <Button type="link" size="small" onClick={() => setView(view === 'principal' ? 'resource' : 'principal')}>
              {t('view.switch')}
            </Button>
          </span>
        }
      />
      <View />
    </PageContainer>
  );
}
