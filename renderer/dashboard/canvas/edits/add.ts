import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { deepCopy } from '../../../kernel/records';
import { getLayoutDescendantIds } from '../../runtime/layout/rules';
import { ON_TOP, settled } from './layers';
import { boxOf } from './place';

/** Widgets come and go. */

/** The page with one more widget, which lies on top. */
export function addWidget(
  config: DashboardConfig,
  chart: Omit<ChartOptionV2, 'id'>,
  layout: LayoutItem = {},
  id: string = crypto.randomUUID(),
): DashboardConfig {
  if (!chart.type) throw new Error('A configured dashboard control requires a type.');
  const { x, y, width, height } = boxOf(layout);
  const { rotate: _, ...links } = layout;
  const item: LayoutItem = {
    ...links,
    x,
    y,
    width,
    height,
    zIndex: ON_TOP,
    ...(layout.rotate && { rotate: layout.rotate }),
  };
  const record = { ...deepCopy(chart), version: chart.version ?? 2, id } as ChartOptionV2;
  return settled({
    ...config,
    charts: [...config.charts, record],
    layout: { ...config.layout, items: { ...config.layout.items, [id]: item } },
  });
}

/** The widgets with all that their containers hold. */
export function withContents(config: DashboardConfig, ids: readonly string[]): string[] {
  const { items } = config.layout;
  return [...new Set(ids.flatMap((id) => [id, ...getLayoutDescendantIds(items, id).toReversed()]))];
}

export function removeWidgets(config: DashboardConfig, ids: readonly string[]): DashboardConfig {
  const gone = new Set(withContents(config, ids));
  const charts = config.charts.filter(({ id }) => !gone.has(String(id)));
  if (charts.length === config.charts.length) return config;
  const items = Object.fromEntries(Object.entries(config.layout.items).filter(([id]) => !gone.has(id)));
  return settled({ ...config, charts, layout: { ...config.layout, items } });
}
