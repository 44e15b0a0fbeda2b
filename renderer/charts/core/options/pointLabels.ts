import { isRecord, listOf } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import type { OptionTarget } from './target';

/** The values of a progress bar as labels: 1 their share of the target, 2 themselves, anything else both. */
export function forMatter(
  seriesZerodata: readonly unknown[],
  seriesOneData: readonly unknown[],
  scaleDecimals: number | undefined,
  valueType: unknown,
  dataIndex: number,
): string {
  const [value, target] = [seriesZerodata[dataIndex], Number(seriesOneData[dataIndex])];
  const share = `${(target === 0 ? 0 : (Number(value) / target) * 100 || 0).toFixed(Number(scaleDecimals) || 0)}%`;
  if (Number(valueType) === 1) return share;
  return Number(valueType) === 2 ? String(value ?? '') : `${value ?? ''}(${share})`;
}

type PointText = (point: PointEvent, target: OptionTarget) => string;

const percent = (value: unknown) => `(${(Number(value) || 0).toFixed(2)}%)`;

/** What types of these kinds answer as `pointText`. */
export const POINT_TEXTS = {
  /** A value with its share of the stack. */
  stackedPercent(point, target) {
    const { dataHandler } = target;
    const measure = dataHandler.bindMeasures[point.seriesIndex ?? 0];
    const shown = measure && dataHandler.getFormatDataByColumn(measure.uuid)[target.rowOf(point) ?? -1];
    return `${shown ?? ''}${percent(point.value)}`;
  },
  /** The same in groups, where a series is a member. */
  groupedPercent({ name, seriesName, value }, { dataHandler }) {
    const row = dataHandler.allDf?.$data.find(([outer, inner]) => outer === name && inner === seriesName);
    return `${row?.[2] ?? ''}${percent(value)}`;
  },
  progress({ seriesIndex, dataIndex }, { chartConfig, chartOptions }) {
    if (seriesIndex !== 0) return '';
    const { scaleDecimals, valueType } = isRecord(chartConfig.custom) ? chartConfig.custom : {};
    const [values, targets] = [chartOptions.seriesZerodata, chartOptions.seriesOneData].map((data) => listOf(data));
    return forMatter(values!, targets!, scaleDecimals as number, valueType, dataIndex);
  },
  /** A point with its place before its value. */
  pair: ({ value }) => String(listOf(value)[1] ?? ''),
} satisfies Record<string, PointText>;
