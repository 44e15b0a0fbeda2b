/*
 * Draws the bar at the top of a phone page: a title, optional buttons on both sides and the
 * account button. The account menu joins a theme switch, handled here, to the items of the shared
 * user menu.
 */
import { LoadingOutlined, MoonOutlined, SunOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useTheme } from '../../shell/core/theme';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { useUserMenu } from '../../shell/ui/page/useUserMenu';

interface PhoneHeaderProps {
  title: ReactNode;
  /** Buttons at the left. */
  before?: ReactNode;
  /** Buttons at the right. */
  children?: ReactNode;
}

/** The top of each page, with the user's menu. */
export function PhoneHeader({ title, before, children }: PhoneHeaderProps) {
  return (
    <header className="yqt-phone-head">
      {before}
      <h1>{title}</h1>
      {children}
      <AccountMenu />
    </header>
  );
}

/**
 * Tells the click handler which choice is its own; an item of the user menu with the same key
 * would never reach its handler.
 */
const THEME = 'theme';

function AccountMenu() {
  const { t } = useTranslation('pages/mobile');
  const { isDark, toggleDarkMode } = useTheme();
  // The button shows the first character of the name, split by code point so that a surrogate pair
  // stays whole; an empty name leaves it blank.
  const { name, organisation, isEntering, menu } = useUserMenu();
  const theme = {
    key: THEME,
    icon: isDark ? <SunOutlined /> : <MoonOutlined />,
    label: t(isDark ? 'qianse' : 'shense'),
  };
  return (
    <ChoiceMenu
      placement="bottomRight"
      menu={{
        className: 'yqt-phone-menu',
        items: [{ type: 'group', label: [name, organisation].filter(Boolean).join(' · ') }, theme, ...menu.items],
        onClick: (choice) => (choice.key === THEME ? toggleDarkMode(isDark) : void menu.onClick(choice)),
      }}
    >
      <button type="button" className="yqt-phone-user" aria-label={t('zhanghao')} aria-busy={isEntering}>
        <span aria-hidden>{isEntering ? <LoadingOutlined /> : Array.from(name)[0]?.toUpperCase()}</span>
      </button>
    </ChoiceMenu>
  );
}
