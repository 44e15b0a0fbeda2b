/** Formatters that agents write as the text of a function. Nobody runs them: those that scale a number are built anew. */
import { roundTo, tidy } from '../../kernel/numbers';
import { isRecord } from '../../kernel/records';

type Formatter = (payload: unknown) => unknown;

const VALUE = String.raw`(?:Number\(\s*)?(?:[A-Za-z$_][\w$]*\.)?\bvalue\b(?:\s*\))?`;
const NUMBER = String.raw`(\d+(?:\.\d+)?(?:e[+-]?\d+)?)`;
/** More arithmetic around it would give another number. Texts may be joined to it. */
const BEFORE = String.raw`(?<![\w$)\]]\s*[-+*/%]\s*\(*\s*)`;
const AFTER = String.raw`(?![\d.]|\s*\)*\s*(?:[-*/%]|\+\s*[^'"\x60\s]))`;
const DIVISION = new RegExp(String.raw`${BEFORE}${VALUE}\s*/\s*${NUMBER}${AFTER}`, 'i');
const MULTIPLICATION = new RegExp(String.raw`${BEFORE}${VALUE}\s*\*\s*${NUMBER}${AFTER}`, 'i');

/** What a number reads as, when its formatter only divides it. */
const UNITS: ReadonlyMap<number, string> = new Map([
  [1e3, '千'],
  [1e4, '万'],
  [1e6, '百万'],
  [1e8, '亿'],
]);

/** "function…", "async…", or an arrow with its arguments. */
export const isFunctionText = (text: unknown): text is string =>
  typeof text === 'string' && /^\s*(?:function\b|async\b|(?:\([^)]*\)|[\w$]+)\s*=>)/.test(text);

export function parseNumberToken(text: string | undefined): number | undefined {
  const number = text ? Number(text.toLowerCase()) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

/** "\u4e07" → "万", as it would read when the function ran. */
const withoutEscapes = (text: string): string =>
  text.replace(/\\(?:u([\da-f]{4})|x([\da-f]{2})|(.))/gi, (_, long, short, sign) => {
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

export function buildNumberFormatter(code: string): Formatter | undefined {
  const text = code.replace(/\s+/g, ' ');
  if (text.length > LONGEST || /\bDate\b/.test(text)) return undefined;
  const divisor = DIVISION.exec(text)?.[1];
  const number = parseNumberToken(divisor ?? MULTIPLICATION.exec(text)?.[1]);
  if (!number) return undefined;
  const decimals = /\.toFixed\(\s*(\d{1,2})\s*\)/.exec(text)?.[1];
  const unit = extractSuffix(text) || (divisor === undefined ? '' : (UNITS.get(number) ?? ''));
  return (payload) => {
    const value = getFormatterInputValue(payload);
    const given = value === '' || value === null ? Number.NaN : Number(value);
    if (!Number.isFinite(given)) return value;
    const result = divisor === undefined ? given * number : given / number;
    return (
      (decimals === undefined ? String(tidy(result)) : roundTo(result, Number(decimals)).toFixed(Number(decimals))) +
      unit
    );
  };
}
