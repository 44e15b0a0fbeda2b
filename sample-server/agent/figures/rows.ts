import type { Json } from '../../../renderer/contracts/widget';
import { readDate } from '../../../renderer/kernel/dates';
import { compareValues } from '../../../renderer/kernel/textOrder';
import type { SampleServer } from '../../server';
import { dayText } from '../../store/tables';
import { dayOf, type Period, type Unit } from './periods';
import type { FigureQuestion, Reader } from './question';

export interface FigureRow {
  keys: unknown[];
  values: unknown[];
  /** In the time with which they are compared. */
  before: unknown[];
}

export interface FigureRows {
  /** In the order in which they are told. */
  rows: FigureRow[];
  /** What all of them come to. */
  total: unknown[];
  /** There is something to compare with. */
  hasBase: boolean;
  /** The first and the last day of the sheet: then nobody takes a gap for a zero. */
  reach?: { first: Period; last: Period };
  /** Fields that were asked for and that the reader may not see. */
  hidden: string[];
  /** The question as the server asked it. */
  query: Json;
}

const PATTERNS: Partial<Record<Unit, string>> = {
  day: 'yyyy-MM-dd',
  month: 'yyyy-MM',
  quarter: 'yyyy-q',
  year: 'yyyy',
};

/** Quarters come as their months: "2026-01,2026-02,2026-03". */
const quarterOf = (months: unknown) =>
  String(months).replace(/^(\d{4})-(\d\d),.*$/, (_, year, month) => `${year}-Q${Math.ceil(month / 3)}`);

/** Asks a sheet as the components of live pages do, so that agents and dashboards say the same. */
export async function readFigures(server: SampleServer, reader: Reader, question: FigureQuestion): Promise<FigureRows> {
  const { sheet, date, period, base, order, isBelow } = question;
  const hidden = new Set<string>();
  const ask = async (query: Json): Promise<unknown[][]> => {
    const all = { source: String(sheet.id), limit: Number.MAX_SAFE_INTEGER, ...query };
    const { data, masked_columns = {} } = await server.areas.htmlBi.rows(reader, all);
    for (const [field, { mask_type }] of Object.entries(masked_columns)) {
      if (mask_type === 'col_permission') hidden.add(field);
    }
    return data;
  };
  const filtersIn = (time?: Period): Json[] => [
    ...question.filters.map(({ field, values }) => ({ field, operator: 'eq', value: values })),
    ...(time && date
      ? [
          { field: date, operator: 'gte', value: dayText(time.start) },
          { field: date, operator: 'lt', value: dayText(time.end) },
        ]
      : []),
  ];
  const measures = question.measures.map(({ field, aggregate }) => ({ field, aggregate }));
  const dimensions = question.dimensions.map(({ field, unit }) => ({
    field,
    ...(unit && { format: { dateFormat: PATTERNS[unit] } }),
  }));
  const query = { dimensions, measures, filters: filtersIn(period) };
  const rowsIn = async (time?: Period): Promise<FigureRow[]> => {
    const data = await ask({ ...query, filters: filtersIn(time) });
    return data.map((row) => ({
      keys: question.dimensions.map(({ unit }, place) => (unit === 'quarter' ? quarterOf(row[place]) : row[place])),
      values: row.slice(dimensions.length),
      before: [],
    }));
  };

  const rows = await rowsIn(period);
  const others = new Map((base && rows.length ? await rowsIn(base) : []).map((row) => [JSON.stringify(row.keys), row]));
  const hasBase = others.size > 0;
  for (const row of rows) {
    row.before = others.get(JSON.stringify(row.keys))?.values ?? [];
    others.delete(JSON.stringify(row.keys));
  }
  // Who has bought nothing since is what a comparison is about.
  rows.push(
    ...Array.from(others.values(), ({ keys, values: before }) => ({ keys, values: before.map(() => null), before })),
  );

  const byTime = question.dimensions.findIndex(({ unit }) => unit);
  const way = order === 'asc' ? 1 : -1;
  rows.sort(
    (one, other) =>
      (byTime >= 0 && !order && compareValues(one.keys[byTime], other.keys[byTime])) ||
      way * (Number(one.values[0]) - Number(other.values[0])),
  );
  const isSplit = dimensions.length > 0 && rows.length > 0;
  const [total = rows[0]?.values ?? []] = isSplit ? await ask({ ...query, dimensions: [] }) : [];
  const days = ['min', 'max'].map((aggregate) => ({ field: date, aggregate }));
  const [reach] = date && period && (base || !rows.length) ? await ask({ measures: days }) : [];
  const [first, last] = (reach ?? []).flatMap((value) => readDate(value)?.date ?? []).map(dayOf);
  return {
    rows: isBelow ? rows.filter(({ values: [one, other] }) => Number(one) < Number(other)) : rows,
    total,
    hasBase,
    ...(first && last && { reach: { first, last } }),
    hidden: [...hidden],
    query,
  };
}
