import { CheckOutlined, LoadingOutlined, LogoutOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import { logout, selectOrgId, selectUser } from '../../../core/auth';
import { useAppStore } from '../../../core/store';
import { confirmLeaving } from '../../../ui/hooks/useUnsavedChanges';
import { ChoiceMenu } from '../../../ui/menu/ChoiceMenu';
import { useOrgs } from '../../../ui/page/useOrgs';
import { getUserDisplayName } from '../../../ui/userName';

const LOGOUT = 'logout';

/** The logged-in user, with the way into another organisation and out. */
export function UserMenu() {
  const { t } = useTranslation('components/layout');
  const user = useAppStore(selectUser);
  const current = useAppStore(selectOrgId);
  const { menuProps, selectedLabel, isEntering } = useOrgs();
  const name = getUserDisplayName(user) ?? '';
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
  const onClick: MenuProps['onClick'] = async ({ key }) => {
    if (key !== LOGOUT) menuProps.onClick({ key });
    else if (await confirmLeaving()) await logout();
  };
  return (
    <ChoiceMenu menu={{ items, onClick }} placement="topLeft">
      <button type="button" className="yqt-user" aria-busy={isEntering}>
        <span className="yqt-user-picture" aria-hidden="true">
          {isEntering ? <LoadingOutlined /> : Array.from(name)[0]?.toUpperCase()}
        </span>
        <span className="yqt-user-text">
          <span className="yqt-user-name" title={name}>
            {name}
          </span>
          <span className="yqt-user-org" title={selectedLabel}>
            {selectedLabel}
          </span>
        </span>
      </button>
    </ChoiceMenu>
  );
}
