import type { DatasheetColumn } from '../../../renderer/contracts/data';
import { FieldType, type Id } from '../../../renderer/contracts/widget';
import type { SheetRecord } from '../../data/sheetRecords';
import { salesOrders } from '../../data/tables/orders';
import type { SampleRequest } from '../../http';
import type { SampleServer } from '../../server';
import { quoted } from '../../store';
import type { Texts } from '../stage';
import { otherName } from './names';
import { earlier, lengthOf, NUMBER, numberIn, type Period, TIMES, type TimeSense, UNITS, type Unit } from './periods';
import { type Measure, type SpokenMeasure, spokenMeasures, spokenOf } from './spoken';
import { type Found, patternOf, said, Wording } from './Wording';

export type Reader = Pick<SampleRequest, 'account' | 'organisationId'>;

/** What somebody wants to know of a data sheet. */
export interface FigureQuestion {
  sheet: { id: Id; name: string };
  measures: Measure[];
  /** Columns by whose values the figures are split; of dates by this unit. */
  dimensions: { field: string; unit?: Unit }[];
  filters: { field: string; values: string[] }[];
  /** The column that has the time. */
  date?: string;
  period?: Period;
  /** What the period is compared with. */
  base?: Period;
  order?: 'asc' | 'desc';
  limit?: number;
  hasShares: boolean;
  /** Only those count whose first figure is less than the second. */
  isBelow: boolean;
  chart?: 'Bar' | 'Line' | 'Pie';
  /** The words that mean nothing in this sheet. Without any the question can be answered. */
  unknown: string[];
}

/** What words stand for: a time, how the figures are wanted, or something in a sheet. */
interface Sense extends Partial<TimeSense> {
  pattern: RegExp;
  wish?: 'yearly' | 'before' | 'compared' | 'shares';
  order?: 'asc' | 'desc';
  /** Its group says how many are wanted. */
  hasLimit?: boolean;
  chart?: FigureQuestion['chart'];
  /** By which the figures are split, or the one before. */
  unit?: Unit;
  measure?: Omit<SpokenMeasure, 'words'>;
  dimension?: string;
  isGroup?: boolean;
  /** A text in a column. */
  value?: readonly [field: string, value: string];
  /** The sheet's name: somebody means this sheet and no other. */
  isSheet?: boolean;
}

const asks = ({ zh, en, ...sense }: Omit<Sense, 'pattern'> & Texts): Sense => ({
  ...sense,
  pattern: said({ zh, en }),
});
const MANY: Texts = { zh: `(${NUMBER.zh})[名位大个家种]?`, en: `(${NUMBER.en})` };
const WISHES: readonly Sense[] = [
  asks({
    wish: 'yearly',
    zh: '同比(?:增长率?)?|[和与跟比]去年同期',
    en: 'year[- ]on[- ]year|(?:compared )?(?:with|to) the same \\w+ last year',
  }),
  asks({ wish: 'before', zh: '环比(?:增长率?)?|增长率|增长了?多少', en: 'grow(?:th)?' }),
  asks({ wish: 'compared', zh: '[对相]比|比较|比(?=.*(?:增长|\\0))', en: 'compared?|versus|vs' }),
  asks({ wish: 'shares', zh: '占比|份额|比例|百分比', en: 'shares?|percentages?' }),
  ...UNITS.flatMap(([unit, { zh, en }]) => [
    asks({
      unit,
      zh: `(?:[每按逐各]|哪一?)${zh}|(?<=[最\\0].的)${zh}`,
      en: `(?:by|per|each|every|which|what|and) ${en}|${unit === 'day' ? 'dai' : unit}ly|(?<=(?:best|worst|top|highest|selling|\\0)(?: \\d+| sales)? )${en}`,
    }),
    asks({
      wish: 'before',
      unit,
      zh: `[和与跟比]前一?${zh}`,
      en: `(?:compared )?(?:with|to) the (?:${unit} before|previous ${unit})`,
    }),
  ]),
  asks({ unit: 'month', zh: '趋势|走势|变化', en: 'trends?|over time|change[ds]?' }),
  asks({ order: 'desc', hasLimit: true, zh: `(?:前|最[高多大好]的)${MANY.zh}`, en: `(?:top|best) ${MANY.en}` }),
  asks({ order: 'asc', hasLimit: true, zh: `(?:[后末]|最[低少小差]的)${MANY.zh}`, en: `(?:bottom|worst) ${MANY.en}` }),
  asks({ hasLimit: true, zh: '(?!)', en: `the ${MANY.en}` }),
  asks({
    order: 'desc',
    zh: '最[高多大好]|最?畅销|排名|第一',
    en: '(?:most|best|highest|largest|biggest|top)(?:[- ]selling)?|rank(?:ing|ed)?',
  }),
  asks({ order: 'asc', zh: '最[低少小差]', en: 'least|lowest|smallest|fewest|worst' }),
  asks({ chart: 'Pie', zh: '饼图|环形图', en: 'pie(?: chart)?' }),
  asks({ chart: 'Line', zh: '折线图|曲线', en: 'line(?: chart)?' }),
  asks({ chart: 'Bar', zh: '柱[状形]图|条形图|图表?', en: 'bars?(?: chart)?|charts?|graphs?' }),
];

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
const sheetSense = (name: string): Sense => {
  const quotedName = `[“"「《]?(?:${patternOf(name)})[”"」》]?`;
  const pattern = `${quotedName}(?:数据)?表|${quotedName} (?:data )?sheet|sheet (?:called )?${quotedName}`;
  return { pattern: new RegExp(pattern, 'u'), isSheet: true };
};

/** The column that says when something was. */
const dateOf = (columns: readonly DatasheetColumn[]) =>
  columns.find(({ data_type, formula }) => data_type === FieldType.date && !formula)?.name;

function sensesOf({ id, name: sheet, columns }: Sheet, values: Circumstances['values'] = []): Sense[] {
  const spoken = spokenOf(id, columns).map(({ words, ...measure }) => ({ pattern: said(words), measure }));
  const named = columns.flatMap((column): Sense[] => {
    const pattern = namesOf(column.name).map(patternOf).join('|');
    const own = { pattern: new RegExp(pattern, 'u') };
    if (column.data_type === FieldType.number && column.axis_type === 2)
      return [{ ...own, measure: measureOf(column) }];
    if (column.data_type === FieldType.date) return column.name === dateOf(columns) ? [{ ...own, unit: 'month' }] : [];
    const dimension = { ...own, dimension: column.name, isGroup: true };
    if (column.data_type !== FieldType.text) return [dimension];
    const many = said({
      zh: `多少[个家位名种款]?(?:${pattern})|(?:${pattern})(?:总数|数量?)`,
      en: `(?:how many|number of) (?:${pattern})`,
    });
    return [dimension, { pattern: many, measure: { field: column.name, aggregate: 'dcount', name: column.name } }];
  });
  const texts = values.flatMap((value) =>
    calledIn(...value).map((one) => ({ pattern: new RegExp(patternOf(one), 'u'), value })),
  );
  return [...spoken, ...texts, ...named, ...namesOf(sheet).map(sheetSense)];
}

/** The figures that are asked for, of those that have too little of one this and its least. */
function measuresIn(found: readonly Found<Sense>[]) {
  const said = found.flatMap(({ sense }) => sense.measure ?? []);
  const named = said.some(({ isVerb }) => !isVerb) ? said.filter(({ isVerb }) => !isVerb) : said;
  const short = named.find(({ below }) => below);
  const measures = short
    ? [short, { field: short.below!.field, aggregate: 'sum', name: short.below!.field }]
    : [...new Map(named.map((one) => [one.name, one])).values()];
  return {
    measures: measures.map(({ field, aggregate, name }): Measure => ({ field, aggregate, name })),
    below: short?.below?.by,
  };
}

/** The time that is asked for, and the one with which it is compared; nothing where that isn't clear. */
function timesOf(
  named: readonly (Period | undefined)[],
  { wish, unit }: Partial<Sense> = {},
  known?: Period,
): { period?: Period; base?: Period } | undefined {
  const [one, other] = named;
  if (named.length > 2 || named.includes(undefined)) return undefined;
  if (wish === 'yearly' || wish === 'before') {
    const period = one ?? known;
    // "Growth from May to June" is not that of both against the months before.
    if (!period || other || (wish === 'before' && one?.link) || (unit && unit !== period.unit)) return undefined;
    return {
      period,
      base: wish === 'yearly' ? earlier(period, 'year') : earlier(period, period.unit, lengthOf(period)),
    };
  }
  const [first, second] = wish && !other ? [known, one] : [one, other];
  if (!first || !second || one?.link === 'and') return other ? undefined : { period: one };
  const isAlike = first.unit === second.unit && lengthOf(first) === lengthOf(second) && +first.start !== +second.start;
  // "June with May 2025" may mean two years, or one.
  const isClear = !other || ![true, false].every((isLatest) => named.some((time) => time?.isLatest === isLatest));
  if (!wish || !isAlike || !isClear) return undefined;
  return first.start < second.start ? { period: second, base: first } : { period: first, base: second };
}

interface Circumstances {
  now: Date;
  /** The sheet's texts, where these are known by now. */
  values?: readonly (readonly [field: string, value: string])[];
  /** The question before, from which this one may go on. */
  before?: FigureQuestion;
  /** The user has chosen the sheet. */
  isGiven: boolean;
}

type Sheet = Pick<SheetRecord, 'id' | 'name' | 'columns'>;

/** Before a time with which another one is compared */
const LINK = said({ zh: '[和与跟比]$', en: '(?:with|to|and) (?:in )?$' });
const AND = said({ zh: '[和与跟及、或]', en: 'and|or' });
const GOES_ON = said({ zh: '呢[？?]?$|^按[^的]{2,4}$', en: '^(?:and|what about|how about|by [a-z]+$)' });

/** "In the East and in Shanghai" or "product category": which of the two is meant, or both? */
const isMixed = (words: Wording, found: readonly Found<Sense>[]) =>
  found.some(({ sense, match: [name], to }, place) => {
    const next = found[place + 1];
    if (!next) return false;
    const between = words.between(to, next.from);
    const { value, dimension, measure } = next.sense;
    if (sense.value) return value && value[0] !== sense.value[0] && AND.test(between);
    return sense.dimension && (dimension || (measure && !measure.isVerb)) && between === ' ' && /[a-rt-z]$/.test(name);
  });

interface Reading extends FigureQuestion {
  /** How little of the message the sheet explains: first comes the figure itself. */
  strangeness: number;
}

/** Reads a question as one about this sheet; nothing where it says nothing of what is in there. */
function readFor(sheet: Sheet, message: string, circumstances: Circumstances): Reading | undefined {
  const { id, name, columns } = sheet;
  const { now, values, before, isGiven } = circumstances;
  const words = new Wording(message);
  // A customer may be called May, or Best.
  const senses = [...TIMES, ...WISHES, ...sensesOf(sheet, values)];
  const found = words.read<Sense>(senses);
  const all = found.map(({ sense }) => sense);
  const { measures: named, below } = measuresIn(found);
  const times = found.flatMap(({ sense, match }) => (sense.period ? [sense.period(now, match)] : []));
  const units = new Set(all.flatMap(({ wish, unit }) => (unit && !wish ? unit : [])));
  const orders = new Set(all.flatMap((one) => one.order ?? []));
  const limits = found.flatMap(({ sense, match }) => (sense.hasLimit ? numberIn(match.slice(1).find(Boolean)) : []));
  const groups = all.flatMap(({ dimension }) => dimension ?? []);
  const chosen = new Map<string, string[]>();
  for (const { value: [field, value] = [] } of all) {
    if (field && value) chosen.set(field, [...new Set(chosen.get(field)).add(value)]);
  }
  const isSame = before && String(before.sheet.id) === String(id);
  // "Only Shanghai" goes on with the question before, "Thanks" doesn't.
  const isEmpty = ![...named, ...times, ...units, ...groups, ...chosen].length;
  if (isEmpty && !(isSame && (found.length || words.unknown.length))) return undefined;
  const goesOn = GOES_ON.test(message.toLowerCase());
  /** The question before, where this one names no other figure, or goes on in so many words. */
  const known = isSame && (goesOn || (!named.length && !(orders.size && groups.length))) ? before : undefined;
  const date = dateOf(columns);
  /** What another sheet has is asked for the same time. */
  const last = known ?? (goesOn && date ? before : undefined);
  const compared = all.find(({ wish }) => wish === 'compared');
  const growth = all.find(({ wish }) => wish === 'yearly' || wish === 'before');
  // "The growth this month compared with last month" is a comparison of both.
  const comparison = times.length > 1 ? (compared ?? growth) : (growth ?? compared);
  const time = timesOf(times, comparison, last?.period);
  const { period = last?.period, base = comparison || times.length ? undefined : known?.base } = time ?? {};
  for (const { sense, from } of base ? found : []) {
    const link = sense.isTime && LINK.exec(words.between(0, from));
    if (link) words.cover(link.index, from);
  }

  const hasShares = all.some(({ wish }) => wish === 'shares');
  if (period?.link === 'and' && !base && !orders.size && !hasShares) units.add('month');
  // Of one region nobody wants a list of regions, and of two he wants both.
  const split = [...new Set([...groups, ...chosen.keys()])].filter((field) => chosen.get(field)?.length !== 1);
  const own: FigureQuestion['dimensions'] = [
    ...Array.from(units, (unit) => ({ field: date ?? '', unit })),
    ...(below ?? split).map((field) => ({ field })),
  ];
  /** What only names other regions or times keeps the form of the question before. */
  const form = own.length ? undefined : known;
  const dimensions = form?.dimensions.filter(({ field }) => !chosen.has(field)) ?? own;
  const order = [...orders][0] ?? form?.order;
  const isSheet = isGiven || all.some((one) => one.isSheet);
  const isAsked = order || isSheet || base || (comparison && chosen.size > 0);
  const usual = usualMeasures(sheet).filter(({ aggregate }) => !order || aggregate === 'sum');
  const measures = named.length ? named : (known?.measures ?? (isAsked ? usual : []));
  const isByTime = dimensions.some(({ unit }) => unit);
  const isSplit = dimensions.length === 1 && measures.length === 1;
  const lacksTime = !date && (period || isByTime);
  const addsUp = measures.every(({ aggregate }) => aggregate === 'sum' || aggregate === 'count');
  // Each of these may mean several things, or none that the sheet can tell: then nothing is better than a guess.
  const isUnclear =
    !time ||
    isMixed(words, found) ||
    // "How many products did we sell?"
    (named.some(({ aggregate }) => aggregate === 'dcount') && all.some(({ measure }) => measure?.isVerb)) ||
    // Sheets have the cost of all that was sold.
    /(?:how much|what) do(?:es)? .*\bcost/i.test(message) ||
    // "And the cost?" of what, if another sheet has it?
    (goesOn && !isSame && !chosen.size && before?.filters.length) ||
    lacksTime ||
    units.size > 1 ||
    units.has('week') || // dates can't be grouped by weeks
    dimensions.some(({ unit }) => unit && period && earlier(period, unit, -1).start >= period.end) ||
    (base && (order || isByTime)) ||
    (below && (order || isByTime)) ||
    (order && (!isSplit || orders.size > 1)) ||
    (limits.length > 0 && (limits.length > 1 || !order)) ||
    (hasShares && (dimensions.length !== 1 || isByTime || !addsUp)) ||
    (comparison && !base && !dimensions.length);
  const { unknown } = words;
  const called = Math.max(0, ...found.map(({ sense, from, to }) => (sense.isSheet ? to - from : 0)));
  return {
    // What is unclear here is no clearer in another sheet, unless that one knows the time.
    strangeness:
      (lacksTime ? message : unknown.join('')).length +
      (measures.length ? (named.length || known ? 0 : 100) : 1000) -
      called / 100,
    sheet: { id, name },
    measures,
    dimensions,
    filters: [
      ...Array.from(chosen, ([field, values]) => ({ field, values })),
      ...(known?.filters.filter(({ field }) => !chosen.has(field) && !groups.includes(field)) ?? []),
    ],
    date,
    period,
    base,
    order,
    limit: limits[0] ?? form?.limit,
    hasShares: hasShares || form?.hasShares === true,
    isBelow: below !== undefined || (!named.length && form?.isBelow === true),
    chart: all.find((one) => one.chart)?.chart,
    unknown: isUnclear && !unknown.length ? [message.trim()] : unknown,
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
  const none = { filters: [], unknown: [], hasShares: false, isBelow: false };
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
  // "Total" and "合计" say nothing by which to filter. "办公家具" comes before "家具".
  return found
    .filter(([, value]) => new Wording(value).unknown.length > 0)
    .sort(([, one], [, other]) => other.length - one.length);
}

const MOST_SHEETS = 3;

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
  const byStrangeness = (one: { question: Reading }, other: { question: Reading }) =>
    one.question.strangeness - other.question.strangeness;
  const likely = open
    .flatMap((sheet) => {
      const question = readFor(sheet, message, options);
      return question ? [{ sheet, question }] : [];
    })
    .sort(byStrangeness)
    .slice(0, MOST_SHEETS);
  // "Compare East with South" names only what a sheet holds: that of the orders is first.
  const [first] = likely.length ? [] : open;
  if (first) {
    const question = readFor(first, message, { ...options, values: await valuesOf(server, reader, first) });
    return question?.unknown.length ? undefined : question;
  }
  // Values are read of those sheets alone that have such a figure, until one explains all.
  for (const one of likely.filter(({ question }, place) => place === 0 || question.measures.length)) {
    if (one.question.unknown.length === 0) break;
    const values = await valuesOf(server, reader, one.sheet);
    one.question = readFor(one.sheet, message, { ...options, values }) ?? one.question;
    if (one.question.unknown.length === 0) break;
  }
  return likely.sort(byStrangeness)[0]?.question;
}
