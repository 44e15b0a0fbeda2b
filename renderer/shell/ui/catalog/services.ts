/** The services of the catalogue: the pages that the user may open, section by section. */

import type { ReactNode } from 'react';
import type { Say } from '../../../locales/texts';
import { getTopLevelMenus, type MenuItem, routeLabel } from '../../core/menus';
import type { AppRoute } from '../../core/routes';
import { storage } from '../../core/storage';

export interface Service {
  /** Its address. */
  url: string;
  title: string;
  icon?: ReactNode;
  /** The code of the module, by which favourites and visits are kept. */
  n_code: string;
}

export interface ServiceSection {
  /** "1" to "9". */
  key: string;
  title: string;
  children: Service[];
}

const MOST_SECTIONS = 9;
const VISITS_KEY = 'zjsc';
const MOST_VISITS = 9;

export function catalogueOf(routes: AppRoute[], t: Say<'router'>): ServiceSection[] {
  return routes
    .filter(({ meta }) => meta?.isHeader)
    .map(({ path = '', meta }) => ({
      title: routeLabel(meta, t) || path.replace('/', ''),
      children: pagesOf(getTopLevelMenus(routes, path, t)),
    }))
    .filter(({ children }) => children.length > 0)
    .slice(0, MOST_SECTIONS)
    .map((section, index) => ({ key: String(index + 1), ...section }));
}

/** The pages that stand in a menu by themselves; tabs belong to their page. */
function pagesOf(menus: MenuItem[]): Service[] {
  return menus.flatMap(({ key, label, icon, type, meta, children }) => {
    if (children && !meta?.isTabMenu) return pagesOf(children);
    if (type === 'group' || typeof label !== 'string') return [];
    return [{ url: key, title: label, icon, n_code: meta?.requiredPermissions?.[0] ?? key }];
  });
}

/** Codes of the services opened last, newest first. */
export function getVisits(): string[] {
  const stored = storage.getJSON(VISITS_KEY);
  if (!Array.isArray(stored)) return [];
  return stored.map((visit) => visit?.n_code).filter((code) => typeof code === 'string');
}

export function rememberVisit(code: string): string[] {
  const visits = [code, ...getVisits().filter((one) => one !== code)].slice(0, MOST_VISITS);
  storage.setJSON(
    VISITS_KEY,
    visits.map((n_code) => ({ n_code })),
  );
  return visits;
}
