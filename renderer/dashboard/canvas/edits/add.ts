import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { deepCopy } from '../../../kernel/records';
import { getLayoutDescendantIds } from '../../runtime/layout/rules';
import { ON_TOP, settled } from './layers';
import { pageSizeOf } from './page';
import { type Area, boundsOf, boxOf, overlaps } from './place';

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

/** How far a widget stands beside the last one, where the page has no more room. */
const STEP = 24;
const BEYOND = 4 * STEP;

/**
 * Where on the page, or inside a container that fills it, a new widget hides no other: in the first free place, else a
 * little beside the last one.
 */
export function freePlace(
  config: DashboardConfig,
  size: Pick<Area, 'width' | 'height'>,
  inside: Pick<LayoutItem, 'parentId' | 'slotId'> = {},
): Area {
  const page = pageSizeOf(config);
  const isBeside = ({ parentId, slotId = inside.slotId }: LayoutItem) =>
    String(parentId || '') === String(inside.parentId || '') && (!parentId || slotId === inside.slotId);
  const taken = Object.values(config.layout.items)
    .filter(isBeside)
    .map((item) => boundsOf([boxOf(item)]));
  const room = { x: Math.max(0, page.width - size.width), y: Math.max(0, page.height - size.height) };
  const edges = (ends: readonly number[], most: number) =>
    [...new Set([0, ...ends.map(Math.ceil)])].filter((end) => end >= 0 && end <= most).toSorted((a, b) => a - b);
  const columns = edges(
    taken.map(({ x, width }) => x + width),
    room.x,
  );
  const rows = edges(
    taken.map(({ y, height }) => y + height),
    room.y,
  );
  for (const y of rows) {
    const x = columns.find((column) => !taken.some((box) => overlaps({ ...size, x: column, y }, box)));
    if (x !== undefined) return { ...size, x, y };
  }
  const last = taken.at(-1)!;
  // One as large as the page would hide all others, were it not to reach a little beyond.
  const [across, down] = [room.x, room.y].map((most) => Math.max(most, BEYOND) + 1) as [number, number];
  const beside = taken.map((_, place) => ({
    ...size,
    x: (Math.max(0, last.x) + (place + 1) * STEP) % across,
    y: (Math.max(0, last.y) + (place + 1) * STEP) % down,
  }));
  return beside.find(({ x, y }) => !taken.some((box) => box.x === x && box.y === y)) ?? beside[0]!;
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
