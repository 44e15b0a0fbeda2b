import type { Texts } from '../stage';
import { said } from './Wording';

export type Unit = 'day' | 'week' | 'month' | 'quarter' | 'year';

/** Some days: from the first up to the one that no longer belongs to it. */
export interface Period {
  start: Date;
  end: Date;
  unit: Unit;
  /** It was named without its year, so that it is the latest one of that name. */
  isLatest?: boolean;
  /** It was named by two months: of "May and June" each counts, "May to June" is one time. */
  link?: 'and' | 'to';
}

/** How many of something, for patterns. "The top 10%" are not ten. */
export const NUMBER: Texts = {
  zh: '\\d+(?![\\d ]*[%％])|[一二两三四五六七八九十]+',
  en: '\\d+(?![\\d ]*%)|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve',
};
const DIGITS: Texts = { zh: '零一二三四五六七八九', en: NUMBER.en };
const TEN: Texts = { zh: '十', en: 'ten' };
const PAIR: Texts = { zh: '两', en: 'pair' };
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

export const UNITS: readonly [Unit, Texts][] = [
  ['day', { zh: '[天日]', en: 'days?' }],
  ['week', { zh: '个?(?:周|星期)', en: 'weeks?' }],
  ['month', { zh: '个?月份?', en: 'months?' }],
  ['quarter', { zh: '个?季度?', en: 'quarters?' }],
  ['year', { zh: '年度?', en: 'years?' }],
];

/** Words that name a time. All others, such as "31 May", "since March" or "2026-05", are not understood. */
export interface TimeSense {
  pattern: RegExp;
  isTime: true;
  /** Nothing where the words may mean several times. */
  period(now: Date, match: RegExpExecArray): Period | undefined;
}

const time = (words: Texts, period: (now: Date, groups: string[], text: string) => Period | undefined): TimeSense => ({
  pattern: said(words),
  isTime: true,
  period: (now, [text, ...groups]) => period(now, groups.filter(Boolean), text),
});

const YEAR: Texts = {
  zh: '(?:(?:20\\d\\d年|[今去]年)的?)?',
  en: '(?:,? (?:of |in )?(?:20\\d\\d|(?:this|last) year))?',
};
const THIS_YEAR = said({ zh: '今年', en: 'this year' });
const LAST_YEAR = said({ zh: '去年', en: 'last year' });

/** Some months of the year that a text names, else of the latest year in which they have begun: a half year in earnest. */
function partOfYear(now: Date, text: string, first: number, months: number): Period {
  const thisYear = now.getFullYear();
  const named = THIS_YEAR.test(text) ? thisYear : LAST_YEAR.test(text) ? thisYear - 1 : /20\d\d/.exec(text)?.[0];
  const hasBegun = now.getMonth() >= first + (months === 6 ? 2 : 0);
  const start = new Date(Number(named ?? thisYear - (hasBegun ? 0 : 1)), first);
  return { start, end: moved(start, 'month', months), unit: months === 3 ? 'quarter' : 'month', isLatest: !named };
}

const MONTHS = 'january|february|march|april|may|june|july|august|september|october|november|december'.split('|');
const MONTH: Texts = {
  zh: '1[0-2]|0?[1-9]|十[一二]?|[一二三四五六七八九]',
  // "What may it cost" names no month.
  en: MONTHS.flatMap((month) => (month === 'may' ? [] : [month, month.slice(0, 3)]))
    .concat(
      '(?<=(?:in|for|of|during|and|or|to|with|versus|vs|about) )may|may(?=,? (?:and|to|of|in|20\\d\\d|(?:this|last) year))',
      '^may(?! (?:i|we|you) )|may(?=\\W*$)',
    )
    .join('|'),
};
const monthIn = (name: string) =>
  (numberIn(name) || MONTHS.findIndex((month) => month.startsWith(name.slice(0, 3))) + 1) - 1;
const FIRST = said({ zh: '上', en: 'first' });
const ORDINALS = ['first', 'second', 'third', 'fourth'];
const AND = said({ zh: '[和、]', en: 'and' });

export const TIMES: readonly TimeSense[] = [
  time({ zh: '今[天日]', en: 'today' }, (now) => units(now, 'day')),
  time({ zh: '昨[天日]', en: 'yesterday' }, (now) => units(now, 'day', -1)),
  ...UNITS.map(([unit, { zh, en }]) =>
    time(
      { zh: `(?:最近|近|过去)的?(${NUMBER.zh})${zh}`, en: `(?:the )?(?:last|past) (${NUMBER.en}) ${en}` },
      // "The last one year" is hardly this year.
      (now, [count]) => (numberIn(count) > 1 ? units(now, unit, 1 - numberIn(count), numberIn(count)) : undefined),
    ),
  ),
  ...UNITS.slice(1).flatMap(([unit, { zh, en }]) => [
    time({ zh: unit === 'year' ? '今年|本年度?' : `[本这]${zh}`, en: `this ${en}(?:['’]s)?` }, (now) =>
      units(now, unit),
    ),
    time({ zh: unit === 'year' ? '去年|上一?年度?' : `上一?${zh}`, en: `(?:the )?last ${en}(?:['’]s)?` }, (now) =>
      units(now, unit, -1),
    ),
  ]),
  time({ zh: '今年(?:以来|至今|到现在)', en: 'this year (?:so far|to date)|year to date' }, (now) => {
    return { start: units(now, 'year').start, end: day(now, 1), unit: 'day' };
  }),
  // Sales "to date" may be those of this year, or all.
  time({ zh: '(?!)', en: 'to date' }, () => undefined),
  time({ zh: '(20\\d\\d)年度?', en: '(20\\d\\d)' }, (_now, [year]) => units(new Date(Number(year), 0), 'year')),
  time(
    { zh: `${YEAR.zh}([上下])半年`, en: `(?:the )?(first|second) half(?: of the year)?${YEAR.en}` },
    (now, [half = ''], text) => partOfYear(now, text, FIRST.test(half) ? 0 : 6, 6),
  ),
  time(
    {
      zh: `${YEAR.zh}第?([一二三四1-4])季度?|(?:20\\d\\d|[今去])年q([1-4])`,
      en: `(?:q([1-4])|(${ORDINALS.join('|')}) quarter)${YEAR.en}`,
    },
    (now, [quarter = ''], text) =>
      partOfYear(now, text, (numberIn(quarter) || ORDINALS.indexOf(quarter) + 1) * 3 - 3, 3),
  ),
  time({ zh: `${YEAR.zh}(${MONTH.zh})月份?`, en: `(${MONTH.en})${YEAR.en}` }, (now, [month = ''], text) =>
    partOfYear(now, text, monthIn(month), 1),
  ),
  time(
    {
      zh: `从?${YEAR.zh}(${MONTH.zh})月?份?([到至和、-])(${MONTH.zh})月份?`,
      en: `(?:from )?(${MONTH.en}) (to|and) (${MONTH.en})${YEAR.en}`,
    },
    (now, [one = '', word = '', other = ''], text) => {
      const [first, last] = [monthIn(one), monthIn(other)];
      const { start, end, isLatest } = partOfYear(now, text, last, 1);
      const link = AND.test(word) ? 'and' : 'to';
      const months = (last - first + 12) % 12;
      const isBegun = first <= now.getMonth() && last > now.getMonth();
      const isClear = (link === 'and' ? months === 1 : months > 0) && (isLatest ? !isBegun : first < last);
      return isClear ? { start: moved(start, 'month', -months), end, unit: 'month', isLatest, link } : undefined;
    },
  ),
];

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
