import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import { myFormatDecimal, myFormatMultiplying } from '../data/format/steps';
import { axesAt } from './axes';

/** A number format as axes keep it: the codes of a unit and of the decimals. */
interface AxisNumberFormat {
  Magnification?: unknown;
  decimalPoint?: unknown;
}

const isNumberFormat = (value: unknown): value is AxisNumberFormat =>
  isRecord(value) && ('Magnification' in value || 'decimalPoint' in value);

/** Nothing for a format that changes no number. */
function formatterOf({ Magnification, decimalPoint }: AxisNumberFormat): ((value: unknown) => string) | undefined {
  if (!Number(Magnification) && !Number(decimalPoint)) return undefined;
  return (value) => String(myFormatDecimal(myFormatMultiplying(value, Magnification), decimalPoint));
}

/** Older records keep a number format where the drawing library takes a function. */
export function resolveAxisFormatters(chartOptions: ChartOption): void {
  const keys = ['xAxis', 'yAxis', 'radiusAxis', 'angleAxis'] as const;
  const axes = keys.flatMap((key) => axesAt(chartOptions, key));
  for (const axis of axes) {
    const { axisLabel } = axis;
    if (!axisLabel || !isRecord(axisLabel.formatter)) continue;
    const formatter = isNumberFormat(axisLabel.formatter) ? formatterOf(axisLabel.formatter) : undefined;
    if (formatter) axisLabel.formatter = formatter;
    else delete axisLabel.formatter;
  }
}

interface AxisPlace {
  axis: 'xAxis' | 'yAxis';
  /** The entry of the settings that holds the format. */
  setConfig: string;
  current: number;
}

export const customAxisFormat = {
  /** Formats the labels of one axis, where its settings hold a number format. */
  echartsAxisFormat(
    settings: PlainRecord | undefined,
    option: ChartOption,
    { axis, setConfig, current }: AxisPlace,
  ): void {
    const format = settings?.[setConfig];
    const target = listOf<AxisOption>(option[axis])[current];
    const formatter = isNumberFormat(format) ? formatterOf(format) : undefined;
    if (target && formatter) target.axisLabel = { ...target.axisLabel, formatter };
  },
};
