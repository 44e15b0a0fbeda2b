import type { Id } from '../../contracts/widget';
import type { ReportKind } from '../../kernel/reportKind';
import { getRoutes, routeLoaders } from '../../shell/core/routes';
import type { ViewedKind } from '../../shell/ui/viewers';

const DESIGNERS: Readonly<Record<ReportKind, string>> = {
  dashboard: '/chart-designer',
  adHoc: '/ad-hoc-designer',
  spreadsheet: '/table-designer',
  html: '/html-bi-designer',
};

/** The address at which a report is designed. Nothing where this client has no designer for its kind. */
export function designerOf(kind: ViewedKind, id: Id): string | undefined {
  const path = kind in DESIGNERS ? DESIGNERS[kind as ReportKind] : undefined;
  return path && path in routeLoaders(getRoutes()) ? `${path}?id=${encodeURIComponent(id)}` : undefined;
}
