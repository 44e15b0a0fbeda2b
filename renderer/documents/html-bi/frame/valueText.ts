import { chartshow } from '../../../charts';
import { unitStyle } from '../../../charts/core/data/format/steps';
import { unitFor } from '../../../kernel/numberFormat';
import { amountOf } from '../../../kernel/numbers';
import { isAbsent, isGiven, isMissing, recordOf } from '../../../kernel/records';
import { CHINESE_UNITS } from '../../chineseUnits';
import type { HtmlBiComponent, RuntimeDataset } from '../types';

const MOST_DECIMALS = 20;

/** Settings that only numbers have. */
const NUMERIC = ['scale', 'precision', 'notation', 'style'];

const decimalsOf = (precision: unknown): number | undefined => {
  const count = isMissing(precision) ? Number.NaN : Number(precision);
  return Number.isInteger(count) && count >= 0 && count <= MOST_DECIMALS ? count : undefined;
};

/** Readers of English don't know these: such numbers have the unit that fits them. */
function inReadersUnits(format: Record<string, unknown>, number = 0): Record<string, unknown> {
  if (chartshow.getLang() !== 'en' || CHINESE_UNITS[String(format.unit)] !== Number(format.scale)) return format;
  const { text, size, places } = unitFor(number, unitStyle('tenThousand'), decimalsOf(format.precision));
  return { ...format, scale: size, unit: text, precision: places, locale: 'en' };
}

/** The first cell of the rows, as the component's author wants it written. */
export function formatRuntimeValue({ view }: HtmlBiComponent, { data }: RuntimeDataset): string {
  const own = recordOf(recordOf(view.props).format);
  const value = data[0]?.[0];
  if (isMissing(value)) return String(own.emptyText ?? '--');
  // Many databases deliver exact numbers as texts. One that nobody has formatted may as well be a year.
  const number = typeof value === 'number' || NUMERIC.some((key) => isGiven(own[key])) ? amountOf(value) : undefined;
  const format = inReadersUnits(own, number);
  const shown = number !== undefined && Number.isFinite(number) ? numberText(number, format) : String(value);
  const unit = format.unit ?? format.suffix;
  return `${format.prefix ?? ''}${shown}${isAbsent(unit) ? '' : unit}`;
}

function numberText(value: number, format: Record<string, unknown>): string {
  const scale = Number(format.scale);
  const scaled = Number.isFinite(scale) && scale !== 0 ? value / scale : value;
  const decimals = decimalsOf(format.precision);
  const isCurrency = format.style === 'currency' && Boolean(format.currency);
  try {
    return new Intl.NumberFormat(String(format.locale || 'zh-CN'), {
      ...(format.notation === 'compact' && { notation: 'compact' }),
      ...(format.style === 'percent' && { style: 'percent' }),
      ...(isCurrency && { style: 'currency', currency: String(format.currency) }),
      ...(decimals !== undefined && { minimumFractionDigits: decimals, maximumFractionDigits: decimals }),
    }).format(scaled);
  } catch {
    return String(scaled); // a currency or a language that nobody knows
  }
}
