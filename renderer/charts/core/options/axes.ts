import { deepCopy, isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { trimEnd, trimStart } from '../base/page';
import { themeManager } from '../theme/ThemeManager';
import type { OptionTarget } from './target';

export const AXIS_KEYS = ['xAxis', 'yAxis', 'radiusAxis', 'angleAxis'] as const;
export type AxisKey = (typeof AXIS_KEYS)[number];

/** The axis of the values, by the one of the categories. */
export const VALUE_AXES = {
  xAxis: 'yAxis',
  yAxis: 'xAxis',
  radiusAxis: 'angleAxis',
  angleAxis: 'radiusAxis',
  none: 'yAxis',
} as const satisfies Record<string, AxisKey>;

export const axesAt = (chartOptions: ChartOption, key: AxisKey): AxisOption[] =>
  listOf<AxisOption>(chartOptions[key] as AxisOption | AxisOption[] | undefined);

const AXES = ['xAxis', 'yAxis', 'polar', 'radiusAxis', 'angleAxis', 'radar'];

/**
 * Settings may name axes that the type lacks: every record can have a value axis, and some come from another type. The
 * drawing library fails at one alone.
 */
export function dropForeignAxes({ chartOptions, definitions: { defaultOption } }: OptionTarget): void {
  // Types of a host page may leave all to their settings.
  if (!defaultOption.series) return;
  for (const key of AXES) if (!defaultOption[key]) delete chartOptions[key];
}

/**
 * Which axis has the categories is a matter of the type: settings that say otherwise come from another one. Returns what
 * sets that right once the settings are merged.
 */
export function keepAxisTypes(chartOptions: ChartOption): () => void {
  const keys = ['xAxis', 'yAxis'] as const;
  const types = keys.map((key) => listOf<AxisOption>(chartOptions[key]).map(({ type }) => type));
  return () =>
    keys.forEach((key, at) => {
      listOf<AxisOption>(chartOptions[key]).forEach((axis, place) => {
        const own = types[at]![place];
        if (own && (own === 'category') !== (axis.type === 'category')) axis.type = own;
      });
    });
}

const isPosition = (value: unknown): value is number => Number.isInteger(value);
const gridOf = ({ gridIndex }: AxisOption) => (isPosition(gridIndex) ? gridIndex : 0);

/** Gives every axis a grid, and moves series whose two axes lie on different ones. */
export function normalizeCartesianAxisGrids(chartOptions: ChartOption): void {
  const xAxes = listOf<AxisOption>(chartOptions.xAxis);
  const yAxes = listOf<AxisOption>(chartOptions.yAxis);
  const series = listOf<SeriesOption>(chartOptions.series);
  if (xAxes.length === 0 || yAxes.length === 0 || series.length === 0) return;

  const grids = listOf<PlainRecord>(chartOptions.grid);
  const count = Math.max(...[...xAxes, ...yAxes].map(gridOf)) + 1;
  if (grids.length > 0 && grids.length < count) {
    chartOptions.grid = Array.from({ length: count }, (_, gridIndex) => ({
      ...deepCopy(grids[gridIndex] ?? grids[0]!),
      gridIndex,
    }));
  }

  for (const one of series) {
    const { xAxisIndex = 0, yAxisIndex = 0 } = one;
    if (!isPosition(xAxisIndex) || !isPosition(yAxisIndex)) continue;
    const xGrid = gridOf(xAxes[xAxisIndex] ?? xAxes[0]!);
    const yGrid = gridOf(yAxes[yAxisIndex] ?? yAxes[0]!);
    if (xGrid === yGrid) continue;
    const beside = yAxes.findIndex((axis) => gridOf(axis) === xGrid);
    const below = xAxes.findIndex((axis) => gridOf(axis) === yGrid);
    if (beside >= 0) one.yAxisIndex = beside;
    else if (below >= 0) one.xAxisIndex = below;
  }
}

/** Puts the shown values of a dimension on the first axis of that kind. */
export function setCategories(chartOptions: ChartOption, values: readonly unknown[], key: AxisKey = 'xAxis'): void {
  const [axis] = axesAt(chartOptions, key);
  if (axis) axis.data = values.map((value) => value ?? '');
}

const LIMITS = ['min', 'max', 'minInterval', 'maxInterval'];

/** Settings of axes without the limits that were left empty: then those of the type count. */
export function withoutEmptyLimits(axes: unknown): unknown {
  if (Array.isArray(axes)) return axes.map(withoutEmptyLimits);
  if (!isRecord(axes)) return axes;
  return Object.fromEntries(Object.entries(axes).filter(([key, value]) => !LIMITS.includes(key) || value !== ''));
}

/** A limit of an axis as the drawing library takes it; nothing for one that was left empty, which it would read as 0. */
function limitOf(value: unknown, isCategory: boolean): unknown {
  if (typeof value !== 'string') return value ?? undefined;
  const text = value.trim();
  if (text === '') return undefined;
  return isCategory || Number.isNaN(Number(text)) ? text : Number(text);
}

/** Sets the configured range of all axes. */
export function setAxisRanges(chartOptions: ChartOption): void {
  for (const own of AXIS_KEYS.flatMap((key) => axesAt(chartOptions, key))) {
    // Older records keep the range beside a switch.
    const { min, max } = own.useYAxisMinMax ? { min: own.yAxisMin, max: own.yAxisMax } : own;
    const limits: AxisOption = { ...own, min, max };
    for (const key of LIMITS) {
      const limit = limitOf(limits[key], own.type === 'category');
      if (limit === undefined) delete own[key];
      else own[key] = limit;
    }
  }
}

/**
 * Axis labels that stand among the data stay readable: over the marks, with a rim in the colour of the ground.
 * @public
 */
export function setInDataStyle({ that, axis }: { that: OptionTarget; axis: AxisKey }): void {
  const { surfaceBg } = themeManager.tokens;
  for (const own of axesAt(that.chartOptions, axis)) {
    if (!own.axisLabel?.inside) continue;
    own.z = 10;
    own.axisLabel = { textBorderColor: surfaceBg, textBorderWidth: 2, ...own.axisLabel };
  }
}

interface LabelLength {
  labelLength: unknown;
  value: string;
  /** The field behind the label. */
  config?: Pick<BoundField, 'format'>;
}

/** Cuts a label to that many characters, without the prefix and the suffix of its field. */
export function setAxisLabelLen({ labelLength, value, config }: LabelLength): string {
  const length = Number(labelLength);
  if (!(length > 0)) return value;
  const prefix = config?.format?.addPrefix || '';
  const suffix = config?.format?.addSuffix || '';
  const bare = [...trimEnd(trimStart(value, prefix), suffix)];
  return prefix + bare.slice(0, length).join('') + (bare.length > length ? '...' : '') + suffix;
}
