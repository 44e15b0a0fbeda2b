/*
 * Builds the user menu from the store and the organisation switch. Both kinds of entry share one
 * click handler, which tells them apart by key.
 */
import { CheckOutlined, LogoutOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import { logout, selectOrgId, selectUser } from '../../core/auth';
import { useAppStore } from '../../core/store';
import { confirmLogout } from '../hooks/useUnsavedChanges';
import { getUserDisplayName } from '../userName';
import { useOrgs } from './useOrgs';

const LOGOUT = 'logout';

/** The logged-in user's name, and a menu that leads into another organisation and out. */
export function useUserMenu() {
  const { t } = useTranslation('components/layout');
  const current = useAppStore(selectOrgId);
  const name = getUserDisplayName(useAppStore(selectUser)) ?? '';
  const { menuProps, selectedLabel, isEntering } = useOrgs();
  // The group of organisations appears only from two on; with a single one there is nothing to
  // switch to, and logout stands alone.
  const items: MenuProps['items'] = [
    ...(menuProps.items.length > 1
      ? [
          {
            type: 'group' as const,
            label: t('qiehuanzuzhi'),
            children: menuProps.items.map((item) => ({
              ...item,
              extra: item.key === String(current) && <CheckOutlined />,
            })),
          },
          { type: 'divider' as const },
        ]
      : []),
    { key: LOGOUT, icon: <LogoutOutlined />, label: t('tuichudenglu') },
  ];
  // Any key but `logout` is taken for an organisation's id, so a further entry needs its own
  // branch here. Logging out waits for the user's consent about unsaved work.
  const onClick: MenuProps['onClick'] = async ({ key }) => {
    if (key !== LOGOUT) menuProps.onClick({ key });
    else if (await confirmLogout()) await logout();
  };
  return { name, organisation: selectedLabel, isEntering, menu: { items, onClick } };
}
