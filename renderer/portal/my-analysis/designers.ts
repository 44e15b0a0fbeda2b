import type { Id } from '../../contracts/widget';
import { getRoutes, routeLoaders } from '../../shell/core/routes';
import type { ViewedKind } from '../../shell/ui/viewers';

const DESIGNERS: Partial<Record<ViewedKind, string>> = {
  dashboard: '/chart-designer',
  adHoc: '/ad-hoc-designer',
  spreadsheet: '/table-designer',
  html: '/html-bi-designer',
};

/** The address at which a report is designed. Nothing where this client has no designer for its kind. */
export function designerOf(kind: ViewedKind, id: Id): string | undefined {
  const path = DESIGNERS[kind];
  return path && path in routeLoaders(getRoutes()) ? `${path}?id=${encodeURIComponent(id)}` : undefined;
}
