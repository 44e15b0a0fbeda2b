import { isRecord, type PlainRecord } from '../../../kernel/records';
import { scaleCode, styleNumber, unitStyle } from '../data/format/steps';
import { AXIS_KEYS, axesAt } from './axes';
import type { OptionTarget } from './target';

/** A function for the number format that an axis keeps: a unit and a count of decimals, under their older or newer names. */
function formatterOf(format: unknown, largest: () => number | undefined): ((value: unknown) => string) | undefined {
  if (!isRecord(format)) return undefined;
  const { scale, decimal }: PlainRecord = isRecord(format.dataFormat) ? format.dataFormat : {};
  const { Magnification = scale, decimalPoint = decimal } = format;
  const unit = scaleCode(Magnification) || 0;
  if (!unit && !Number(decimalPoint)) return undefined;
  return (value) => String(styleNumber(value, { ...unitStyle(unit, largest()), decimal: Number(decimalPoint) || 0 }));
}

/** The drawing library takes functions where records keep a number format. */
export function resolveAxisFormatters(target: Pick<OptionTarget, 'chartOptions' | 'largestOn'>): void {
  for (const key of AXIS_KEYS) {
    axesAt(target.chartOptions, key).forEach((axis, place) => {
      const { axisLabel = {}, type } = axis;
      const { formatter: own } = axisLabel;
      const largest = () => target.largestOn(key, place);
      const formatter =
        (type !== 'category' && formatterOf(axis.FormatObj, largest)) ||
        (isRecord(own) ? formatterOf(own, largest) : own);
      delete axis.FormatObj;
      if (formatter) axis.axisLabel = { ...axisLabel, formatter };
      else delete axisLabel.formatter;
    });
  }
}
