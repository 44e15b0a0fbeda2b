import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { recordOf } from '../../../kernel/records';
import { patchPage } from '../../canvas/edits/page';
import { boxOf, overlaps, withBoxes } from '../../canvas/edits/place';
import type { Size } from '../chart/asDashboard';
import { controlSize } from '../filters/types';

/** Where new widgets go. */

/** Pages up to this width are those of phones. */
const PHONE = 480;

export const widthOf = ({ canvas }: Pick<DashboardConfig, 'canvas'>): number => Number(canvas?.width) || 1920;
export const marginOf = (config: Pick<DashboardConfig, 'canvas'>): number => (widthOf(config) <= PHONE ? 16 : 48);

/** The widgets that stand on the page itself; all others have places inside their containers. */
export const itemsOnPage = ({ layout }: Pick<DashboardConfig, 'layout'>): LayoutItem[] =>
  Object.values(layout.items).filter(({ parentId }) => !parentId);

export const bottomOf = (items: readonly LayoutItem[]): number =>
  Math.max(0, ...items.map((item) => boxOf(item).y + boxOf(item).height));

/** How large a new widget gets on the page: no wider than that. What is no line of text keeps its proportions. */
export function fitSize(config: Pick<DashboardConfig, 'canvas'>, { width, height }: Size): Size {
  const most = Math.max(1, widthOf(config) - 2 * marginOf(config));
  if (width <= most) return { width, height };
  return { width: most, height: height > 120 ? Math.max(180, Math.round((height * most) / width)) : height };
}

/** Components that nobody has dropped somewhere follow each other. */
const isFlow = ({ extensions }: ChartOptionV2) => recordOf(extensions?.dashboardPlacement).mode === 'flow';

/** Beside the last one of `kin`, else below all others. */
export function nextPlace(
  config: DashboardConfig,
  wanted: Size,
  kin = isFlow,
): Required<Pick<LayoutItem, 'x' | 'y' | 'width' | 'height'>> {
  const size = fitSize(config, wanted);
  const margin = marginOf(config);
  const items = itemsOnPage(config);
  const flow = config.charts
    .filter(kin)
    .map(({ id }) => config.layout.items[id])
    .filter((item): item is LayoutItem => item !== undefined && !item.parentId);
  const last = flow.reduce<LayoutItem | undefined>(
    (top, item) => (top && Number(top.zIndex ?? 0) >= Number(item.zIndex ?? 0) ? top : item),
    undefined,
  );
  if (last) {
    const box = boxOf(last);
    const place = { ...size, x: box.x + box.width + margin, y: box.y };
    const isFree = items.every((item) => !overlaps(place, boxOf(item)));
    if (place.x + place.width <= widthOf(config) - margin && isFree) return place;
  }
  return { ...size, x: margin, y: items.length > 0 ? bottomOf(items) + margin : margin };
}

/** A widget that has just come lies on the page as a whole, which grows for it. In a container it stays as it is. */
export function makeRoom(config: DashboardConfig, id: string): DashboardConfig {
  const item = config.layout.items[id];
  if (!item || item.parentId) return config;
  const { x, y, width, height } = boxOf(item);
  const place = { x: Math.max(0, Math.min(x, widthOf(config) - width)), y: Math.max(0, y) };
  const next = withBoxes(config, new Map([[id, place]]));
  const needed = Math.ceil(place.y + height + marginOf(config));
  return needed > (Number(config.canvas.height) || 0) ? patchPage(next, { height: needed }) : next;
}

/** A control that has become another one may need another size. */
export function withControlSize(config: DashboardConfig, { id, type }: ChartOptionV2, before: string): DashboardConfig {
  const size = controlSize(type);
  return size === controlSize(before) ? config : makeRoom(withBoxes(config, new Map([[id, size]])), id);
}

/** One that was dropped into a container lies in it as a whole: nobody can scroll there. */
export function fitInto(config: DashboardConfig, id: string, room: Size): DashboardConfig {
  const item = boxOf(config.layout.items[id]);
  const [width, height] = [Math.min(item.width, room.width), Math.min(item.height, room.height)];
  const place = { width, height, x: Math.min(item.x, room.width - width), y: Math.min(item.y, room.height - height) };
  return withBoxes(config, new Map([[id, place]]));
}
