import type { DashboardConfig } from '../../../contracts/dashboard';
import type { LMDashboard } from '../../runtime/LMDashboard';
import { isFlow, ON_TOP, settled } from '../edits/layers';
import { boxOf, withItems } from '../edits/place';
import type { Point } from '../view/Stage';

/**
 * The page after a widget was dropped into a container, out of one, or at another place of its row. It is dropped where
 * its middle is seen, or at a point of the screen. Nothing when it stays where it belongs.
 */
export function dropAt(
  config: DashboardConfig,
  dashboard: LMDashboard,
  id: string,
  point?: Point,
): DashboardConfig | undefined {
  const element = dashboard.placedWidget(id)?.targetEl.el;
  if (!element) return undefined;
  const { left, top, width, height } = element.getBoundingClientRect();
  const { x, y } = point ?? { x: left + width / 2, y: top + height / 2 };
  const before = config.layout.items[id]?.parentId;
  if (!dashboard.moveChartToLayoutContainerAtPoint(id, x, y)) return undefined;
  const parent = dashboard.getLayoutItems()[id]?.parentId;
  const isOther = String(parent ?? '') !== String(before ?? '');
  // A row takes it at its end first, and then where it was dropped.
  if (isOther && parent && isFlow(dashboard.charts[parent]?.definitions.type)) {
    dashboard.moveChartToLayoutContainerAtPoint(id, x, y);
  }
  return settled(withItems(config, itemsOf(dashboard, isOther ? id : undefined)));
}

/** Puts a widget into a container, or back on the page: to where it is seen, or into view when it would be seen nowhere. */
export function moveInto(dashboard: LMDashboard, id: string, parent: string | undefined): boolean {
  if (!dashboard.setChartLayoutParent(id, parent ?? null)) return false;
  const item = dashboard.getLayoutItems()[id]!;
  const container = parent === undefined ? undefined : dashboard.charts[parent];
  const content = container?.getContentElement?.(item.slotId ?? 'content');
  if (!content || isFlow(container?.definitions.type)) return true;
  const { x, y, width, height } = boxOf(item);
  const isSeen = x < content.clientWidth && y < content.clientHeight && x + width > 0 && y + height > 0;
  if (!isSeen) {
    item.x = Math.max(0, Math.min(x, content.clientWidth - width));
    item.y = Math.max(0, Math.min(y, content.clientHeight - height));
  }
  return true;
}

/** The places of the running dashboard, which changes them while it runs. One widget may have come to lie on top. */
export function itemsOf(dashboard: LMDashboard, onTop?: string): DashboardConfig['layout']['items'] {
  const items = Object.entries(dashboard.getLayoutItems()).map(([id, item]) => {
    return [id, { ...item, ...(id === onTop && { zIndex: ON_TOP }) }] as const;
  });
  return Object.fromEntries(items);
}
