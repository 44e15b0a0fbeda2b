import { amountOf } from '../../../kernel/numbers';
import { deepCopy, listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { BoundField, DataBinding, ReferenceLine, TextStyle } from '../../contracts';
import { isTextOfKey } from '../base/texts';
import type { DataHandler } from '../data/DataHandler';
import { resolveColor } from '../theme/resolveColor';
import { themeManager } from '../theme/ThemeManager';
import type { OptionTarget } from './target';
import { findMeasure, parseFieldText, richPart } from './templates';

/** Draws the reference lines of `extensions.referenceLines`. */
export function setMarkLine({ that }: { that: OptionTarget }): void {
  const { chartOptions, dataConfig, dataHandler, extensions } = that;
  const series = listOf<SeriesOption>(chartOptions.series);
  // A line stands where its series has the value, and that of the right axis may come first.
  const first = series.find(({ xAxisIndex, yAxisIndex }) => !xAxisIndex && !yAxisIndex) ?? series[0];
  const lines = extensions.referenceLines?.markLine;
  // Round charts have no place for them.
  if (!first || !lines?.length || !chartOptions.xAxis) return;
  for (const one of series) delete one.markLine;
  for (const item of lines) {
    const found = setMarkLineData({ item, dataConfig, dataHandler });
    const target = item.Axis === 'ryAxis' ? setRyAxis(chartOptions) : first;
    if (!found || !target) continue;
    const axis = axisOfLine(item, found, chartOptions);
    const axes = listOf<AxisOption>(chartOptions[axis]);
    includeValue(axes[item.Axis === 'ryAxis' ? 1 : 0], found.markValue);
    const markLine = target.markLine ?? { symbol: 'none', data: [] };
    const label = setMarkLineLabel({ ...found, item: { ...item, Axis: axis }, dataHandler });
    // Beside names that are read from the top, a line begins there, and its end lies over the numbers of its axis.
    if (axis === 'xAxis' && listOf<AxisOption>(chartOptions.yAxis)[0]?.inverse)
      label.position = OTHER_ENDS[String(label.position)] ?? label.position;
    markLine.data!.push({
      ...setMarkLineBase(item),
      label,
      [axis]: placeOn(axes[0], found.markValue),
    });
    target.markLine = markLine;
  }
}

/** A number that is the name of no category stands on the other axis: level bars have their values below. */
function axisOfLine(
  { Axis }: ReferenceLine,
  { markValue, dataInfo }: LineValue,
  chartOptions: ChartOption,
): 'xAxis' | 'yAxis' {
  const [wanted, other] = Axis === 'xAxis' ? (['xAxis', 'yAxis'] as const) : (['yAxis', 'xAxis'] as const);
  const [axis] = listOf<AxisOption>(chartOptions[wanted]);
  const isName = !dataInfo && axis?.data?.map(String).includes(String(markValue));
  return axis?.type === 'category' && typeof markValue === 'number' && !isName ? other : wanted;
}

/** A target that no value has reached has to be seen too. */
function includeValue(axis: AxisOption | undefined, value: unknown): void {
  if (!axis || axis.type === 'category' || typeof value !== 'number') return;
  axis.dataMin = Math.min(Number(axis.dataMin ?? value), value);
  axis.dataMax = Math.max(Number(axis.dataMax ?? value), value);
}

/** A colour that may follow the theme. */
const colourOf = (setting: unknown): string =>
  resolveColor(setting, themeManager.mode, themeManager.tokens.textColorPrimary || '');

export const setMarkLineBase = ({ title, color, linewidth, lineStyle }: ReferenceLine) => ({
  name: title,
  lineStyle: { color: colourOf(color), width: linewidth, type: lineStyle },
});

/** A category stands at its name, also when that is a number. */
const placeOn = (axis: AxisOption | undefined, value: unknown): unknown =>
  axis?.type === 'category' && axis.data?.map(String).includes(String(value)) ? String(value) : value;

const CALCULATIONS: Readonly<Record<string, (sorted: readonly number[]) => number>> = {
  max: (sorted) => sorted.at(-1)!,
  min: (sorted) => sorted[0]!,
  count: (sorted) => sorted.length,
  average: (sorted) => sorted.reduce((sum, value) => sum + value, 0) / sorted.length,
  median: (sorted) => (sorted[Math.floor((sorted.length - 1) / 2)]! + sorted[Math.ceil((sorted.length - 1) / 2)]!) / 2,
};

interface LineSource {
  item: ReferenceLine;
  dataConfig: DataBinding;
  dataHandler: DataHandler;
}

interface LineValue {
  markValue: unknown;
  /** The measure of a calculated line. */
  dataInfo?: BoundField;
}

/** The measure of a calculated line. Older ones only say how it is written. */
export const measureOfLine = (
  measures: readonly BoundField[],
  { uuid, columns = '' }: ReferenceLine,
): BoundField | undefined =>
  (uuid && measures.find((measure) => measure.uuid === uuid)) || findMeasure(measures, parseFieldText(columns));

/** Where a line stands; nothing when that can't be said. */
export function setMarkLineData({ item, dataConfig, dataHandler }: LineSource): LineValue | undefined {
  const { valueType, fixedValue, calculation = '' } = item;
  if (isTextOfKey(valueType, 'gudingzhi')) {
    if (fixedValue === undefined || fixedValue === null || fixedValue === '') return undefined;
    return { markValue: amountOf(fixedValue) ?? fixedValue };
  }
  const dataInfo = measureOfLine(dataConfig.columns ?? [], item);
  const calculate = Object.hasOwn(CALCULATIONS, calculation) ? CALCULATIONS[calculation] : undefined;
  if (!dataInfo || !calculate) return undefined;
  const values = dataHandler.getDataByColumn(dataInfo.uuid).filter(Number.isFinite) as number[];
  return values.length > 0 ? { markValue: calculate(values.sort((a, b) => a - b)), dataInfo } : undefined;
}

const OTHER_ENDS: Readonly<Record<string, string>> = { start: 'end', end: 'start' };

/** Beyond the ends of a level line lie the labels of its axis and the edge of the drawing. */
const LEVEL_POSITIONS: Readonly<Record<string, string>> = { start: 'insideStartTop', end: 'insideEndTop' };

function labelPosition({ Axis, xPosition, yPosition }: ReferenceLine): string {
  if (Axis === 'xAxis') return xPosition || 'end';
  const position = yPosition || 'end';
  return LEVEL_POSITIONS[position] ?? position;
}

interface LineLabel extends LineValue {
  item: ReferenceLine;
  dataHandler: DataHandler;
}

export function setMarkLineLabel({ item, markValue, dataInfo, dataHandler }: LineLabel): PlainRecord {
  const { title = '', contentShow, titleTextStyle, valueTextStyle } = item;
  const showsAll = isTextOfKey(contentShow, 'quanxianshi');
  const name = showsAll || isTextOfKey(contentShow, 'biaoti') ? title : '';
  const hasValue = showsAll || isTextOfKey(contentShow, 'shuzhi');
  const value = hasValue ? (dataInfo ? dataHandler.formatValue(dataInfo, markValue) : markValue) : '';
  const gap = name && hasValue ? { padding: [0, 0, 0, 4] } : {};
  return {
    show: true,
    position: labelPosition(item),
    formatter: () => `{name|${richPart(name)}}{value|${richPart(value)}}`,
    rich: { name: textStyleOf(titleTextStyle), value: { ...gap, ...textStyleOf(valueTextStyle) } },
  };
}

const textStyleOf = (style: TextStyle = {}): PlainRecord => ({
  color: themeManager.tokens.chartTextColor,
  // Lines cross the marks, and their texts have to be read there too.
  textBorderColor: themeManager.tokens.surfaceBg,
  textBorderWidth: 2,
  ...deepCopy(style),
  ...(style.color !== undefined && { color: colourOf(style.color) }),
});

/** The series that carries the lines of the right value axis; nothing while that axis is not in use. */
export function setRyAxis({ yAxis, series }: ChartOption): SeriesOption | undefined {
  if (!listOf<AxisOption>(yAxis)[1]?.isUse) return undefined;
  return listOf<SeriesOption>(series).find(({ yAxisIndex }) => yAxisIndex === 1);
}
