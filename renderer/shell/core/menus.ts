/** The menus of a section, made from the routes that the user may see (`useVisibleRouters`). */

import type { ReactNode } from 'react';
import type { Say, TextKey } from '../../locales/texts';
import { resolveRoutePath } from './routeFilter';
import type { AppRoute, RouteMeta } from './routes';

export interface MenuItem {
  /** The path that the item leads to. */
  key: string;
  label?: ReactNode;
  icon?: ReactNode;
  type?: 'group';
  children?: MenuItem[];
  meta?: RouteMeta;
}

export interface FlatMenuItem extends Omit<MenuItem, 'children'> {
  parentKey: string;
  isTabMenuChild: boolean;
}

/** The name of a page or section. `scripts/check.mjs` sees to it that the labels of all routes have their texts. */
export const routeLabel = ({ label }: RouteMeta = {}, t: Say<'router'>): string | undefined =>
  label && t(label as TextKey<'router'>);

/** How a section shows its menu: the meta field `menuType` of its route. @public */
export const MENYTYPE = { RAIL: 'rail', TREE: 'tree' } as const;

/** The path of the section that holds a page: "/settings/users" lies in "/settings". */
export const getRoutePrefix = (path: string): string => `/${path.split('/')[1] ?? ''}`;

/** The menu groups around a page, outermost first. */
export function getRouterOpenKeys(path: string): string[] {
  const segments = path.split('/').slice(1);
  return segments.slice(1).map((_, index) => `/${segments.slice(0, index + 1).join('/')}`);
}

/** The menu of one section; `t` translates the labels in the namespace "router". */
export function getTopLevelMenus(visibleRouters: AppRoute[], topLevelPath: string, t: Say<'router'>): MenuItem[] {
  const section = visibleRouters.find(({ path }) => resolveRoutePath(path) === topLevelPath);
  return menusOf(section?.children ?? [], topLevelPath, t);
}

function menusOf(routes: AppRoute[], parent: string, t: Say<'router'>): MenuItem[] {
  return routes
    .filter((route) => !route.index || route.meta?.label) // a named index page is an entry of its own
    .map(({ path, meta, children }) => {
      const key = resolveRoutePath(path, parent);
      const below = menusOf(children ?? [], key, t);
      return {
        key,
        label: routeLabel(meta, t),
        icon: meta?.icon,
        meta,
        ...(meta?.isMenuGroup && { type: 'group' as const }),
        ...(below.length > 0 && { children: below }),
      };
    });
}

/** The empty text when no item leads anywhere. */
export function getFirstNavigableMenuKey(menus: readonly (MenuItem | null | undefined)[] = []): string {
  for (const item of menus) {
    if (!item) continue;
    const below = getFirstNavigableMenuKey(item.children);
    if (below) return below;
    if (item.key && item.type !== 'group' && !item.meta?.isMenuGroup) return item.key;
  }
  return '';
}

type StoreRecord = Record<string, unknown>;
type StoreLists = Record<string, StoreRecord[] | undefined>;
type Replacement = { targetId: string; scouredId: string };

/** Repeats the items that stand for the records of a store list, once per record. */
export function mergeStoreRouter(
  menus: MenuItem[],
  storeLists: StoreLists | [] | undefined,
  replace_list: Replacement[] = [],
): MenuItem[] {
  if (!storeLists || (Array.isArray(storeLists) && !storeLists.length)) return menus;
  const lists = storeLists as StoreLists;
  return menus.flatMap((item) => {
    const dependence = item.meta?.storeDependence;
    const key = replace_list.reduce((text, one) => replaceFirst(text, one), item.key);
    if (!dependence)
      return [withChildren({ ...item, key, ...(item.meta && { meta: { ...item.meta } }) }, replace_list)];
    const { storeKey, labelKey, targetId, scouredId } = dependence;
    return (lists[storeKey] ?? []).map((record) => {
      const replacement = { targetId, scouredId: String(record[scouredId] ?? '') };
      const label = String(record[labelKey] ?? '');
      const copy = { ...item, key: replaceFirst(key, replacement), label, meta: { ...item.meta, label } };
      return withChildren(copy, [...replace_list, replacement]);
    });
  });

  function withChildren(item: MenuItem, replacements: Replacement[]): MenuItem {
    return item.children ? { ...item, children: mergeStoreRouter(item.children, lists, replacements) } : item;
  }
}

/** A function as replacement keeps "$&" in a record's value from meaning anything. */
const replaceFirst = (text: string, { targetId, scouredId }: Replacement) => text.replace(targetId, () => scouredId);

/** Every item of a menu tree, each after those below it. */
export function getAllMenuItem(menus: MenuItem[] = [], parentKey = '', isTabMenuChild = false): FlatMenuItem[] {
  return menus.flatMap(({ children, ...item }) => [
    ...(children ? getAllMenuItem(children, item.key, Boolean(item.meta?.isTabMenu)) : []),
    { ...item, parentKey, isTabMenuChild },
  ]);
}
