import type { Texts } from '../stage';
import { said, type Wording } from './Wording';

export type Unit = 'day' | 'week' | 'month' | 'quarter' | 'year';

/** Some days: from the first up to the one that no longer belongs to it. */
export interface Period {
  start: Date;
  end: Date;
  unit: Unit;
  /** It was named without its year. */
  isLatest?: boolean;
}

/** How many of something, for patterns. */
export const NUMBER: Texts = {
  zh: '\\d+|[一二两三四五六七八九十]+',
  en: '\\d+|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve',
};
const DIGITS: Texts = { zh: '零一二三四五六七八九', en: NUMBER.en };
const TEN: Texts = { zh: '十', en: 'ten' };
const PAIR: Texts = { zh: '两', en: 'pair' };
const MONTHS = 'january|february|march|april|may|june|july|august|september|october|november|december';
/** "What may it cost" names no month. */
const MONTH = MONTHS.split('|')
  .flatMap((month) => [month, month.slice(0, 3)])
  .map((month) =>
    month === 'may'
      ? '(?<=(?:in|since|of|for|during|and|to|from|with|than|versus|vs|against|through|until) )may|may(?=,| (?:and|to|with|versus|vs|through|20\\d\\d))'
      : month,
  )
  .join('|');

/** "12", "十二", "两" or "twelve" */
export function numberIn(text = ''): number {
  const english = DIGITS.en.split('|').indexOf(text.toLowerCase());
  if (english > 0 || /^\d/.test(text)) return english > 0 ? english : Number(text);
  const digit = (sign: string) => (sign === PAIR.zh ? 2 : Math.max(0, DIGITS.zh.indexOf(sign)));
  const parts = text.split(TEN.zh);
  if (parts.length === 1) return text ? digit(text) : 0;
  return (parts[0] ? digit(parts[0]) : 1) * 10 + (parts[1] ? digit(parts[1]) : 0);
}

const day = (date: Date, days = 0) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

const STARTS: Record<Unit, (date: Date) => Date> = {
  day,
  week: (date) => day(date, -((date.getDay() + 6) % 7)),
  month: (date) => new Date(date.getFullYear(), date.getMonth()),
  quarter: (date) => new Date(date.getFullYear(), date.getMonth() - (date.getMonth() % 3)),
  year: (date) => new Date(date.getFullYear(), 0),
};

const DAYS: Partial<Record<Unit, number>> = { day: 1, week: 7 };
const UNIT_MONTHS: Partial<Record<Unit, number>> = { month: 1, quarter: 3, year: 12 };

function moved(date: Date, unit: Unit, count: number): Date {
  const days = DAYS[unit];
  return days
    ? day(date, days * count)
    : new Date(date.getFullYear(), date.getMonth() + count * UNIT_MONTHS[unit]!, date.getDate());
}

/** As many units as this, of which the first lies so far from today. */
function units(now: Date, unit: Unit, from = 0, count = 1): Period {
  const start = moved(STARTS[unit](now), unit, from);
  return { start, end: moved(start, unit, count), unit };
}

export const dayOf = (date: Date): Period => units(date, 'day');

const MOST_WEEKS = 12;
export const lastWeeks = (date: Date): Period => units(date, 'week', 1 - MOST_WEEKS, MOST_WEEKS);

/** The weeks in which a period has days. */
export function weeksIn({ start, end }: Period): Period[] {
  const weeks: Period[] = [];
  for (let week = units(start, 'week'); week.start < end; week = units(week.end, 'week')) weeks.push(week);
  return weeks;
}

/** The same time so many units earlier. */
export const earlier = ({ start, end, unit }: Period, by: Unit, count = 1): Period => ({
  start: moved(start, by, -count),
  end: moved(end, by, -count),
  unit,
});

/** How many of its units a period has. */
export const lengthOf = ({ start, end, unit }: Period): number => {
  let count = 0;
  while (moved(start, unit, count) < end) count++;
  return Math.max(1, count);
};

const UNITS: [Unit, Texts][] = [
  ['day', { zh: '[天日]', en: 'days?' }],
  ['week', { zh: '个?(?:周|星期)', en: 'weeks?' }],
  ['month', { zh: '个?月份?', en: 'months?' }],
  ['quarter', { zh: '个?季度?', en: 'quarters?' }],
  ['year', { zh: '年度?', en: 'years?' }],
];

/** A month that has no year is the latest one of that name. */
function namedMonth(now: Date, month: number, year?: string): Period {
  const start = new Date(Number(year) || now.getFullYear() - (month > now.getMonth() ? 1 : 0), month);
  return { start, end: moved(start, 'month', 1), unit: 'month', isLatest: !year };
}

/** A half year that has only just begun is not the one that people speak of. */
function partOfYear(now: Date, first: number, months: 3 | 6, year?: string): Period {
  const hasBegun = now.getMonth() >= first + (months === 6 ? 2 : 0);
  const start = new Date(Number(year) || now.getFullYear() - (hasBegun ? 0 : 1), first);
  return { start, end: moved(start, 'month', months), unit: months === 3 ? 'quarter' : 'month', isLatest: !year };
}

const englishMonth = (name: string) => MONTHS.split('|').findIndex((month) => month.startsWith(name.slice(0, 3)));

type Reading = [pattern: RegExp, read: (now: Date, match: RegExpExecArray) => Period];
const reading = (words: Texts, read: (now: Date, groups: (string | undefined)[]) => Period): Reading => [
  said(words),
  (now, match) =>
    read(
      now,
      match.slice(1).filter((group) => group !== undefined),
    ),
];

const SO_FAR: Texts = { zh: '(?:以来|至今|到现在|到目前(?:为止)?)', en: ' to date' };

/** The longer ones first: "last 3 months" has a "3 month" in it. */
const READINGS: Reading[] = [
  ...UNITS.map(([unit, { zh, en }]) =>
    reading(
      {
        zh: `(?:最近|近|过去|(?<!的)前)的?(${NUMBER.zh})${zh}`,
        en: `(?:the )?(?:last|past|recent) (${NUMBER.en}) ${en}`,
      },
      (now, [count]) => units(now, unit, 1 - numberIn(count), numberIn(count)),
    ),
  ),
  reading({ zh: '今[天日]', en: 'today' }, (now) => units(now, 'day')),
  reading({ zh: '昨[天日]', en: 'yesterday' }, (now) => units(now, 'day', -1)),
  ...UNITS.slice(1).flatMap(([unit, { zh, en }]) => [
    reading(
      {
        zh: unit === 'year' ? `(?:今年|本年度?)${SO_FAR.zh}?|年初${SO_FAR.zh}` : `[本这当]${zh}${SO_FAR.zh}?`,
        en: `(?:this|the current) ${en}(?:[’']s|${SO_FAR.en})?|${en}${SO_FAR.en}`,
      },
      (now) => units(now, unit),
    ),
    reading(
      {
        zh: unit === 'year' ? '去年|上一?年度?' : `上一?${zh}`,
        en: `(?:the )?(?:last|previous|prior) ${en}(?:[’']s?)?`,
      },
      (now) => units(now, unit, -1),
    ),
  ]),
  reading({ zh: '(\\d{4})-(\\d\\d?)(?!\\d)', en: '(\\d{4})-(\\d\\d?)' }, (now, [year, month]) =>
    namedMonth(now, Number(month) - 1, year),
  ),
  [
    said({
      zh: `(?:(\\d{4})年)?(?:上(半年)|下(半年))`,
      en: `(?:the )?(?:(first)|(second)) half(?: of (?:the year|(\\d{4})))?`,
    }),
    (now, [, year, first, , englishFirst, , englishYear]) =>
      partOfYear(now, first || englishFirst ? 0 : 6, 6, year ?? englishYear),
  ],
  [
    said({ zh: `(?:(\\d{4})年)?第?([一二三四1-4])季度?`, en: `q([1-4])(?: (?:of )?(\\d{4}))?` }),
    (now, [, year, quarter, english, englishYear]) =>
      partOfYear(now, numberIn(quarter ?? english) * 3 - 3, 3, year ?? englishYear),
  ],
  [
    said({
      zh: `(?:(\\d{4})年)?(\\d\\d?|十?[一二三四五六七八九十])月份?(${SO_FAR.zh})?`,
      en: `(since )?(${MONTH})(?: (\\d{4}))?`,
    }),
    (now, [, year, month, since, englishSince, name, englishYear]) => {
      const found = namedMonth(now, month ? numberIn(month) - 1 : englishMonth(name!), year ?? englishYear);
      return since || englishSince ? { ...found, end: units(now, 'month').end } : found;
    },
  ],
  reading({ zh: '(\\d{4})年', en: '(20\\d\\d)' }, (_now, [year]) => units(new Date(Number(year), 0), 'year')),
];

/** Between a year and a part of it, and between the first and the last of several months. */
const OF = /^\s*(?:的|(?:of|in) )?$/;
const TO = /^\s*(?:到|至|[-–—~～]|to|through|until|till)\s*$/;
/** Between months that share the year behind the last one: "April vs May 2025". "June compared to May 2025" don't. */
const AND = /^(?:[\s\0,&/]|and|or|versus|vs\.?|in|for|of)+$/;

const inYearOf = (part: Period, { start }: Period): Period =>
  earlier(part, 'year', part.start.getFullYear() - start.getFullYear());

/** "May last year": the part in that year. */
function partIn(one: Period, other: Period): Period | undefined {
  const [year, part] = one.unit === 'year' ? [one, other] : [other, one];
  const isPart = part.unit === 'month' || part.unit === 'quarter';
  if (year.unit !== 'year' || lengthOf(year) > 1 || !isPart) return undefined;
  return inYearOf(part, year);
}

/** "March to May 2025", "November to February 2026": what is named without its year is the nearest to one with a year. */
function beside(dated: Period, latest: Period, isBefore: boolean, isSpan: boolean): Period {
  const own = inYearOf(latest, dated);
  // "May and May 2025" are two.
  if (+own.start === +dated.start && +own.end === +dated.end) return latest;
  // "May and April 2025" are of one year, unless that May is still to come.
  const isEarlier = own.start > dated.start && (isSpan || own.start > latest.start);
  if (isBefore) return isEarlier ? earlier(own, 'year') : own;
  const next = own.start < dated.start ? earlier(own, 'year', -1) : own;
  return next.start > latest.start ? latest : next;
}

/** "From November to February" */
function through(first: Period, last: Period): Period {
  const { end } = last.end > first.start ? last : earlier(last, 'year', -1);
  return { start: first.start, end, unit: first.unit === last.unit ? first.unit : 'day' };
}

/** All times that a question names, in their order. Of two that are compared neither goes on to the other. */
export function takePeriods(words: Wording, now: Date, isCompared = false): Period[] {
  const found: { from: number; to: number; period: Period; hasYear: boolean }[] = [];
  for (const [pattern, read] of READINGS) {
    for (let match = words.take(pattern); match; match = words.take(pattern)) {
      const [from, to] = [match.index, match.index + match[0].length];
      found.push({ from, to, period: read(now, match), hasYear: /\d{4}/.test(match[0]) });
    }
  }
  found.sort((one, other) => one.from - other.from);
  const join = (joined: (one: Period, other: Period, between: string) => Period | undefined) => {
    for (let place = 1; place < found.length; place++) {
      const [one, other] = [found[place - 1]!, found[place]!];
      const period = joined(one.period, other.period, words.between(one.to, other.from));
      if (!period) continue;
      words.cover(one.to, other.from);
      found.splice(--place, 2, { from: one.from, to: other.to, period, hasYear: true });
    }
  };
  join((one, other, between) => (OF.test(between) ? partIn(one, other) : undefined));
  const dated = found.find(({ hasYear, period }) => hasYear && period.unit !== 'year');
  for (const one of found) {
    if (!dated || !one.period.isLatest) continue;
    const isBefore = one.from < dated.from;
    const between = words.between(one.to, dated.from);
    const isSpan = TO.test(between);
    if (!isBefore || isSpan || AND.test(between)) one.period = beside(dated.period, one.period, isBefore, isSpan);
  }
  if (!isCompared) join((one, other, between) => (TO.test(between) ? through(one, other) : undefined));
  const periods = found.map(({ period }) => period);
  // "January, February and March"
  const isRow = periods.every(({ start }, place) => place === 0 || +start === +periods[place - 1]!.end);
  return periods.length > 2 && isRow ? [through(periods[0]!, periods.at(-1)!)] : periods;
}

/** "December 2026" for what is one, else its first and last day. */
export function periodName({ start, end, unit }: Period): Texts {
  const [year, month] = [start.getFullYear(), start.getMonth()];
  const isWhole = (by: Unit) => +STARTS[by](start) === +start && +moved(start, by, 1) === +end;
  if (isWhole('year')) return { zh: `${year}年`, en: String(year) };
  if (isWhole('month')) {
    return { zh: `${year}年${month + 1}月`, en: `${start.toLocaleDateString('en-GB', { month: 'long' })} ${year}` };
  }
  const shown = (date: Date, language: string) =>
    date.toLocaleDateString(language, { year: 'numeric', month: 'long', day: 'numeric' });
  const [first, last] = [start, day(end, -1)];
  const name = (language: string, to: string) =>
    unit === 'day' && +first === +last
      ? shown(first, language)
      : `${shown(first, language)}${to}${shown(last, language)}`;
  return { zh: name('zh-CN', '至'), en: name('en-GB', ' to ') };
}
