import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { Outlet } from 'react-router';
import { logout, selectUser } from '../../core/auth';
import { useAppStore } from '../../core/store';

/** The frame around every page of the main window. */
export function DesktopFrame() {
  const { t } = useTranslation('components/layout');
  const user = useAppStore(selectUser);
  return (
    <>
      <header>
        {user?.name ?? user?.username}
        <Button type="text" size="small" onClick={() => logout()}>
          {t('tuichudenglu')}
        </Button>
      </header>
      <Outlet />
    </>
  );
}
