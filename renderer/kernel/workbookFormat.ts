/** The formats of numbers and dates in the codes of spreadsheet files. */
import { DIVISORS, type NumberStyle, PERCENT, scaleFor } from './numberFormat';

interface Affixes {
  prefix?: unknown;
  suffix?: unknown;
}

/** A text as codes hold it. */
export const quoted = (text: unknown): string => (text ? `"${String(text).replaceAll('"', '""')}"` : '');

/** By the size of the unit. Where it is no power of a thousand, the point is a sign before the last digits. */
const UNIT_CODES: Record<number, (core: string) => string> = {
  1e3: (core) => `${core},`,
  1e4: () => '0!.0,',
  1e6: (core) => `${core},,`,
  1e8: () => '0!.00,,',
  1e9: (core) => `${core},,,`,
};

/** The code with which a cell shows this number in the style; nothing where the number shows as it is. */
export function numberFormatCode(
  value: number,
  style: NumberStyle,
  { prefix, suffix }: Affixes = {},
): string | undefined {
  const { units = [], sizes = DIVISORS, decimal = 0, group } = style;
  const scale = scaleFor(value, style);
  const size = sizes[scale] ?? 1;
  if (!scale && !decimal && !group && !prefix && !suffix) return undefined;
  const integer = group ? '#,##0' : '0';
  const shown = Number((scale === PERCENT ? value * 100 : value / size).toPrecision(12));
  const places = decimal === 5 ? 0 : decimal > 10 ? decimal % 10 : Math.max(decimal, 0);
  const fraction = decimal ? '0'.repeat(places) : Number.isInteger(shown) ? '' : '##########';
  const core = integer + (fraction && `.${fraction}`);
  const body = scale === PERCENT ? `${core}%` : (UNIT_CODES[size]?.(core) ?? core);
  const unit = scale && scale !== PERCENT ? quoted(units[scale - 1]) : '';
  return quoted(prefix) + body + unit + quoted(suffix);
}

/** A pattern such as "yyyy-MM-dd HH:mm"; nothing for one with parts that spreadsheets don't know. */
export function dateFormatCode(pattern: string, { prefix, suffix }: Affixes = {}): string | undefined {
  if (!/^(y+|M+|d+|H+|m+|s+|[^a-zA-Z"])+$/.test(pattern)) return undefined;
  return quoted(prefix) + pattern.replace(/[^\x20-\x7e]+/g, quoted).toLowerCase() + quoted(suffix);
}
