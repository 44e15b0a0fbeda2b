/*
 * Wraps a page in the console's frame: a bar of tabs, the page itself and the dialog for the
 * built-in account's password. Every wrapped page draws its own frame, but the open tabs live in
 * the shared store, so they stay when the route changes. The route decides which tab is active;
 * clicking a tab only navigates, and the page that then shows adds its tab if it is missing.
 */
import { LockOutlined } from '@ant-design/icons';
import { Button, Tabs } from 'antd';
import { type ComponentType, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { selectUser } from '../../../shell/core/auth';
import { routeLabel } from '../../../shell/core/menus';
import { useAppStore } from '../../../shell/core/store';
import { useVisibleRouters } from '../../../shell/core/visibleRoutes';
import { useOpen } from '../../../shell/ui/hooks/useOpen';
import { AdminChangePassword } from './AdminChangePassword';
import { CONSOLE, consoleTabs, openTab, removeTag } from './consoleTabs';
import './frame.css';

/** The account that every server has from the start. */
const BUILT_IN = 'administrator';

/** Puts a page into the console of the server, below the tabs of the pages that are open there. */
export function inConsole(Page: ComponentType): ComponentType {
  return function ConsolePage() {
    const { t } = useTranslation(['router', 'pages/changePassword']);
    const { pathname } = useLocation();
    const navigate = useNavigate();
    const tabs = useAppStore((state) => state.serverConsole.tabs);
    const isBuiltIn = useAppStore(selectUser)?.username === BUILT_IN;
    const { visibleRouters } = useVisibleRouters();
    const { openState, open, close } = useOpen();
    // Runs after the render, so the tab of a newly opened page appears with the update of the
    // store that follows. A path that is already open changes nothing.
    useEffect(() => openTab(pathname), [pathname]);

    const pages = visibleRouters.find(({ path }) => path === CONSOLE)?.children ?? [];
    // The index page answers to the console's own path, the others to that path plus their own. A
    // page that isn't among the visible routes, or has no label, shows its path.
    const labelOf = (path: string) => {
      const page = pages.find((one) => (one.index ? path === CONSOLE : path === `${CONSOLE}/${one.path}`));
      return routeLabel(page?.meta, t) || path;
    };
    // Closing a tab in the background only removes it. Closing the shown one also navigates: with
    // `/admin`, `/admin/a` and `/admin/b` open, closing `/admin/b` leads to its left neighbour
    // `/admin/a`. Closing a first tab leads to the one that followed it, and closing the last tab
    // left leads to the console's start.
    function remove(id: string): void {
      const { tabs: left, next } = removeTag(tabs, id, pathname);
      consoleTabs.set({ tabs: left });
      if (next) void navigate(next);
    }
    return (
      <div className="yqt-console">
        <Tabs
          type="editable-card"
          size="small"
          hideAdd
          activeKey={pathname}
          items={tabs.map(({ id, path }) => ({
            key: id,
            label: labelOf(path),
            closable: tabs.length > 1 || path !== CONSOLE,
          }))}
          onChange={(path) => void navigate(path)}
          onEdit={(id, action) => action === 'remove' && remove(String(id))}
          tabBarExtraContent={
            isBuiltIn && (
              <Button type="text" size="small" icon={<LockOutlined />} onClick={open}>
                {t('pages/changePassword:xiugaimima')}
              </Button>
            )
          }
        />
        <div>
          <Page />
        </div>
        <AdminChangePassword trigger={openState} closeModal={close} username={BUILT_IN} />
      </div>
    );
  };
}
