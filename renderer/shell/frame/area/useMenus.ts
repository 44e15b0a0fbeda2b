import { startTransition, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { getRoutePrefix, getRouterOpenKeys, getTopLevelMenus } from '../../core/menus';
import { useVisibleRouters } from '../../core/visibleRoutes';
import { confirmLeaving } from '../../ui/hooks/useUnsavedChanges';

/** The menu of the section that is shown. A clicked entry counts as selected until its page has come. */
export function useMenus() {
  const { t } = useTranslation('router');
  const { pathname, key: place } = useLocation();
  const navigate = useNavigate();
  const { visibleRouters } = useVisibleRouters();
  const [asked, setAsked] = useState<{ key: string; from: string }>();
  const section = getRoutePrefix(pathname);
  // Not for each page: what the user opened and closed inside a section stays so.
  const defaultOpenKeys = useMemo(() => getRouterOpenKeys(pathname), [section]);
  const menus = useMemo(() => getTopLevelMenus(visibleRouters, section, t), [visibleRouters, section, t]);
  const subRouter = visibleRouters.find(({ path }) => path === section);
  if (asked && asked.from !== place) setAsked(undefined); // else it would be selected again on the way back
  const pending = asked?.from === place ? asked.key : undefined;

  async function handleMenuClick({ key }: { key: string }): Promise<void> {
    if (key === (pending ?? pathname)) return;
    if (!(await confirmLeaving())) return;
    setAsked({ key, from: place });
    startTransition(() => void navigate(key, { replace: key === pathname }));
  }

  return {
    menus,
    defaultOpenKeys,
    menuType: subRouter?.meta?.menuType ?? null,
    subRouter,
    selectedKey: pending ?? pathname,
    handleMenuClick,
  };
}
