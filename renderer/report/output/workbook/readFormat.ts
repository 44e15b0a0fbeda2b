import type { CellNumberFormat, CellStyle } from '../../../contracts/sheet';
import { present } from '../../engine/read/styles';
import { withoutUnit } from '../../grid/formats';

/** "[$¥-804]" is a sign of money; colours and conditions of a section don't show here. */
const BRACKETS = /\[(?:\$([^\]-]*)[^\]]*|[^\]]*)\]/g;
const DIGITS = /[0#?][0#?.,]*%?|General/i;

/** The codes of the day that each country writes in its own way. */
const OWN_DAYS: Readonly<Record<string, string>> = {
  'mm-dd-yy': 'yyyy/M/d',
  'm/d/yy "h":mm': 'yyyy/M/d H:mm',
};

/** A point that is a mere sign: the last digits are those behind the unit. */
const UNIT_POINT = /0[!\\]\.(0+)(,+)/;

/** What stands for the quoted texts of a code, so that nothing in them counts as a letter of it. */
const FIRST_TEXT = 0xe000;

/** Takes the texts out of a code, and puts them back. */
function withoutTexts(code: string) {
  const texts: string[] = [];
  const keep = (text = '') => String.fromCharCode(FIRST_TEXT + texts.push(text) - 1);
  const plain = code
    .replace(/"([^"]*)"/g, (_, text: string) => keep(text))
    .replace(/[\\!](.)/g, (_, sign: string) => keep(sign))
    .replace(BRACKETS, (_, money?: string) => keep(money))
    .replace(/_.|\*./g, '');
  const write = (part: string) => part.replace(/[\ue000-\uf8ff]/g, (sign) => texts[sign.charCodeAt(0) - FIRST_TEXT]!);
  return { plain, write };
}

/** The parts of a code for positive and negative numbers, and for 0, which shows nothing where its part is empty. */
const sectionsOf = (code: string): string[] => {
  const ends = [...code.matchAll(/"[^"]*"|[\\!_*].|\[[^\]]*\]|(;)/g)].flatMap(({ 1: end, index }) =>
    end ? index : [],
  );
  return [...ends, code.length].map((end, place) => code.slice(place === 0 ? 0 : ends[place - 1]! + 1, end));
};

function readNumberCode(code: string): CellNumberFormat {
  const [point, places = '', commas = ''] = UNIT_POINT.exec(code) ?? [];
  const [positive = '', negative = '', zero] = sectionsOf(
    point ? code.replace(UNIT_POINT, `0.${places}${commas}`) : code,
  );
  const { plain, write } = withoutTexts(positive);
  const { 0: digits = '', index = plain.length } = DIGITS.exec(plain) ?? {};
  const [whole = '', fraction = ''] = digits.replace(/[,%]+$/, '').split('.');
  const thousands = /(,*)%?$/.exec(digits)![1]!.length;
  // 12,345 shows as "1.2万" where its point is only written.
  const scale = point ? [0, 2, 4][thousands]! : digits.endsWith('%') ? 5 : [0, 1, 3, 4][thousands]!;
  const suffix = write(plain.slice(index + digits.length)).trimEnd();
  const zeros = fraction.replace(/[^0]/g, '').length;
  const empty = zero === undefined ? undefined : withoutTexts(zero);
  const emptyText = empty?.plain.replaceAll('?', '') ?? '0';
  return present({
    quantile: whole.includes(',') ? 1 : undefined,
    multiplying: scale || undefined,
    // Digits that only show where there are any are those of the number itself.
    decimal: /general/i.test(digits) || (fraction && !zeros) ? undefined : decimalCode(zeros),
    minus: withoutTexts(negative).plain.includes('(') ? 1 : undefined,
    // Nothing here writes a sign before gains alone.
    addPreText: write(plain.slice(0, index)).trimStart().replace('+', '') || undefined,
    addNextText: withoutUnit(suffix, scale!) || undefined,
    replaceNullText: DIGITS.test(emptyText) ? undefined : { type: 1, value: empty!.write(emptyText).trim() },
  });
}

/** Of the codes for decimals, 5 is none, and 15 is five. */
const decimalCode = (places: number) => (places === 0 ? 5 : places < 5 ? places : 10 + Math.min(places, 9));

/** "d-mmm-yy" has the name of the month, which reports don't write: it becomes a day that can be read as no other. */
function withoutNames(code: string): string {
  const day = [/y/i.test(code) && 'yyyy', 'MM', /(?<!d)d{1,2}(?!d)/i.test(code) && 'dd'].filter(Boolean).join('-');
  return /h/i.test(code) ? `${day} HH:mm` : day;
}

const hasLetters = (text: string) => /[a-z]/i.test(text);

/** The letters of a date in the order in which they stand. An "m" beside hours or seconds is a minute. */
function readDateCode(code: string): CellNumberFormat {
  const { plain, write } = withoutTexts(code.split(';')[0]!.replace(/上午\/下午|AM\/PM|A\/P/gi, ''));
  const own = OWN_DAYS[code] ?? (/m{3}/i.test(plain) ? withoutNames(plain) : undefined);
  if (own) return { date: own };
  let before = '';
  const pattern = plain.replace(/([ymdhsae])\1*(?:\.0+)?/gi, (run, letter: string, place: number) => {
    const kind = letter.toLowerCase();
    const isMinute = kind === 'm' && (before === 'h' || /^[^ymdh]*s/i.test(plain.slice(place + run.length)));
    before = kind;
    const length = run.replace(/\..*/, '').length;
    if (kind === 'a' || (kind === 'd' && length > 2)) return length === 3 && kind === 'a' ? 'e' : 'eee';
    if (kind === 'y' || kind === 'e') return length > 2 || kind === 'e' ? 'yyyy' : 'yy';
    const sign = isMinute ? 'm' : ({ m: 'M', h: 'H' }[kind] ?? kind);
    return sign.repeat(Math.min(length, 2));
  });
  // In a pattern each letter is one of the date, and none of "Due".
  const [lead, date, tail] = /^([^a-z]*)(.*?)([^a-z]*)$/is.exec(pattern)!.slice(1).map(write) as [
    string,
    string,
    string,
  ];
  const [isPrefix, isSuffix] = [hasLetters(lead), hasLetters(tail)];
  return present({
    date: ((isPrefix ? '' : lead) + date + (isSuffix ? '' : tail)).trim(),
    addPreText: isPrefix ? lead.trimStart() : undefined,
    addNextText: isSuffix ? tail.trimEnd() : undefined,
  });
}

/** Whether a code shows the day of the week alone: then files keep a plain number. */
export const isWeekday = (code = ''): boolean => /^[^ymdhs]*a{3}[^ymdhs]*$/i.test(withoutTexts(code).plain);

/** Whether a code counts hours beyond a day. */
export const isDuration = (code = ''): boolean => /\[[hms]+\]/i.test(code);

/** Whether a code shows the time and no day. */
export const isClock = (code = ''): boolean => /^[^yd]*[hs][^yd]*$/i.test(withoutTexts(code).plain);

/** How a cell of a file shows its number or day; nothing for one that shows it as it is. */
export function readFormat(code: string | undefined, value?: unknown): CellStyle['format'] {
  if (!code || /^(?:general|@)$/i.test(code)) return undefined;
  if (isDuration(code)) return 'duration';
  if (/[ymdhs]|a{3}/i.test(withoutTexts(code).plain)) return readDateCode(code);
  // "000000" shows 42 as 000042, the number of a person or an account.
  const missing =
    /^0{2,}$/.test(code) && Number.isInteger(value) && Number(value) >= 0 ? code.length - String(value).length : 0;
  if (missing > 0) return { addPreText: '0'.repeat(missing) };
  // Nobody writes fractions and powers of ten here.
  return /[?#]\/|E[+-]/i.test(code) ? undefined : readNumberCode(code);
}
