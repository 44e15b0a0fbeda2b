import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { ChartOption } from '../../../platform/drawing';
import { myFormatDecimal, myFormatMultiplying, scaleCode } from '../data/format/steps';
import { AXIS_KEYS, axesAt } from './axes';

/** A function for the number format that an axis keeps: a unit and a count of decimals, under their older or newer names. */
function formatterOf(format: unknown): ((value: unknown) => string) | undefined {
  if (!isRecord(format)) return undefined;
  const { scale, decimal }: PlainRecord = isRecord(format.dataFormat) ? format.dataFormat : {};
  const { Magnification = scale, decimalPoint = decimal } = format;
  const unit = scaleCode(Magnification) || 0;
  if (!unit && !Number(decimalPoint)) return undefined;
  return (value) => String(myFormatDecimal(myFormatMultiplying(value, unit), decimalPoint));
}

/** The drawing library takes functions where records keep a number format. */
export function resolveAxisFormatters(chartOptions: ChartOption): void {
  for (const axis of AXIS_KEYS.flatMap((key) => axesAt(chartOptions, key))) {
    const { axisLabel = {}, type } = axis;
    const { formatter: own } = axisLabel;
    const formatter = (type !== 'category' && formatterOf(axis.FormatObj)) || (isRecord(own) ? formatterOf(own) : own);
    delete axis.FormatObj;
    if (formatter) axis.axisLabel = { ...axisLabel, formatter };
    else delete axisLabel.formatter;
  }
}
