import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { Outlet } from 'react-router';
import { logout, selectUser } from '../../core/auth';
import { useAppStore } from '../../core/store';
import { TitleBar } from '../title-bar/TitleBar';

/** The frame around every page of the main window. */
export function DesktopFrame() {
  const { t } = useTranslation('components/layout');
  const user = useAppStore(selectUser);
  return (
    <div className="yqt-main-window">
      <TitleBar>
        {user?.name ?? user?.username}
        <Button type="text" size="small" onClick={() => logout()}>
          {t('tuichudenglu')}
        </Button>
      </TitleBar>
      <Outlet />
    </div>
  );
}
