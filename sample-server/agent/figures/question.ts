import type { DatasheetColumn } from '../../../renderer/contracts/data';
import { FieldType, type Id } from '../../../renderer/contracts/widget';
import type { SheetRecord } from '../../data/sheetRecords';
import { salesOrders } from '../../data/tables/orders';
import type { SampleRequest } from '../../http';
import type { SampleServer } from '../../server';
import { quoted } from '../../store';
import type { Texts } from '../stage';
import { otherName } from './names';
import { earlier, lastWeeks, lengthOf, NUMBER, numberIn, type Period, takePeriods, type Unit } from './periods';
import { type Measure, type SpokenMeasure, spokenMeasures, spokenOf } from './spoken';
import { patternOf, said, Wording } from './Wording';

export type Reader = Pick<SampleRequest, 'account' | 'organisationId'>;

/** What somebody wants to know of a data sheet. */
export interface FigureQuestion {
  sheet: { id: Id; name: string };
  /** How much of its name somebody has said who means this sheet and no other: "in the sheet Shops". */
  called?: number;
  measures: Measure[];
  /** Nobody has named a figure: what the sheet is mostly about is meant. */
  isUsual: boolean;
  /** Columns by whose values the figures are split; of dates by this unit. */
  dimensions: { field: string; unit?: Unit }[];
  filters: { field: string; values: string[] }[];
  /** The column that has the time. */
  date?: string;
  period?: Period;
  /** What the period is compared with. */
  base?: Period;
  /** Not what all times come to is asked for, but their mean: "average monthly sales". */
  isMean?: boolean;
  order?: 'asc' | 'desc';
  limit?: number;
  hasShares: boolean;
  /** Only those count whose first figure is less than the second. */
  isBelow: boolean;
  chart?: 'Bar' | 'Line' | 'Pie';
  /** The words that mean nothing in this sheet. Without any the question can be answered. */
  unknown: string[];
}

const LAST_YEAR = said({
  zh: '(?:[与和跟比])?去年同期|同比',
  en: 'year[- ]on[- ]year|yoy|(?:the )?same (?:time|month|period|quarter|week|day)(?: of| in)? (?:the )?(?:last|previous) year|a year (?:ago|earlier|before)',
});
const BEFORE = said({
  zh: '环比|[与和跟比]?上期|[与和跟比]?前一个?[天周月年]|[与和跟比]?上上个?[周月]|增长率?|增幅|涨幅',
  en: 'month[- ]on[- ]month|mom|(?:the )?(?:previous|last) period|(?:the|a) (?:day|week|month|quarter|year) (?:before|earlier)|growth|grow[ns]?|grew|increased?',
});
const COMPARED = said({
  zh: '相?对?比较?|相比',
  en: 'compared?(?: (?:it|them|this|that))?(?: (?:with|to))?|comparison|versus|vs\\.?|against',
});
const TOP = said({ zh: `(?<!之)前(${NUMBER.zh})[名位大个家种]?`, en: `(?:top|best) (${NUMBER.en})` });
const BOTTOM = said({ zh: `[后末](${NUMBER.zh})[名位大个家种]?`, en: `(?:bottom|worst|last) (${NUMBER.en})` });
const MOST = said({
  zh: '最[高多大好]|最畅销|畅销|排名|排行榜?|排序|第一',
  en: '(?:most|best|highest|largest|biggest|top|leading)(?:[- ]selling)?|rank(?:ing|ed)?',
});
const LEAST = said({ zh: '最[低少小差]|倒数', en: 'least|lowest|smallest|fewest|worst|weakest' });
/** "The 3 best customers" */
const COUNT = said({ zh: `(${NUMBER.zh})\\s*[名位大个家种]?`, en: `(${NUMBER.en})` });
const SHARES = said({ zh: '占比|份额|比例|百分比|构成', en: 'shares?|percent(?:age)?s?|proportions?|parts' });
const MEANS = said({ zh: '平均值?|均值', en: 'averages?|mean' });
const LARGEST = said({ zh: '最大值', en: 'maximum|max' });
const SMALLEST = said({ zh: '最小值', en: 'minimum|min' });
const TREND = said({ zh: '趋势|走势|变化', en: 'trends?|over time|develop(?:ed|ment)?|changed?|changes' });
const CHARTS = [
  ['Pie', said({ zh: '饼图|环形图', en: 'pie(?: ?charts?)?' })],
  ['Line', said({ zh: '折线图|曲线', en: 'line(?: ?charts?| ?graphs?)?' })],
  ['Bar', said({ zh: '柱状图|柱形图|条形图|图表?', en: 'bars?(?: ?charts?)?|charts?|graphs?|plot|draw|diagram' })],
] as const;
const UNITS = (
  [
    ['day', { zh: '[每按逐各][天日]|每日', en: '(?:by|per|each|every|a) day|daily' }],
    ['week', { zh: '[每按逐各]个?(?:周|星期)', en: '(?:by|per|each|every|a) week|weekly' }],
    ['month', { zh: '[每按逐各]个?月份?|月度|哪个月份?', en: '(?:by|per|each|every|a|which) months?|monthly' }],
    ['quarter', { zh: '[每按逐各]个?季度?', en: '(?:by|per|each|every|which) quarters?|quarterly' }],
    ['year', { zh: '[每按逐各]个?年度?', en: '(?:by|per|each|every) year|yearly|annually' }],
  ] satisfies [Unit, Texts][]
).map(([unit, words]) => [unit, said(words)] as const);

/** Shares and prices, whose sum says nothing. */
const RATE = said({ zh: '率|价|占比|温度|进度', en: 'rate|price|margin|share|temperature|progress' });
export const isRate = (name: string): boolean => RATE.test(name.toLowerCase());

const measureOf = (column: DatasheetColumn): Measure => ({
  field: column.name,
  aggregate: column.formula ? 'weightMean' : isRate(column.name) ? 'mean' : 'sum',
  name: column.name,
});

/** A name in both languages, whichever the data have. */
const namesOf = (name: string) => [name, otherName(name)].filter((one) => one !== undefined);

/** "East region" is also "East" in a column of regions. */
function calledIn(field: string, value: string): string[] {
  const ends = namesOf(field).map((name) => name.toLowerCase());
  return namesOf(value).flatMap((name) => {
    const end = ends.find((one) => name.toLowerCase().endsWith(one));
    const short = end ? name.slice(0, -end.length).trim() : '';
    return short.length > 1 ? [name, short] : name;
  });
}

/** "门店表", "the Shops sheet", "the sheet Shops" */
function calledSheet(name: string): RegExp {
  const quotedName = `[“"「《]?(?:${patternOf(name)})[”"」》]?`;
  return new RegExp(`${quotedName}(?:数据)?表|${quotedName} (?:data )?sheet|sheet (?:called )?${quotedName}`, 'u');
}

interface Meaning {
  pattern: RegExp;
  measure?: Omit<SpokenMeasure, 'words'>;
  dimension?: DatasheetColumn;
  /** The name of the column speaks of time. */
  isTimed?: boolean;
}

function meaningsOf(id: Id, columns: readonly DatasheetColumn[]): Meaning[] {
  const spoken = spokenOf(id, columns).map(({ words, ...measure }) => ({ pattern: said(words), measure }));
  const named = columns.flatMap((column): Meaning[] => {
    const names = namesOf(column.name);
    const pattern = names.map(patternOf).join('|');
    const isTimed = UNITS.some(([, unit]) => names.some((name) => unit.test(name.toLowerCase())));
    const own = { pattern: new RegExp(pattern, 'u'), isTimed };
    if (column.data_type === FieldType.number && column.axis_type === 2)
      return [{ ...own, measure: measureOf(column) }];
    if (column.data_type !== FieldType.text) return [{ ...own, dimension: column }];
    const many = said({
      zh: `多少[个家位名种款]?(?:${pattern})|(?:${pattern})(?:总数|数量?)`,
      en: `(?:how many|number of) (?:${pattern})`,
    });
    const measure = { field: column.name, aggregate: 'dcount', name: column.name };
    return [
      { ...own, dimension: column },
      { pattern: many, measure },
    ];
  });
  return [...named, ...spoken];
}

interface Fields {
  measures: Measure[];
  dimensions: FigureQuestion['dimensions'];
  isBelow: boolean;
}

/** What a question says of a sheet's columns: the longest name first, as "订单数" has "订单" in it. */
function takeFields(words: Wording, meanings: readonly Meaning[]): Fields {
  const found: (Meaning & { place: number })[] = [];
  for (;;) {
    const next = meanings
      .flatMap((meaning) => {
        const match = words.find(meaning.pattern);
        return match ? { ...meaning, place: match.index, length: match[0].length } : [];
      })
      .reduce<(Meaning & { place: number; length: number }) | undefined>(
        (best, one) => (best && best.length >= one.length ? best : one),
        undefined,
      );
    if (!next) break;
    words.take(next.pattern);
    found.push(next);
  }
  found.sort((one, other) => one.place - other.place);
  const said = found.flatMap(({ measure }) => measure ?? []);
  const named = said.some(({ isVerb }) => !isVerb) ? said.filter(({ isVerb }) => !isVerb) : said;
  const below = named.find((measure) => measure.below)?.below;
  if (below) {
    const [first] = named.filter((measure) => measure.below);
    const { field } = below;
    const measures = [first!, { field, aggregate: 'sum', name: field }];
    return { measures, dimensions: below.by.map((by) => ({ field: by })), isBelow: true };
  }
  const columns = new Map(found.flatMap(({ dimension }) => (dimension ? [[dimension.name, dimension] as const] : [])));
  return {
    measures: [...new Map(named.map(({ field, aggregate, name }) => [name, { field, aggregate, name }])).values()],
    dimensions: Array.from(columns.values(), ({ name: field, data_type }) => ({
      field,
      ...(data_type === FieldType.date && { unit: 'month' as const }),
    })),
    isBelow: false,
  };
}

/** How the figures are wanted. */
function takeWishes(words: Wording) {
  const isBefore = Boolean(words.take(BEFORE));
  const hasShares = Boolean(words.take(SHARES));
  const isCompared = Boolean(words.take(COMPARED));
  const [top, bottom] = [words.take(TOP), words.take(BOTTOM)];
  const [most, least] = [words.take(MOST), words.take(LEAST)];
  const order = bottom || least ? ('asc' as const) : top || most ? ('desc' as const) : undefined;
  const counted = top ?? bottom ?? (order && words.take(COUNT));
  const aggregates = [
    [MEANS, 'mean'],
    [LARGEST, 'max'],
    [SMALLEST, 'min'],
  ] as const;
  return {
    ...{ isBefore, hasShares, isCompared, order },
    limit: numberIn(counted?.slice(1).find(Boolean)) || undefined,
    aggregate: aggregates.find(([pattern]) => words.take(pattern))?.[1],
    isTrend: Boolean(words.take(TREND)),
    chart: CHARTS.filter(([, pattern]) => words.take(pattern))[0]?.[0],
  };
}

/** The times that are asked for and compared, seen from those of the question before. */
function compared(
  periods: Period[],
  now: Date,
  asked: { isYear: boolean; isBefore: boolean; isCompared: boolean },
  known?: Period,
) {
  const thisMonth = {
    start: new Date(now.getFullYear(), now.getMonth()),
    end: new Date(now.getFullYear(), now.getMonth() + 1),
    unit: 'month',
  } as const;
  const [first, second] = periods;
  if (asked.isYear || (asked.isBefore && !second)) {
    const period = first ?? known ?? thisMonth;
    return { period, base: asked.isYear ? earlier(period, 'year') : earlier(period, period.unit, lengthOf(period)) };
  }
  // "Last month, with the previous month": one before the other.
  if (first && +first.start === +(second?.start ?? 0)) {
    return { period: first, base: earlier(first, first.unit, lengthOf(first)) };
  }
  if (first && second) {
    const [base, period] = first.start < second.start ? [first, second] : [second, first];
    // "Last month compared with last year" asks for the same month.
    const isAlike = base.unit === period.unit;
    return { period: isAlike ? period : first, base: isAlike ? base : earlier(first, second.unit) };
  }
  if (!first || !asked.isCompared) return { period: first };
  if (known && known.start >= first.end)
    return { period: known, base: known.unit === first.unit ? first : earlier(known, first.unit) };
  if (known && known.start >= first.start) return { period: known, base: earlier(known, first.unit) };
  return { period: earlier(first, first.unit, -lengthOf(first)), base: first };
}

interface Circumstances {
  now: Date;
  /** The sheet's texts, where these are known by now. */
  values?: readonly [field: string, value: string][];
  /** The question before, from which this one may go on. */
  before?: FigureQuestion;
  /** The user has chosen the sheet. */
  isGiven: boolean;
}

type Sheet = Pick<SheetRecord, 'id' | 'name' | 'columns'>;

/** Reads a question as one about this sheet; nothing where it says nothing of what is in there. */
function readFor(sheet: Sheet, message: string, circumstances: Circumstances): FigureQuestion | undefined {
  const { id, name, columns } = sheet;
  const { now, values = [], before, isGiven } = circumstances;
  const known = before && String(before.sheet.id) === String(id) ? before : undefined;
  const words = new Wording(message);
  const called = Math.max(0, ...namesOf(name).map((one) => words.take(calledSheet(one))?.[0].length ?? 0));
  const meanings = meaningsOf(id, columns);
  // "Monthly fee" asks for no months.
  const timed = takeFields(
    words,
    meanings.filter(({ isTimed }) => isTimed),
  );
  const isYear = Boolean(words.take(LAST_YEAR));
  const units = UNITS.filter(([, pattern]) => words.take(pattern)).map(([unit]) => unit);
  const periods = takePeriods(
    words,
    now,
    [BEFORE, COMPARED].some((pattern) => words.find(pattern)),
  );
  const chosen = new Map<string, string[]>();
  for (const [field, value] of values) {
    if (!calledIn(field, value).some((one) => words.take(new RegExp(patternOf(one), 'u')))) continue;
    chosen.set(field, [...(chosen.get(field) ?? []), value]);
  }
  const isNamed = namesOf(name).some(
    (one) => one.length > 2 && words.take(new RegExp(`[“"「《]?(?:${patternOf(one)})[”"」》]?`, 'u')),
  );
  const others = takeFields(words, meanings);
  const fields = {
    measures: [...timed.measures, ...others.measures],
    dimensions: [...timed.dimensions, ...others.dimensions],
    isBelow: others.isBelow,
  };
  const { order, limit, aggregate, isTrend, ...wishes } = takeWishes(words);

  // "East versus South last month" compares no times.
  const isCompared = wishes.isCompared && ![...chosen.values()].some((all) => all.length > 1);
  const { period = units.includes('week') ? lastWeeks(now) : undefined, base } = compared(
    periods,
    now,
    { isYear, isBefore: wishes.isBefore, isCompared },
    known?.period,
  );
  const isRanked = order !== undefined && fields.dimensions.length + units.length > 0;
  const isMore = known !== undefined && fields.measures.length === 0 && !isRanked;
  const isAsked = isRanked || isNamed || called || isGiven || base || (wishes.isCompared && chosen.size > 0);
  const usual = isAsked ? usualMeasures(sheet) : [];
  const measures = fields.measures.length ? fields.measures : isMore ? known.measures : usual;
  const filters = Array.from(chosen, ([field, all]) => ({ field, values: all }));
  const isEmpty = !measures.length && !filters.length && !fields.dimensions.length && !periods.length && !units.length;
  if (isEmpty) return undefined;

  const date = columns.find(({ data_type, formula }) => data_type === FieldType.date && !formula)?.name;
  const isMonth = period?.unit === 'month' && lengthOf(period) === 1;
  const trend: Unit[] = isTrend && !base && !fields.dimensions.length ? [isMonth ? 'day' : 'month'] : [];
  const byTime = date ? (units.length ? units : trend).map((unit) => ({ field: date, unit })) : [];
  const asked = [...byTime, ...fields.dimensions.filter(({ field }) => !byTime.length || field !== date)];
  const split = asked.length || !isMore ? asked : known.dimensions;
  // Of one region nobody wants a list of regions, and of two he wants both.
  const several = filters.filter(
    ({ field, values: all }) => all.length > 1 && !split.some((one) => one.field === field),
  );
  const dimensions = [
    ...several.map(({ field }) => ({ field })),
    ...split.filter(({ field }) => chosen.get(field)?.length !== 1),
  ];
  const isMean = aggregate === 'mean' && units.length > 0;
  const needsDate = period !== undefined || units.length > 0;
  const isUnclear = (needsDate && !date) || (order && dimensions.length === 0) || periods.length > 2;
  return {
    sheet: { id, name },
    called,
    isUsual: !fields.measures.length && !isMore,
    measures: measures.map((one) =>
      aggregate && !isMean && one.aggregate === 'sum' ? { ...one, aggregate, isOfRows: true } : one,
    ),
    dimensions,
    isMean,
    filters: [...filters, ...(isMore ? known.filters.filter(({ field }) => !chosen.has(field)) : [])],
    date,
    period: period ?? (isMore ? known.period : undefined),
    base,
    order,
    limit: limit ?? (isMore && !asked.length ? known.limit : undefined),
    hasShares: wishes.hasShares,
    isBelow: fields.isBelow,
    chart: wishes.chart,
    unknown: isUnclear ? [message] : words.unknown,
  };
}

/** What a sheet is mostly about. */
function usualMeasures({ id, columns }: Sheet): Measure[] {
  const [spoken] = spokenMeasures[Number(id)] ?? [];
  if (spoken) return [{ field: spoken.field, aggregate: spoken.aggregate, name: spoken.name }];
  const column = columns.find(({ data_type, axis_type }) => data_type === FieldType.number && axis_type === 2);
  return column ? [measureOf(column)] : [];
}

/** What somebody wants to see who names no figure; nothing where the sheet has none. */
export function usualQuestion(
  server: SampleServer,
  { account, organisationId }: Reader,
  id: Id = salesOrders.id,
  isByTime = false,
): FigureQuestion | undefined {
  const record = server.areas.dataAssets.find(id, organisationId, account);
  if (!record) return undefined;
  const columns = server.store.columns(id, account);
  const measures = usualMeasures({ ...record, columns: columns as SheetRecord['columns'] });
  const nameOf = (type: number) => columns.find(({ data_type, formula }) => data_type === type && !formula)?.name;
  const [date, text] = [nameOf(FieldType.date), nameOf(FieldType.text)];
  const byTime = date && (isByTime || !text) ? [{ field: date, unit: 'month' as const }] : undefined;
  const dimensions = byTime ?? (text ? [{ field: text }] : []);
  const none = { isUsual: true, filters: [], unknown: [], hasShares: false, isBelow: false };
  return measures.length
    ? { sheet: { id: record.id, name: record.name }, measures, dimensions, date, ...none }
    : undefined;
}

/** The texts of a sheet, as its reader sees them. */
async function valuesOf(
  server: SampleServer,
  reader: Reader,
  { id, columns }: SheetRecord,
): Promise<[string, string][]> {
  const { sql, values } = server.store.sheet(id, reader.account);
  const texts = columns.filter(({ data_type, formula }) => data_type === FieldType.text && !formula);
  const found: [string, string][] = [];
  for (const { name } of texts) {
    const distinct = { sql: `select distinct ${quoted(name)} from (${sql}) where length(${quoted(name)}) > 1`, values };
    const { data } = await server.store.run(reader.organisationId, distinct, { rows: 3000 });
    found.push(...data.map(([value]): [string, string] => [name, String(value)]));
  }
  // "办公家具" before "家具"
  return found.sort(([, one], [, other]) => other.length - one.length);
}

const MOST_SHEETS = 3;
/** How little of a question a sheet explains: first comes the figure itself. */
const strangeness = ({ measures, isUsual, unknown, called = 0 }: FigureQuestion) =>
  unknown.join('').length + (measures.length ? (isUsual ? 100 : 0) : 1000) - called / 100;

/**
 * Reads a message as a question about the data sheets that its writer may see: the one that explains most of its words.
 * Nothing where it speaks of no data. Without measures it doesn't say what is asked for.
 */
export async function readQuestion(
  server: SampleServer,
  reader: Reader,
  message: string,
  { before, sheets }: { before?: FigureQuestion; sheets?: readonly Id[] } = {},
): Promise<FigureQuestion | undefined> {
  const { dataAssets } = server.areas;
  const given = sheets?.map(String) ?? [];
  const open = dataAssets
    .of(reader.organisationId, reader.account)
    .filter(({ id }) => given.length === 0 || given.includes(String(id)))
    .map((record) => ({ ...record, columns: server.store.columns(record.id, reader.account) }) as SheetRecord)
    .sort((one, other) => Number(other.public) - Number(one.public));
  const options = { now: server.now, before, isGiven: given.length > 0 };
  const byStrangeness = (one: { question: FigureQuestion }, other: { question: FigureQuestion }) =>
    strangeness(one.question) - strangeness(other.question);
  const likely = open
    .flatMap((sheet) => {
      const question = readFor(sheet, message, options);
      return question ? [{ sheet, question }] : [];
    })
    .sort(byStrangeness)
    .slice(0, MOST_SHEETS);
  // Values are read of those sheets alone that have such a figure, until one explains all.
  for (const one of likely.filter(({ question }, place) => place === 0 || question.measures.length)) {
    if (one.question.unknown.length === 0) break;
    const values = await valuesOf(server, reader, one.sheet);
    one.question = readFor(one.sheet, message, { ...options, values }) ?? one.question;
    if (one.question.unknown.length === 0) break;
  }
  return likely.sort(byStrangeness)[0]?.question;
}
