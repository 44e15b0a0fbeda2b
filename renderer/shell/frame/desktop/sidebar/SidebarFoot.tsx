import { BellOutlined, SettingOutlined } from '@ant-design/icons';
import { Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';
import { preloadPage } from '../preloadPage';
import type { Navigate } from './ClientSidebar';
import { UserMenu } from './UserMenu';
import { useFreshUnreadCount } from './useFreshUnreadCount';

interface SidebarFootProps {
  activePath: string;
  onNavigate: Navigate;
}

/** Who is logged in, and the pages about oneself. */
export function SidebarFoot({ activePath, onNavigate }: SidebarFootProps) {
  const { t } = useTranslation('components/layout');
  const unread = useFreshUnreadCount();
  const pages = [
    {
      path: '/messages',
      label: t('xiaoxi'),
      icon: (
        <>
          <BellOutlined />
          {unread > 0 && <span className="yqt-sidebar-count">{unread > 99 ? '99+' : unread}</span>}
        </>
      ),
    },
    { path: '/client_settings', label: t('kehuduanshezhi'), icon: <SettingOutlined /> },
  ];
  return (
    <div className="yqt-sidebar-foot">
      <UserMenu />
      {pages.map(({ path, label, icon }) => (
        <Tooltip key={path} title={label}>
          <button
            type="button"
            className="yqt-sidebar-tool"
            aria-label={label}
            aria-current={activePath === path ? 'page' : undefined}
            onClick={() => onNavigate(path)}
            onPointerEnter={() => void preloadPage(path)}
          >
            {icon}
          </button>
        </Tooltip>
      ))}
    </div>
  );
}
