/*
 * Draws the bar above the pages, with a switch for the sidebar, the logo, the title of the login
 * settings and a button for full screen. The sidebar's state is shared through clientLayout, so
 * the switch needs no callback from the frame.
 */
import { FullscreenOutlined, MenuFoldOutlined, MenuUnfoldOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { toggleSidebar, useClientLayout } from '../../core/clientLayout';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { useLoginTitle } from '../../core/loginSettings';
import { LoginLogo } from '../../ui/page/LoginLogo';

/** The head of the pages in a plain browser, where no window of the client stands around them. */
export function PageHeader({ layoutRef }: { layoutRef: RefObject<HTMLElement | null> }) {
  const { t } = useTranslation('components/layout');
  const { isSidebarVisible } = useClientLayout();
  // Without a sidebar to show, its switch is left out as well.
  const { hideSidebar } = useEmbedLayoutOptions();
  const title = useLoginTitle();
  // Full screen applies to the element behind layoutRef. In AppShell that is the <main> around
  // both header and page, so the header stays visible; before it is mounted a click does nothing.
  return (
    <header className="yqt-page-header">
      {!hideSidebar && (
        <Button
          type="text"
          aria-label={t(isSidebarVisible ? 'yincangcebianlan' : 'xianshicebianlan')}
          icon={isSidebarVisible ? <MenuFoldOutlined /> : <MenuUnfoldOutlined />}
          onClick={toggleSidebar}
        />
      )}
      <LoginLogo />
      <h1>{title}</h1>
      <Button
        type="text"
        aria-label={t('quanping')}
        icon={<FullscreenOutlined />}
        onClick={() => void layoutRef.current?.requestFullscreen()}
      />
    </header>
  );
}
