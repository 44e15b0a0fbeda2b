import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import { isRecord, recordOf } from '../../../kernel/records';

/** Puts the widgets of an assistant's proposal where nothing covers them. */

/** What is left between a widget and the one above it that it gave way to. */
export const PREVIEW_LAYOUT_GAP = 16;
const BOTTOM = 60;
const WIDTH = 1920;
const HEIGHT = 1080;
const FIRST_NUMBER = 99;
const LEAST = 50;
const COLUMN = 960;
const ROW = 360;

type Box = Required<Pick<LayoutItem, 'x' | 'y' | 'width' | 'height'>>;

const numberOf = (...values: unknown[]): number | undefined => {
  const isNumber = (value: unknown) =>
    (typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')) && Number.isFinite(Number(value));
  const found = values.find(isNumber);
  return found === undefined ? undefined : Number(found);
};

export const canvasWidthOf = ({ canvas }: Pick<DashboardConfig, 'canvas'>): number => numberOf(canvas?.width) ?? WIDTH;

/** A place on the page with all that it needs, whatever form the assistant gave it. */
export function normalizePreviewLayoutItem(given: unknown, index: number, canvasWidth = WIDTH): LayoutItem & Box {
  const item = recordOf(given);
  const [position, size] = [recordOf(item.position), recordOf(item.size)];
  const x = numberOf(item.x, item.left, position.x) ?? (index % 2) * Math.min(COLUMN, Math.floor(canvasWidth / 2));
  const y = numberOf(item.y, item.top, position.y) ?? Math.floor(index / 2) * ROW;
  const usual = Math.min(920, Math.max(320, canvasWidth - 48));
  return {
    ...item,
    x: Math.max(0, Math.round(x)),
    y: Math.max(0, Math.round(y)),
    width: Math.max(LEAST, Math.round(numberOf(item.width, item.w, size.width) ?? usual)),
    height: Math.max(LEAST, Math.round(numberOf(item.height, item.h, size.height) ?? 320)),
    zIndex: Math.round(numberOf(item.zIndex) ?? FIRST_NUMBER + index),
  };
}

/** Edges that touch don't overlap. */
const overlap = (one: Box, other: Box): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

const isOnPage = (item: unknown): boolean => !recordOf(item).parentId;

/**
 * Moves widgets of the page down until none lies over another one. With `moved`, only these give way, and what they lay on
 * before they may still lie on: a title on its picture, everything on its ground. Places in containers belong to these.
 */
export function resolvePreviewLayoutCollisions(
  config: DashboardConfig,
  moved?: { ids: ReadonlySet<string>; before: Readonly<Record<string, LayoutItem>> },
): DashboardConfig {
  const ids = (config.charts ?? []).map(({ id }) => String(id ?? '').trim()).filter(Boolean);
  if (ids.length === 0) return config;
  const width = canvasWidthOf(config);
  const items: Record<string, LayoutItem> = { ...config.layout?.items };
  const onPage = ids.filter((id) => isOnPage(items[id]));
  const gives = (id: string) => !moved || moved.ids.has(id);
  for (const [index, id] of ids.entries()) {
    if (!onPage.includes(id) || !(gives(id) || !items[id])) continue;
    const { width: ownWidth, height: ownHeight } = moved?.before[id] ?? {};
    const item = normalizePreviewLayoutItem(items[id], index, width);
    // What is small already may stay so.
    if (ownWidth && items[id]?.width === ownWidth) item.width = ownWidth;
    if (ownHeight && items[id]?.height === ownHeight) item.height = ownHeight;
    items[id] = item;
  }
  const boxesIn = (places: Readonly<Record<string, LayoutItem>>) =>
    new Map(
      onPage.flatMap((id, index) =>
        places[id] ? [[id, normalizePreviewLayoutItem(places[id], index, width)] as const] : [],
      ),
    );
  const [boxes, before] = [boxesIn(items), boxesIn(moved?.before ?? {})];
  const layTogether = (one: string, other: string) =>
    before.has(one) && before.has(other) && overlap(before.get(one)!, before.get(other)!);

  const order = (one: string, other: string) => {
    const [a, b] = [boxes.get(one)!, boxes.get(other)!];
    return a.y - b.y || a.x - b.x || Number(a.zIndex) - Number(b.zIndex);
  };
  const placed = onPage.filter((id) => !gives(id));
  for (const id of onPage.filter(gives).sort(order)) {
    const box = boxes.get(id)!;
    const inWay = () => placed.filter((other) => !layTogether(id, other) && overlap(box, boxes.get(other)!));
    for (let pass = 0; pass < onPage.length + placed.length + 4; pass++) {
      const others = inWay().map((other) => boxes.get(other)!);
      if (others.length === 0) break;
      box.y = Math.max(box.y, ...others.map(({ y, height }) => y + height)) + PREVIEW_LAYOUT_GAP;
    }
    items[id] = { ...items[id], y: box.y };
    placed.push(id);
  }
  return { ...config, layout: { ...config.layout, mode: config.layout?.mode || 'free', items } };
}

/** Makes the page high enough for all widgets that stand on it. */
export function expandCanvasHeightIfNeeded(config: DashboardConfig): DashboardConfig {
  const canvas = config.canvas ?? {};
  const height = numberOf(canvas.height) || HEIGHT;
  const bottoms = Object.values(config.layout?.items ?? {}).flatMap((item) =>
    isRecord(item) && isOnPage(item) ? [(numberOf(item.y) ?? 0) + (numberOf(item.height) ?? 0)] : [],
  );
  const lowest = Math.max(0, ...bottoms);
  const singleHeight = canvas.singleHeight || height;
  return { ...config, canvas: { ...canvas, singleHeight, ...(lowest > height && { height: lowest + BOTTOM }) } };
}
