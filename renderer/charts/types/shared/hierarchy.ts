import { listOf, type PlainRecord } from '../../../kernel/records';
import type { LegendOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { lengthOf, shorten } from '../../core/options/categoryLabels';
import { isAtBottom } from '../../core/options/legend';
import type { OptionTarget } from '../../core/options/target';
import { themeManager } from '../../core/theme/ThemeManager';
import { distinctPlaces } from './groups';

/** Outer dimensions as labels under the categories: each spans the categories that it holds. */

/** Neighbouring rows that have the same value of a dimension and of all those outside it. */
export interface HierarchyGroup {
  key: string;
  name: unknown;
  /** The first and the last row. */
  start: number;
  end: number;
}

export interface HierarchyData {
  /** The innermost value of each row. */
  categories: unknown[];
  /** All values of each row. */
  dimensionRows: unknown[][];
  /** The groups of each outer dimension, the outermost first. */
  hierarchyLevels: HierarchyGroup[][];
  /** The values of each measure, as many as there are rows. */
  values: unknown[][];
}

interface HierarchySource {
  /** A list for each dimension, the outermost first. */
  dimensionValues?: readonly (readonly unknown[] | undefined)[];
  measureValues?: readonly (readonly unknown[] | undefined)[];
}

const UNIT_SEPARATOR = '\u001f';

function groupsOfLevel(rows: readonly unknown[][], level: number): HierarchyGroup[] {
  const groups: HierarchyGroup[] = [];
  rows.forEach((values, row) => {
    const key = values
      .slice(0, level + 1)
      .map(String)
      .join(UNIT_SEPARATOR);
    const last = groups.at(-1);
    if (last?.key === key) last.end = row;
    else groups.push({ key, name: values[level], start: row, end: row });
  });
  return groups;
}

export function buildPartitionHierarchyData({
  dimensionValues = [],
  measureValues = [],
}: HierarchySource): HierarchyData {
  const rowCount = dimensionValues[0]?.length ?? 0;
  const dimensionRows = Array.from({ length: rowCount }, (_, row) => dimensionValues.map((values) => values?.[row]));
  return {
    categories: dimensionRows.map((values) => values.at(-1)),
    dimensionRows,
    hierarchyLevels: dimensionValues.slice(1).map((_, level) => groupsOfLevel(dimensionRows, level)),
    values: measureValues.map((values = []) => Array.from({ length: rowCount }, (_, row) => values[row])),
  };
}

/** The rows with those of one outer value beside each other, else in the order in which they came. */
export function nestRows(dimensions: readonly (readonly unknown[])[], rows: readonly number[]): number[] {
  const places = dimensions.slice(0, -1).map((values) => distinctPlaces(values).placeOf);
  return rows.toSorted((one, other) => places.reduce((order, placeOf) => order || placeOf[one]! - placeOf[other]!, 0));
}

/** What a row of group labels takes, in pixels. */
export const LEVEL_HEIGHT = 20;
const LETTER = 12;
const EDGE = 3;

interface DrawingApi {
  value(dimension: number): number;
  coord(point: unknown[]): [x: number, y: number];
  size(extent: unknown[]): [width: number, height: number];
  getHeight(): number;
}

interface HierarchyPlace {
  hierarchyLevels: readonly HierarchyGroup[][];
  /** From the lower edge of the drawing to the first row of labels, in pixels. */
  bottom: number;
  /** The category axis above the labels. */
  axisIndex?: number;
}

/** Draws the labels, one row for each level with the innermost on top. It asks for its place whenever it is drawn. */
export function makeVerticalHierarchySeries({ hierarchyLevels, bottom, axisIndex = 0 }: HierarchyPlace): SeriesOption {
  const { axisLineColor, textColorSecondary, chartTextColor } = themeManager.tokens;
  const groups = hierarchyLevels.toReversed().flatMap((level, row) => level.map((group) => ({ ...group, row })));
  const renderItem = ({ coordSys }: { coordSys: DOMRect }, api: DrawingApi) => {
    const group = groups[api.value(3)]!;
    const half = api.size([1, 0])[0] / 2;
    const edges = [api.coord([group.start, 0])[0] - half, api.coord([group.end, 0])[0] + half];
    const [left, right] = [
      Math.max(Math.min(...edges), coordSys.x),
      Math.min(Math.max(...edges), coordSys.x + coordSys.width),
    ];
    if (right - left < EDGE) return undefined;
    const top = api.getHeight() - bottom + group.row * LEVEL_HEIGHT;
    const text = shorten(String(group.name ?? ''), (right - left - 2 * EDGE) / LETTER);
    const stroke = { stroke: axisLineColor, lineWidth: 1 };
    return {
      type: 'group',
      children: [
        {
          type: 'polyline',
          shape: {
            points: [
              [left + EDGE, top + EDGE * 2],
              [left + EDGE, top + EDGE],
              [right - EDGE, top + EDGE],
              [right - EDGE, top + EDGE * 2],
            ],
          },
          style: { ...stroke, fill: 'none' },
        },
        {
          type: 'text',
          style: {
            text: lengthOf(text) > 1 || text === String(group.name ?? '') ? text : '',
            x: (left + right) / 2,
            y: top + LEVEL_HEIGHT / 2 + EDGE,
            align: 'center',
            verticalAlign: 'middle',
            fontSize: LETTER,
            fill: chartTextColor || textColorSecondary,
          },
        },
      ],
    };
  };
  return {
    type: 'custom',
    partitionHierarchySeries: true,
    silent: true,
    clip: false,
    // No part of the tooltip, of the legend and of the range of the value axis.
    tooltip: { show: false },
    xAxisIndex: axisIndex,
    yAxisIndex: axisIndex,
    encode: { x: [0, 1], y: -1 },
    data: groups.map(({ start, end, row }, place) => [start, end, row, place]),
    renderItem,
  };
}

/** What a legend, or a slider, under the drawing takes. */
const LEGEND = 40;
const SLIDER = 44;
const MARGIN = 8;

/** A tooltip that says in which groups a category lies, unless the author wrote a text. */
function nameAllDimensions(target: OptionTarget): void {
  const { chartOptions, dataHandler } = target;
  if (chartOptions.tooltip?.formatter) return;
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const points = listOf(hovered);
    const row = points[0] && target.rowOf(points[0]);
    if (row === undefined) return '';
    const names = dataHandler.renderIndexs.map(({ uuid }) => dataHandler.getFormatDataByColumn(uuid)[row]);
    const lines = points.map(({ marker = '', seriesIndex = 0, seriesName, value }) => {
      const measure = dataHandler.bindMeasures[seriesIndex];
      const shown = measure ? dataHandler.formatValue(measure, value) : value;
      return `<br>${marker}${escapeHtml(seriesName)}: ${escapeHtml(shown ?? '-')}`;
    });
    return names.map(escapeHtml).join(' / ') + lines.join('');
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}

/** Writes the outer dimensions of a chart under its categories. Answers the margin under the plot, if there are any. */
export function showHierarchy(target: OptionTarget, rows: readonly number[]): number | undefined {
  const { chartOptions, dataHandler } = target;
  if (dataHandler.renderIndexs.length < 2 || rows.length === 0) return undefined;
  const { hierarchyLevels } = buildPartitionHierarchyData({
    dimensionValues: dataHandler.renderIndexs.map(({ uuid }) => {
      const values = dataHandler.getFormatDataByColumn(uuid);
      return rows.map((row) => values[row]);
    }),
  });
  const [grid = {}, ...others] = listOf<PlainRecord>(chartOptions.grid);
  const hasLegendBelow = listOf<LegendOption>(chartOptions.legend).some(
    (legend) => legend.show !== false && isAtBottom(legend),
  );
  const own = Number(grid.bottom);
  const slider = target.dataZoom.length > 0 ? SLIDER : 0;
  const margin = Math.max(Number.isFinite(own) ? own : 0, hasLegendBelow ? LEGEND : MARGIN) + slider;
  const bottom = margin + hierarchyLevels.length * LEVEL_HEIGHT;
  chartOptions.grid = [{ ...grid, containLabel: true, bottom }, ...others];
  nameAllDimensions(target);
  const series = makeVerticalHierarchySeries({ hierarchyLevels, bottom });
  chartOptions.series = [...listOf<SeriesOption>(chartOptions.series), series];
  return bottom;
}
