import { listOf } from '../../../kernel/records';
import type { LegendOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';

const isSet = (value: unknown) => value !== null && value !== undefined;

/** The designer writes 0 where no distance is meant. */
const isDistance = (value: unknown) => isSet(value) && value !== '' && value !== 0 && value !== '0';

interface LegendSettings extends LegendOption {
  left?: unknown;
  top?: unknown;
  right?: unknown;
  bottom?: unknown;
  /** The side, or the position, that the legend is anchored to, and its distance from there. */
  OffsetStartX?: unknown;
  OffsetStartY?: unknown;
  leftDistance?: unknown;
  topDistance?: unknown;
}

interface Direction {
  start: 'left' | 'top';
  end: 'right' | 'bottom';
  anchor: 'OffsetStartX' | 'OffsetStartY';
  distance: 'leftDistance' | 'topDistance';
}

const DIRECTIONS: Direction[] = [
  { start: 'left', end: 'right', anchor: 'OffsetStartX', distance: 'leftDistance' },
  { start: 'top', end: 'bottom', anchor: 'OffsetStartY', distance: 'topDistance' },
];

/** Turns anchors and distances into the members that the drawing library knows. */
export function applyLegendPosition(
  legend: LegendSettings | null | undefined,
  settings: LegendSettings | null | undefined,
): void {
  if (!legend || !settings) return;
  const given = { ...settings };
  for (const { start, end, anchor, distance } of DIRECTIONS) {
    const side = [given[anchor], given[start]].find(isSet) ?? (isSet(given[end]) ? end : start);
    for (const key of [start, end, anchor, distance]) delete legend[key];
    if (isDistance(given[distance])) legend[side === end ? end : start] = given[distance];
    else if (isSet(given[anchor]) || isSet(given[start]) || !isSet(given[end])) legend[start] = side;
    else legend[end] = given[end];
  }
}

export const normalizeLegendPosition = (legend: LegendSettings): void => applyLegendPosition(legend, legend);

/** Entries beyond the first line, or column, come with a press: they would lie over the drawing. */
export function pageLegends({ chartOptions }: LMChart): void {
  for (const legend of listOf<LegendOption>(chartOptions.legend)) legend.type ??= 'scroll';
}
