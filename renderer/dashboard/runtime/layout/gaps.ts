import type { LayoutItem } from '../../../contracts/dashboard';
import { isRecord } from '../../../kernel/records';

/** By how much widgets are shown beside their stored places, so that neighbours keep the gap of the theme. */

export interface Offset {
  x: number;
  y: number;
}

interface Entry extends Offset {
  id: string;
  width: number;
  height: number;
}

const numberOf = (value: unknown, fallback: number): number =>
  Number.isFinite(Number(value)) ? Number(value) : fallback;

export function getDashboardGapOffsets(
  items: Readonly<Record<string, LayoutItem>> = {},
  gap: unknown = 0,
): Map<string, Offset> {
  const offsets = new Map<string, Offset>();
  const space = Number.parseFloat(String(gap)); // theme panels write lengths with their unit
  if (!(space > 0 && Number.isFinite(space))) return offsets;
  const groups = new Map<string, Entry[]>();
  for (const [id, item] of Object.entries(items)) {
    if (!isRecord(item)) continue;
    const { x, y, width, height, parentId = '', slotId = '' } = item as LayoutItem;
    const key = `${parentId}:${slotId}`;
    const group = groups.get(key) ?? [];
    groups.set(key, group);
    group.push({
      id,
      x: numberOf(x ?? 0, 0),
      y: numberOf(y ?? 0, 0),
      width: numberOf(width ?? 0, 0),
      height: numberOf(height ?? 0, 0),
    });
  }
  for (const group of groups.values()) {
    for (const { id } of group) offsets.set(id, { x: 0, y: 0 });
    calculateAxisOffset(group, 'x', space, offsets);
    calculateAxisOffset(group, 'y', space, offsets);
  }
  return offsets;
}

/** Each widget is pushed by those before it that it doesn't overlap along the axis, and pushes the next ones. */
function calculateAxisOffset(entries: Entry[], axis: 'x' | 'y', gap: number, offsets: Map<string, Offset>): void {
  const [cross, size, crossSize] =
    axis === 'x' ? (['y', 'width', 'height'] as const) : (['x', 'height', 'width'] as const);
  // Every pair is looked at whenever a dashboard is laid out, so the numbers stand ready.
  const spans = entries.map((entry) => ({
    id: entry.id,
    start: entry[axis],
    end: entry[axis] + entry[size],
    crossStart: entry[cross],
    crossEnd: entry[cross] + entry[crossSize],
    shownEnd: 0,
  }));
  spans.sort((a, b) => a.start - b.start || a.crossStart - b.crossStart || (a.id < b.id ? -1 : a.id > b.id ? 1 : 0));
  spans.forEach((span, position) => {
    const { start, end, crossStart, crossEnd } = span;
    let shownStart = start;
    for (let index = 0; index < position; index++) {
      const earlier = spans[index]!;
      const isBefore = earlier.start < start && earlier.end <= start;
      const isBeside = earlier.crossStart < crossEnd && crossStart < earlier.crossEnd;
      if (isBefore && isBeside) shownStart = Math.max(shownStart, earlier.shownEnd + gap);
    }
    span.shownEnd = shownStart + (end - start);
    offsets.get(span.id)![axis] = shownStart - start;
  });
}
