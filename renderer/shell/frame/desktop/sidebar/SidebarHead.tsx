import { AppstoreOutlined, EditOutlined } from '@ant-design/icons';
import { Tooltip } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { resolveRoutePath } from '../../../core/routeFilter';
import type { AppRoute } from '../../../core/routes';
import { ServiceCatalogPanel } from '../../../ui/catalog/ServiceCatalogPanel';
import type { Navigate } from './ClientSidebar';
import { workspaceRoutes } from './routeTables';

interface SidebarHeadProps {
  workspace?: AppRoute;
  onNavigate: Navigate;
}

/** A new conversation, which the agent page begins when it is asked (`renderer/agent/requests.ts`), and all pages. */
export function SidebarHead({ workspace, onNavigate }: SidebarHeadProps) {
  const { t } = useTranslation('components/layout');
  const [showsServices, setShowsServices] = useState(false);
  const agent = workspace?.children?.find(({ path }) => path === 'agent');
  if (!workspace) return null;
  return (
    <div className="yqt-sidebar-head">
      {agent && (
        <button
          type="button"
          className="yqt-new-conversation"
          onClick={() => onNavigate(resolveRoutePath(agent.path, workspace.path), { newConversation: Date.now() })}
        >
          <EditOutlined />
          {t('xinduihua')}
        </button>
      )}
      <Tooltip title={t('quanbufuwu')}>
        <button
          type="button"
          className="yqt-all-services"
          aria-label={t('quanbufuwu')}
          onClick={() => setShowsServices(true)}
        >
          <AppstoreOutlined />
        </button>
      </Tooltip>
      <ServiceCatalogPanel
        open={showsServices}
        onClose={() => setShowsServices(false)}
        iconOf={({ url }) => workspaceRoutes[url.replace(/^\/workspace\//, '')]}
      />
    </div>
  );
}
