/** Formatters that agents write as the text of a function. Nobody runs them: those that scale a number are built anew. */
import { chartshow } from '../../charts/core/base/chartshow';
import { roundTo, tidy } from '../../kernel/numbers';
import { isGiven, isRecord } from '../../kernel/records';

type Formatter = (payload: unknown) => unknown;

const VALUE = String.raw`(?<![\w$.])(?:Number\(\s*)?(?:[A-Za-z$_][\w$]*\.)*value\b(?:\s*\))?`;
const NUMBER = String.raw`(\d+(?:\.\d+)?(?:e[+-]?\d+)?)`;
/** More arithmetic around it would give another number. Texts may be joined to it. */
const BEFORE = String.raw`(?<!(?:[\w$)\]]\s*[+*/%]|-)\s*(?:(?:Number)?\(\s*)*)`;
const AFTER = String.raw`(?![\d.]|\s*\)*\s*(?:[-*/%]|\+\s*[^'"\x60\s]))`;
const DIVISION = new RegExp(String.raw`${BEFORE}${VALUE}\s*/\s*${NUMBER}${AFTER}`, 'gi');
const MULTIPLICATION = new RegExp(String.raw`${BEFORE}${VALUE}\s*\*\s*${NUMBER}${AFTER}`, 'i');
/** A number with nothing but a unit behind it. */
const PLAIN = new RegExp(
  String.raw`${BEFORE}${VALUE}(?:\.to\w+\([^()]*\))?\s*(?:\}|\+\s*(['"\x60])[^'"\x60]{0,16}\1(?!\s*\+))`,
  'i',
);

/** "value >= 10000": the size of a number decides how it is written. */
const BOUND = /(?<!=)[<>]=?\s*(?:0?\.\d|[1-9])/;
/** Units that only shorten a number, which a small one needs not. */
const SHORT_UNIT = /^\s*(?:[千万亿]|百万|[kwmb]\b)/i;

/** What a number reads as, when its formatter only divides it. English has letters for two of them. */
const UNITS: ReadonlyMap<number, { zh: string; en?: string }> = new Map([
  [1e3, { zh: '千', en: 'K' }],
  [1e4, { zh: '万' }],
  [1e6, { zh: '百万', en: 'M' }],
  [1e8, { zh: '亿' }],
]);

function unitOf(divisor: number): string {
  const { zh = '', en = zh } = UNITS.get(divisor) ?? {};
  return chartshow.getLang() === 'en' ? en : zh;
}

/** "function…", "async…", or an arrow with its arguments. */
export const isFunctionText = (text: unknown): text is string =>
  typeof text === 'string' && /^\s*(?:function\b|async\b|(?:\([^)]*\)|[\w$]+)\s*=>)/.test(text);

export function parseNumberToken(text: string | undefined): number | undefined {
  const number = text ? Number(text.toLowerCase()) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

/** "\u4e07" → "万", as it would read when the function ran. Brackets are the ends of styled parts. */
const withoutEscapes = (text: string): string =>
  text.replace(/[{}]/g, '').replace(/\\(?:u([\da-f]{4})|x([\da-f]{2})|(.))/gi, (_, long, short, sign) => {
    const code = long ?? short;
    if (code) return String.fromCharCode(Number.parseInt(code, 16));
    return { n: '\n', t: '\t' }[sign as string] ?? sign;
  });

export function extractSuffix(text: string): string {
  const quoted = /\+\s*(['"`])([^'"`]{0,16})\1/.exec(text);
  if (quoted) return withoutEscapes(quoted[2]!);
  return ['万', '亿', '%'].find((unit) => withoutEscapes(text).includes(unit)) ?? '';
}

/** The value of whatever the chart library hands to a formatter: of a point with several numbers the last one. */
export function getFormatterInputValue(payload: unknown): unknown {
  const value = isRecord(payload) && 'value' in payload ? payload.value : payload;
  if (!Array.isArray(value)) return value;
  const isNumber = (entry: unknown) => entry !== null && entry !== '' && Number.isFinite(Number(entry));
  return value.findLast(isNumber) ?? value;
}

/** The patterns go through blanks and brackets again and again, and a long function does more than scale. */
const LONGEST = 5000;

/** The unit of a number in a template, before or behind its bracket: "${value / 10000}万". */
function templateUnit(text: string, place: number): string | undefined {
  if (text.lastIndexOf('${', place) <= text.lastIndexOf('}', place)) return undefined;
  const end = text.indexOf('}', place);
  const [, behind = ''] = /^\}([^`$]{0,16})/.exec(text.slice(end)) ?? [];
  return extractSuffix(text.slice(place, end)) || withoutEscapes(behind);
}

interface Scale {
  by: number;
  unit: string;
  write(value: number): string;
}

const JOINED = /\+\s*(?=['"`])/;

/** What would follow a unit is lost, such as a share in brackets. */
const OPEN_END = /[\s(（[:：,，]+$/;

/** A division or multiplication, with the decimals and the unit that stand in the text around it. */
function readScale(found: RegExpExecArray, around: string, isDivision: boolean, token = found[1]): Scale | undefined {
  const by = parseNumberToken(token);
  if (!by) return undefined;
  const decimals = /\.toFixed\(\s*(\d{1,2})\s*\)/.exec(around)?.[1];
  const written = templateUnit(found.input, found.index) ?? extractSuffix(around);
  const unit = written.replace(OPEN_END, '') || (isDivision ? unitOf(by) : '');
  const write = (value: number) => {
    const result = isDivision ? value / by : value * by;
    if (decimals === undefined) return tidy(result) + unit;
    return roundTo(result, Number(decimals)).toFixed(Number(decimals)) + unit;
  };
  return { by, unit, write };
}

/** Where there is a division for each size of numbers, all of them, the smallest first. */
function scalesBySize(divisions: readonly RegExpExecArray[]): Scale[] {
  const scales = divisions.flatMap((found, place) => {
    // Behind the last one small numbers have decimals of their own.
    const own = found.input
      .slice(found.index, divisions[place + 1]?.index)
      .replace(/\bvalue\s*\)?\.toFixed\b/g, 'value');
    // What is divided again has the unit of neither.
    const isWhole = !/\/\s*\d/.test(own.slice(found[0].length));
    return (isWhole && readScale(found, own, true)) || [];
  });
  return scales.length === divisions.length ? scales.sort((one, other) => one.by - other.by) : [];
}

/** "params.name + ': ' + …": the name before the number, and what is between them. */
const NAME = /\.(name|seriesName)(?:\s*\+\s*(['"`])([^'"`]{0,16})\2\s*\+|\}([^`$]{0,16})\$\{)/;

function nameBefore(text: string): (payload: unknown) => string {
  const [, key = '', , joined, templated = ''] = NAME.exec(text) ?? [];
  const between = withoutEscapes(joined ?? templated);
  return (payload) => (isRecord(payload) && isGiven(payload[key]) ? payload[key] + between : '');
}

export function buildNumberFormatter(code: string): Formatter | undefined {
  // "{big|3}" is a 3 in a style of its own.
  const text = code.replace(/\s+/g, ' ').replace(/\{\w+\|/g, '');
  if (text.length > LONGEST || /\bDate\b/.test(text)) return undefined;
  const divisions = [...text.matchAll(DIVISION)];
  const isBySize = BOUND.test(text);
  const scaled = divisions[0] ?? MULTIPLICATION.exec(text);
  const only = scaled ?? PLAIN.exec(text);
  if (!only) return undefined;
  const behind = text.slice(only.index);
  // A unit may also stand in a constant before the number, and what is joined there belongs to a name.
  const around = !scaled || JOINED.test(behind) ? behind : text.replace(new RegExp(JOINED, 'g'), '');
  const scales = isBySize
    ? scalesBySize(divisions)
    : [readScale(only, around, divisions.length > 0, scaled ? only[1] : '1')];
  const [least] = scales;
  if (!least || (!scaled && !least.unit)) return undefined;
  const nameOf = nameBefore(text.slice(0, only.index));
  return (payload) => {
    const value = getFormatterInputValue(payload);
    const given = value === '' || value === null ? Number.NaN : Number(value);
    if (!Number.isFinite(given)) return value;
    const fitting = scales.findLast((scale) => scale && Math.abs(given) >= scale.by);
    const isWhole = isBySize && !fitting && SHORT_UNIT.test(least.unit);
    return nameOf(payload) + (isWhole ? value : (fitting ?? least).write(given));
  };
}
