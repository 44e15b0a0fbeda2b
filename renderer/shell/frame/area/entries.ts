import { getFirstNavigableMenuKey, type MenuItem } from '../../core/menus';

/** The pages that have an entry of their own: groups and folders are opened up, tabs belong to their page. */
export function entriesOf(menus: MenuItem[]): MenuItem[] {
  return menus.flatMap((item) => (item.children && !item.meta?.isTabMenu ? entriesOf(item.children) : [item]));
}

/**
 * The entry of the page that is shown: its own, else the one whose page leads there, else the only one of its group, as
 * "/data/messages/tasks" for "/data/messages/log".
 */
export function findEntry(entries: MenuItem[], path: string, section: string): MenuItem | undefined {
  const around = entries.filter(({ key }) => key === path || (key !== section && path.startsWith(`${key}/`)));
  if (around.length) return around.sort((one, other) => other.key.length - one.key.length)[0];
  const group = path.slice(0, path.lastIndexOf('/'));
  const beside = group === section ? [] : entries.filter(({ key }) => key.startsWith(`${group}/`));
  return beside.length === 1 ? beside[0] : undefined;
}

/** The page to which an entry leads: a page of tabs opens its first one. */
export const targetOf = (item: MenuItem): string => getFirstNavigableMenuKey([item]);

/** The recycle bin of a section lies at the foot of its menu. */
export const isAtFoot = ({ key }: MenuItem): boolean => key.endsWith('/recycle-bin');
