import type { PlainRecord } from '../../../kernel/records';
import type { LabelOption } from '../../../platform/drawing';
import { lengthOf } from '../../core/options/categoryLabels';
import { LEVEL_HEIGHT } from './hierarchy';
import { buildPartitionAxes, estimateLabelExtent, TITLE_COLUMN } from './panels';

interface PlaceRequest {
  titles: readonly string[];
  /** The panels stand for values, not for measures. */
  isSplit: boolean;
  /** The values run to the right, and the panels stand beside each other. */
  isLevel: boolean;
  size: { width: number; height: number };
  categories: readonly unknown[];
  axisLabel: LabelOption;
  /** What the widest label of a value axis takes. */
  valueExtent?: number;
  /** Outer dimensions under the categories. */
  levels: number;
  /** The margins, in pixels. */
  top: number;
  bottom: number;
  right: number;
}

interface PanelPlaces {
  grids: PlainRecord[];
  /** Whether the categories are written at a panel. */
  showsNames(panel: number): boolean;
  /** Titles stand in a column of their own, at the value axes, or above the panels. */
  hasTitleColumn: boolean;
  hasAxisNames: boolean;
  titlesAbove(textStyle: PlainRecord): PlainRecord[];
  /** Where the outer dimensions are written. */
  hierarchies: { axisIndex: number; bottom: number }[];
}

/** Of a panel, so that its marks can be read. */
const LEAST_HEIGHT = 32;
const LEAST_WIDTH = 150;
const LEAST_LEVEL_WIDTH = 70;
const WIDEST_GAP = 16;
const TITLE = 18;
const LETTER = 12;
/** What the labels of a value axis take beside it at least, and below it. */
const VALUES = 44;
const VALUES_BELOW = 22;

/** Panels one above the other. More than can be read so stand in several columns. */
export function placePanels(request: PlaceRequest): PanelPlaces {
  const { titles, isSplit, isLevel, size, categories, axisLabel, levels, top, bottom, right } = request;
  const { width, height } = size;
  const values = Math.max(VALUES, Math.min(request.valueExtent ?? 0, width / 4));
  const count = titles.length;
  const widest = categories.reduce<number>((most, name) => Math.max(most, lengthOf(String(name ?? ''))), 0);
  const nameExtent = isLevel ? Math.min(widest * LETTER + 16, width / 4) : estimateLabelExtent(categories, axisLabel);
  const below = bottom + (isLevel ? VALUES_BELOW : nameExtent + levels * LEVEL_HEIGHT);
  const fitting = Math.max(1, Math.floor((height - top - below) / LEAST_HEIGHT));
  const columns = isLevel
    ? Math.min(count, Math.max(1, Math.floor((width - nameExtent - right) / LEAST_LEVEL_WIDTH)))
    : Math.min(Math.ceil(count / fitting), Math.max(1, Math.floor((width - right) / LEAST_WIDTH)));
  const isWrapped = isLevel || columns > 1;
  const showsNames = (panel: number) => (isLevel ? panel % columns === 0 : panel + columns >= count);

  const edge = isLevel ? nameExtent : 0;
  const inner = isLevel ? 0 : values;
  const cell = (width - edge - right) / columns;
  const rows = buildPartitionAxes({
    count: Math.ceil(count / columns),
    height,
    gap: isWrapped ? TITLE + (isLevel ? VALUES_BELOW : 4) : Math.min((height - top - below) / count / 4, WIDEST_GAP),
    top: isWrapped ? top + TITLE : top,
    bottom: below,
    // Titles and the labels of the axes stand beside each other.
    ...(isSplit && { left: TITLE_COLUMN.left + TITLE_COLUMN.width + VALUES }),
    right,
    axisNames: titles,
  }).grid;
  const grids = titles.map((_, panel) => {
    const row = rows[Math.floor(panel / columns)]!;
    if (!isWrapped) return { ...row, left: Number(row.left) + values - VALUES };
    const left = edge + (panel % columns) * cell + inner;
    return { top: row.top, height: row.height, left, width: Math.max(1, cell - inner - 8), outerBoundsMode: 'none' };
  });
  const endOf = (grid: PlainRecord) => Number(grid.top) + Number(grid.height);
  return {
    grids,
    showsNames,
    hasTitleColumn: isSplit && !isWrapped,
    hasAxisNames: !isSplit && !isWrapped && count > 1,
    titlesAbove: ({ color }) =>
      isWrapped
        ? grids.map((grid, panel) => ({
            type: 'text',
            silent: true,
            left: grid.left,
            top: Number(grid.top) - TITLE + 2,
            style: { text: titles[panel], width: grid.width, overflow: 'truncate', fill: color, fontSize: LETTER },
          }))
        : [],
    hierarchies: grids.flatMap((grid, axisIndex) =>
      showsNames(axisIndex) ? [{ axisIndex, bottom: height - endOf(grid) - nameExtent }] : [],
    ),
  };
}
