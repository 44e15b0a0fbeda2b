/*
 * Reads stored places as complete boxes and writes changed boxes back into the page. Edits of
 * boxes go through `withBox`, which works out the new record of one widget, and then through
 * `withItems`, which puts the records into the config. Both avoid needless change: fields that
 * read the same are not written, and if no record differs the very same config comes back, so
 * callers can tell by identity that nothing happened. The bounds at the end only calculate and
 * store nothing.
 */
import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { Id } from '../../../contracts/widget';
import type { Box } from '../contracts';
import type { Items } from './layers';

/** Where widgets stand, and how large they are. */

const numberOf = (value: unknown, fallback = 0): number =>
  value === null || value === '' || !Number.isFinite(Number(value ?? undefined)) ? fallback : Number(value);

/** A widget without a size is as large as the runtime makes it. */
export const boxOf = (item: LayoutItem | undefined): Box => ({
  x: numberOf(item?.x),
  y: numberOf(item?.y),
  width: numberOf(item?.width) || 960,
  height: numberOf(item?.height) || 540,
  rotate: numberOf(item?.rotate),
});

export type Area = Pick<Box, 'x' | 'y' | 'width' | 'height'>;

/**
 * Areas that merely share an edge do not overlap, and a turn is not taken into account.
 */
export const overlaps = (one: Area, other: Area): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

/** A place with another box. What did not change stays as it was stored, and no turn is stored as none. */
export function withBox(item: LayoutItem | undefined, box: Partial<Box>): LayoutItem {
  // The comparison is with the box as it is read, defaults included: a width of 960 for a widget
  // that has none stored is no change and is not written.
  const before = boxOf(item);
  const { rotate, ...changed } = Object.fromEntries(
    Object.entries(box).filter(([key, value]) => value !== before[key as keyof Box]),
  ) as Partial<Box>;
  const next: LayoutItem = { ...item, ...changed };
  // An undefined `rotate` was not given or did not change, and the stored one stays. A 0 gets this
  // far only if the widget was turned before, and then the key is removed.
  if (rotate) next.rotate = rotate;
  else if (rotate === 0) delete next.rotate;
  return next;
}

/** The page with other places. Those that say the same stay the same records. */
export function withItems(config: DashboardConfig, given: Items): DashboardConfig {
  const before = config.layout.items;
  const items = Object.fromEntries(
    Object.entries(given).map(([id, item]) => [id, before[id] && isSameItem(before[id], item) ? before[id] : item]),
  );
  // Equal counts and the same record under each id mean that nothing was added, removed or
  // changed; the order of the keys does not matter.
  const isSame =
    Object.keys(items).length === Object.keys(before).length &&
    Object.keys(items).every((id) => items[id] === before[id]);
  return isSame ? config : { ...config, layout: { ...config.layout, items } };
}

function isSameItem(a: LayoutItem, b: LayoutItem): boolean {
  // The keys of both sides are needed, or a field that only one of them has would go unnoticed. A
  // key that holds undefined equals a missing one.
  const keys = [...new Set([...Object.keys(a), ...Object.keys(b)])] as (keyof LayoutItem)[];
  return keys.every((key) => a[key] === b[key]);
}

export const withBoxes = (config: DashboardConfig, boxes: ReadonlyMap<string, Partial<Box>>): DashboardConfig =>
  withItems(config, {
    ...config.layout.items,
    ...Object.fromEntries([...boxes].map(([id, box]) => [id, withBox(config.layout.items[id], box)])),
  });

type LayoutPatch = Partial<Box & { w: number; h: number; zIndex: Id }>;

/** What a panel says of the selected widgets, field by field. Whatever is no number leaves them alone. */
export function patchPlaces(config: DashboardConfig, ids: readonly string[], patch: LayoutPatch): DashboardConfig {
  const { x, y, rotate, zIndex } = patch;
  // A size of 0 becomes 1, because `boxOf` would read a stored 0 as the default size. Negative
  // sizes and whatever is no number become undefined, which the filter below drops.
  const size = (value: unknown) => (numberOf(value, Number.NaN) >= 0 ? Math.max(1, Number(value)) : undefined);
  // With NaN as the fallback, a missing or empty field can be told from a real 0. A text such as
  // '12' passes and is stored as the number 12.
  const isNumber = ([, value]: [string, unknown]) => !Number.isNaN(numberOf(value, Number.NaN));
  const given = { x, y, width: size(patch.width ?? patch.w), height: size(patch.height ?? patch.h), rotate };
  const box = Object.fromEntries(
    Object.entries(given)
      .filter(isNumber)
      .map(([key, value]) => [key, Number(value)]),
  );
  const number = numberOf(zIndex, Number.NaN);
  const place = (id: string) => ({
    ...withBox(config.layout.items[id], box),
    ...(!Number.isNaN(number) && { zIndex: number }),
  });
  return withItems(config, { ...config.layout.items, ...Object.fromEntries(ids.map((id) => [id, place(id)])) });
}

/** Gives all widgets the size of the first. */
export function sizeLikeFirst(config: DashboardConfig, [first, ...others]: readonly string[]): DashboardConfig {
  // If the first widget has no stored size, the others get the default of 960 by 540. With fewer
  // than two ids there is nothing to write, and the same config comes back.
  const { width, height } = boxOf(config.layout.items[first!]);
  return withBoxes(config, new Map(others.map((id) => [id, { width, height }])));
}

/** The upright box around turned ones. */
export function boundsOf(boxes: readonly Box[]): Box {
  const [left, top, right, bottom] = edgesOf(boxes);
  return { x: left, y: top, width: right - left, height: bottom - top, rotate: 0 };
}

function edgesOf(boxes: readonly Box[]): [left: number, top: number, right: number, bottom: number] {
  const edges: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, width, height, rotate } of boxes) {
    const angle = (rotate * Math.PI) / 180;
    const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    // Half of the upright extent, measured from the middle, which a turn leaves in place. A box of
    // 200 by 100 turned by 90 degrees has a cosine of about 0 and a sine of 1, so the halves are
    // 50 and 100 and it takes up 100 by 200.
    const [halfWidth, halfHeight] = [(width * cos + height * sin) / 2, (width * sin + height * cos) / 2];
    const [middleX, middleY] = [x + width / 2, y + height / 2];
    edges[0] = Math.min(edges[0], middleX - halfWidth);
    edges[1] = Math.min(edges[1], middleY - halfHeight);
    edges[2] = Math.max(edges[2], middleX + halfWidth);
    edges[3] = Math.max(edges[3], middleY + halfHeight);
  }
  // Without boxes the edges are still infinite, and the width and height made from them would be
  // useless.
  return boxes.length > 0 ? edges : [0, 0, 0, 0];
}
