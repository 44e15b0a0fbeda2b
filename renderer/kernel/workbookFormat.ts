/** The formats of numbers and dates in the codes of spreadsheet files. */
import { type NumberStyle, placesOf, unitFor } from './numberFormat';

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
  const { decimal, group } = style;
  const { text, size, places } = unitFor(value, style, placesOf(decimal));
  if (size === 1 && !decimal && !group && !prefix && !suffix) return undefined;
  const shown = Number((value / size).toPrecision(12));
  const fraction = places === undefined ? (Number.isInteger(shown) ? '' : '##########') : '0'.repeat(places);
  const core = (group ? '#,##0' : '0') + (fraction && `.${fraction}`);
  const body = UNIT_CODES[size]?.(core) ?? core;
  return quoted(prefix) + body + (text === '%' ? text : quoted(text)) + quoted(suffix);
}

/** A pattern such as "yyyy-MM-dd HH:mm"; nothing for one with parts that spreadsheets don't know. */
export function dateFormatCode(pattern: string, { prefix, suffix }: Affixes = {}): string | undefined {
  if (!/^(y+|M+|d+|H+|m+|s+|[^a-zA-Z"])+$/.test(pattern)) return undefined;
  return quoted(prefix) + pattern.replace(/[^\x20-\x7e]+/g, quoted).toLowerCase() + quoted(suffix);
}
