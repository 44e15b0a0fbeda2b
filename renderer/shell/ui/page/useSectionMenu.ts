import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import { getRoutePrefix, getTopLevelMenus, type MenuItem } from '../../core/menus';
import { useVisibleRouters } from '../../core/visibleRoutes';
import type { PageTab } from './PageTabs';

interface SectionMenu {
  /** The tabs of the page that is shown, when it has any. */
  tabMenus: PageTab[];
  selectedMenuLabel: ReactNode;
}

/** The menus around the page that is shown, as the routes have them. */
export function useSectionMenu(): SectionMenu {
  const { t } = useTranslation('router');
  const { pathname } = useLocation();
  const { visibleRouters } = useVisibleRouters();
  return useMemo(() => {
    const around = findPage(getTopLevelMenus(visibleRouters, getRoutePrefix(pathname), t), pathname);
    const tabbed = around.findLast(({ meta }) => meta?.isTabMenu);
    const tabMenus = (tabbed?.children ?? []).map(({ key, label }) => ({ key, label }));
    return { tabMenus, selectedMenuLabel: (tabbed ?? around.at(-1))?.label };
  }, [visibleRouters, pathname, t]);
}

/** The menu items that lead to a page, outermost first. */
function findPage(menus: MenuItem[], path: string): MenuItem[] {
  for (const item of menus) {
    const below = findPage(item.children ?? [], path);
    if (below.length || item.key === path) return [item, ...below];
  }
  return [];
}
