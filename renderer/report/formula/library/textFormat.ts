/*
 * Writes a value by a spreadsheet pattern. `formatText` picks the section for the sign or type of
 * the value, `tokensOf` cuts it into tokens, and a single date token sends the whole section to
 * `writeDate`; otherwise `writeNumber` fills the digit places, or hands over to `writeExponent`.
 * Tokens keep their order throughout, so literals come out where the pattern has them.
 */
import { separateGroups } from '../../../kernel/numberFormat';
import { plainText, roundTo, tidy } from '../../../kernel/numbers';
import { serialOf, utcDate } from '../serials';
import { date, numberIn, text, type Value } from '../values';

/*
 * The patterns of TEXT, as spreadsheets write them: "#,##0.00", "0%", "yyyy年m月d日", "0000-00-00". Up to four of them stand
 * side by side, for positive and negative numbers, zero and texts.
 */

type Token = { kind: 'digit' | 'sign' | 'date' | 'literal'; text: string };

/**
 * The first alternative that fits wins, so quoted and escaped signs come before those with a
 * meaning, and the last one takes whatever is left.
 */
const TOKENS =
  /"(?<quoted>[^"]*)"?|[\\!](?<escaped>.)|(?<bracket>\[[^\]]*\])|(?<date>AM\/PM|A\/P|上午\/下午|y+|m+|d+|h+|s+|a{3,4})|(?<digit>[0#?])|(?<sign>[.,%@]|E[+-])|(?<literal>.)/gisu;

function tokensOf(pattern: string): Token[] {
  return [...pattern.matchAll(TOKENS)].flatMap(({ 0: whole, groups = {} }): Token[] => {
    const { quoted, escaped, bracket, date: field, digit, sign } = groups;
    const literal = quoted ?? escaped;
    // Compared with undefined because `""` holds an empty text, which would otherwise fall through
    // and be written as two quotes.
    if (literal !== undefined) return [{ kind: 'literal', text: literal }];
    // "[h]" counts hours past a day; other brackets name colours.
    if (bracket) return /^\[h+\]$/i.test(bracket) ? [{ kind: 'date', text: bracket.toLowerCase() }] : [];
    // Small letters here are what the cases of `writeDate` are matched against.
    if (field) return [{ kind: 'date', text: field.toLowerCase() }];
    return [{ kind: digit ? 'digit' : sign ? 'sign' : 'literal', text: whole }];
  });
}

/** Splits at each ";" that isn't quoted. */
const sectionsOf = (pattern: string) => pattern.match(/(?:"[^"]*"?|[\\!].|[^;"\\!])+|(?<=;|^)(?=;|$)/gsu) ?? [''];

const isGeneral = (pattern: string) => /^(?:general|G\/通用格式|常规)?$/i.test(pattern);

export function formatText(value: Value, pattern: string): string {
  if (typeof value === 'boolean') return text(value);
  // A text that reads as a date counts as its serial, so "2024-03-01" can be written with
  // "yyyy年m月d日". Undefined remains for other texts, and what is neither number nor text counts as
  // 0.
  const number = numberIn(value) ?? (typeof value === 'string' ? serialOf(value) : 0);
  const sections = sectionsOf(pattern);
  if (number === undefined) {
    // A text takes the fourth section, or else a pattern with "@" in it. Under "0.00" it comes out
    // unchanged.
    const tokens = tokensOf(sections[3] ?? (pattern.includes('@') ? pattern : '@'));
    return tokens.map((token) => (token.text === '@' && token.kind === 'sign' ? text(value) : token.text)).join('');
  }
  // A section is used only where the pattern has it: with "0;(0)" zero falls back to the first.
  const place = number < 0 && sections.length > 1 ? 1 : number === 0 && sections.length > 2 ? 2 : 0;
  const section = sections[place]!;
  if (isGeneral(section)) return text(value);
  const tokens = tokensOf(section);
  if (tokens.some(({ kind }) => kind === 'date')) return writeDate(number, tokens);
  // The second section brings its own mark for negative numbers, so -5 under "0;(0)" becomes (5)
  // and not -(5).
  const shown = place === 1 ? -number : number;
  if (tokens.some((token) => token.kind === 'sign' && token.text === '@')) return text(value);
  return writeNumber(shown, tokens);
}

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

function writeDate(serial: number, tokens: readonly Token[]): string {
  date(serial);
  const read = utcDate(serial);
  const fields = tokens.filter(({ kind }) => kind === 'date');
  // Looked for in all fields beforehand, as the mark mostly stands behind the hours that depend on
  // it.
  const isHalfDay = fields.some((token) => /^(?:a\/p|am\/pm|上午)/.test(token.text));
  const number = (value: number, { length }: string) => String(value).padStart(Math.min(length, 2), '0');
  const write = (token: Token): string => {
    if (token.kind !== 'date') return token.text;
    const field = token.text;
    const hours = read.getUTCHours();
    switch (field[0]) {
      case 'y':
        return String(read.getUTCFullYear()).slice(field.length > 2 ? 0 : 2);
      case 'm': {
        // Beside hours or seconds it means minutes.
        const place = fields.indexOf(token);
        // Literals aren't among `fields`, so the ":" in "hh:mm" doesn't part the two. In
        // "yyyy-mm-dd hh:mm" the first "mm" stands between year and day and is the month, the
        // second follows the hours.
        const isMinutes = /^\[?h/.test(fields[place - 1]?.text ?? '') || fields[place + 1]?.text.startsWith('s');
        if (isMinutes) return number(read.getUTCMinutes(), field);
        const month = read.getUTCMonth();
        return field.length > 2 ? MONTHS[month]!.slice(0, field.length > 3 ? undefined : 3) : number(month + 1, field);
      }
      case 'd': {
        if (field.length < 3) return number(read.getUTCDate(), field);
        return WEEKDAYS[read.getUTCDay()]!.slice(0, field.length > 3 ? undefined : 3);
      }
      case 'h':
        // Midnight and noon both leave 0 and are written as 12.
        return number(isHalfDay ? hours % 12 || 12 : hours, field);
      case '[':
        // Counts from the serial itself and not from the clock: 1.5 days are 36 hours. The
        // brackets are taken off so that only the letters set the width.
        return number(Math.floor(tidy(serial * 24)), field.slice(1, -1));
      case 's':
        return number(read.getUTCSeconds(), field);
      case '上':
        return hours < 12 ? '上午' : '下午';
      default: {
        if (field.startsWith('aaa')) return (field.length > 3 ? '星期' : '') + '日一二三四五六'[read.getUTCDay()];
        return field === 'a/p' ? (hours < 12 ? 'A' : 'P') : hours < 12 ? 'AM' : 'PM';
      }
    }
  };
  return tokens.map(write).join('');
}

/** Puts the digits of a number in the places of its pattern, from the point to both sides. */
function writeNumber(value: number, tokens: readonly Token[]): string {
  const isSign = (sign: string) => (token: Token) => token.kind === 'sign' && token.text.startsWith(sign);
  const exponentAt = tokens.findIndex(isSign('E'));
  if (exponentAt >= 0) return writeExponent(value, tokens, exponentAt);

  const point = tokens.findIndex(isSign('.'));
  const front = point < 0 ? tokens : tokens.slice(0, point);
  const back = point < 0 ? [] : tokens.slice(point + 1);
  // With "#,##0," the last comma stands behind this place and divides by 1000, while the first one
  // groups: 1234567 becomes 1234.567 and then 1,235.
  const lastDigit = front.findLastIndex(({ kind }) => kind === 'digit');
  // Commas behind the digits count thousands, others put the digits into groups.
  const thousands = [...front.slice(lastDigit + 1), ...back].filter(isSign(',')).length;
  const isGrouped = front.some((token, place) => place < lastDigit && isSign(',')(token));
  const percents = tokens.filter(isSign('%')).length;

  const decimals = back.filter(({ kind }) => kind === 'digit');
  const scaled = tidy((Math.abs(value) * 100 ** percents) / 1000 ** thousands);
  const [digits = '', fraction = ''] = fixed(scaled, decimals.length).split('.');
  // Decimals up to the last "0" of the pattern stay, later ones only as far as they aren't
  // trailing zeros. Under "0.0##" 1.5 gives "500" and keeps "5", while 2 gives "000" and keeps
  // "0".
  const least = decimals.findLastIndex((token) => token.text === '0') + 1;
  const kept = fraction.slice(0, Math.max(least, fraction.replace(/0+$/, '').length));

  // A lone 0 is dropped so that "#.##" writes 0.5 as .5; a "0" in the pattern pads it back.
  const written = fillFront(digits === '0' ? '' : digits, front, isGrouped);
  const rest = fillBack(kept, back);
  // Judged by the digits that are shown, so -0.001 under "0.00" has no minus.
  const isNegative = value < 0 && /[1-9]/.test(digits + kept);
  return (isNegative ? '-' : '') + written + (kept ? '.' : '') + rest;
}

/**
 * From 1e21 on `toFixed` would switch to an exponent, which can't be split into places.
 */
const fixed = (value: number, places: number) => {
  const rounded = roundTo(value, places);
  return rounded < 1e21 ? rounded.toFixed(places) : plainText(rounded);
};

/** The first place takes all digits for which there is no other. */
function fillFront(digits: string, tokens: readonly Token[], isGrouped: boolean): string {
  const places = tokens.filter(({ kind }) => kind === 'digit');
  // Counts the places from the first "0" to the point: "#00" has two, so 5 becomes 05.
  const least = places.length - places.findIndex((token) => token.text === '0');
  const padded = digits.padStart(places.some((token) => token.text === '0') ? least : 0, '0');
  if (isGrouped) {
    const first = tokens.findIndex(({ kind }) => kind === 'digit');
    const last = tokens.findLastIndex(({ kind }) => kind === 'digit');
    // Grouped digits are written in one piece, so literals are kept only in front of the first
    // place and behind the last.
    return literals(tokens.slice(0, first)) + separateGroups(padded, 3) + literals(tokens.slice(last + 1));
  }
  // Goes from right to left, each place taking one digit and the leftmost the rest: 20240301 under
  // "0000-00-00" gives 01, 03 and then 2024 in front. `end` and `left` carry over between the
  // steps, so the order of the walk matters.
  let end = padded.length;
  let left = places.length;
  return tokens
    .toReversed()
    .map((token) => {
      if (token.kind !== 'digit') return literals([token]);
      left--;
      const start = left === 0 ? 0 : Math.max(0, end - 1);
      const part = padded.slice(start, end);
      end = start;
      return part;
    })
    .toReversed()
    .join('');
}

function fillBack(digits: string, tokens: readonly Token[]): string {
  let next = 0;
  return tokens.map((token) => (token.kind === 'digit' ? (digits[next++] ?? '') : literals([token]))).join('');
}

const literals = (tokens: readonly Token[]) =>
  tokens.map((token) => (token.kind === 'literal' || token.text === '%' ? token.text : '')).join('');

function writeExponent(value: number, tokens: readonly Token[], at: number): string {
  const isDigit = ({ kind }: Token) => kind === 'digit';
  const point = tokens.findIndex((token) => token.kind === 'sign' && token.text === '.');
  const decimals = point < 0 ? 0 : tokens.slice(point, at).filter(isDigit).length;
  const [mantissa = '', exponent = ''] = value.toExponential(decimals).split('e');
  // The first character of the exponent is its sign. 12345 under "0.00E+00" is "1.23e+4" at first,
  // and its 4 is padded to 04.
  const digits = exponent.slice(1).padStart(tokens.slice(at).filter(isDigit).length, '0');
  // "E+" shows a plus as well, "E-" only a minus.
  const sign = exponent.startsWith('-') ? '-' : tokens[at]!.text.endsWith('+') ? '+' : '';
  return `${mantissa}E${sign}${digits}`;
}
