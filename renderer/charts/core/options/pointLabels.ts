import { isRecord, listOf } from '../../../kernel/records';
import type { LabelOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import { setLabelType } from './labels';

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

interface LabelledPoint {
  params: PointEvent;
  that: LMChart;
}

const percent = (value: unknown) => `(${(Number(value) || 0).toFixed(2)}%)`;

function stackedPercent({ params: { seriesIndex = 0, dataIndex, value }, that }: LabelledPoint): string {
  const measure = that.dataHandler.bindMeasures[seriesIndex];
  const shown = measure && that.dataHandler.getFormatDataByColumn(measure.uuid)[dataIndex];
  return `${shown ?? ''}${percent(value)}`;
}

function groupedPercent({ params: { name, seriesName, value }, that }: LabelledPoint): string {
  const row = that.dataHandler.allDf?.$data.find(([outer, inner]) => outer === name && inner === seriesName);
  return `${row?.[2] ?? ''}${percent(value)}`;
}

function sliceText({ params, that: { chartConfig, chartOptions } }: LabelledPoint): unknown {
  const [series] = listOf<SeriesOption>(chartOptions.series);
  const label: LabelOption = { ...series?.label };
  const { valueType } = isRecord(chartConfig.label) ? chartConfig.label : {};
  setLabelType(valueType, label, listOf(chartConfig.FormatData as unknown[]));
  return (label.formatter as (point: PointEvent) => string)(params);
}

function progressText({ params: { seriesIndex, dataIndex }, that: { chartConfig, chartOptions } }: LabelledPoint) {
  if (seriesIndex !== 0) return '';
  const { scaleDecimals, valueType } = isRecord(chartConfig.custom) ? chartConfig.custom : {};
  const [values, targets] = [chartOptions.seriesZerodata, chartOptions.seriesOneData].map((data) => listOf(data));
  return forMatter(values!, targets!, scaleDecimals as number, valueType, dataIndex);
}

const TEXTS: Readonly<Record<string, (point: LabelledPoint) => unknown>> = {
  PercentStackBar: stackedPercent,
  GroupPercentStackBar: groupedPercent,
  Pie: sliceText,
  RosePie: sliceText,
  ProgressBar: progressText,
  GroupLine: ({ params }) => listOf(params.value)[1] ?? '',
  GroupArea: ({ params }) => listOf(params.value)[1] ?? '',
};

/** What the label of a point says where its author wrote nothing. */
export const setlabelBeforeFormatter = (point: LabelledPoint): unknown =>
  (TEXTS[point.that.definitions.type] ?? (({ params }) => params.value))(point);
