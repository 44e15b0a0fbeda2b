/*
 * Checks that a click on a date mark selects exactly the rows from which that mark was drawn,
 * whatever receives the click. For a given date format and time zone, a `DataHandler` groups the
 * sample rows into marks. The value of each mark then goes through the code of several receivers:
 * a linked chart, the drill level below, queries on the sample server and the parameters of a
 * report. A receiver answers with the sum of the rows it found, which must equal the sum in the
 * mark.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import type { BoundField } from '../renderer/charts/contracts';
import { resolve_conditions } from '../renderer/charts/core/data/conditions';
import { DataHandler } from '../renderer/charts/core/data/DataHandler';
import { transformFilterParams } from '../renderer/charts/core/data/FilterContext';
import type { WidgetFilter } from '../renderer/contracts/dashboard';
import type { QueryParam } from '../renderer/contracts/query';
import type { AdHocDataSet } from '../renderer/contracts/workspace';
import { buildRuntimeFieldFilters } from '../renderer/dashboard/adhoc/query/conditions';
import { parameterText } from '../renderer/dashboard/records/penetration';
import { fieldParametersOf } from '../renderer/dashboard/runtime/routing/filters';
import { buildActiveInteractionFilters } from '../renderer/documents/html-bi/page/interactions';
import type { HtmlBiReportDocument } from '../renderer/documents/html-bi/types';
import { DataFrame } from '../renderer/kernel/frame/DataFrame';
import { conditionsOf } from '../renderer/query';
import { initialValue } from '../renderer/query/form/initialValue';
import { STYLE_TYPE } from '../renderer/query/records';
import { compileFilter } from '../renderer/report/engine/data/filter';
import { SampleStore } from '../sample-server/store';
import { type Cell, date, number } from '../sample-server/store/tables';

/** Around the end of a year and of its months, and in an hour that the clocks of New York skip. */
const moments: Cell[] = [
  ...['2025-12-30 23:59:59', '2025-12-31', '2025/12/31 23:00', '2025-12-31 23:59:59', Date.UTC(2025, 11, 31, 23, 30)],
  ...['2026-01-01', '2026-01-01 00:00:00', '2026-01-01 00:59:59', '2026-01-01 01:00:00', Date.UTC(2026, 0, 1)],
  ...['2026-02-28 23:59:59', '2026-03-08 01:59:59', '2026-03-08 02:30:00', '2026-03-08 03:30:00'],
  ...['2026-03-31 23:59:30', '2026-04-01 00:00:00', '2026-11-01 01:30:00', '2026-12-31 23:59:59', '2027-01-01'],
];
/**
 * Periods that are already text and not dates. Their six rows add up to 63.
 */
const words: Cell[] = ['2025年第4季度', '2026年第1季度', '2026年上半年', '2026-W01', '2026年第1周', '2026-H1'];

const store = new SampleStore(() => new Date(2026, 5, 15));
afterAll(() => store.close());
const columns = ['at', 'row'];
/**
 * The row numbers are 1, 2, 4 and so on, so that a sum names its rows: 5 can only be the first and
 * the third. With plain counts, a wrong row in place of a right one would go unnoticed.
 */
const rowsOf = (cells: readonly Cell[]) => cells.map((at, place): Cell[] => [at, 2 ** place]);
// Table 1 holds the moments and table 2 the words, built by the same `rowsOf` that feeds the
// charts, so the sums of both sides can be compared.
[moments, words].forEach((cells, place) => {
  const named = { id: place + 1, name: place ? 'words' : 'moments', folder: '' };
  store.add({ ...named, columns: [date('at'), number('row')], rows: () => rowsOf(cells) });
});
afterEach(() => void vi.unstubAllEnvs());

/** What a click on a mark asks of a linked widget. */
const chosen = (value: unknown): WidgetFilter => {
  return { type: 1, filed: 'at', data_type: 1, conditions: [{ value, search_type: 1 }] };
};
const analysed = { id: 1, fields: [{ name: 'at', o_name: 'at', data_type: 1 }] } as unknown as AdHocDataSet;
const click = { type: 'filter', trigger: { component: 'a', event: 'click' as const, field: 'at' } };
const livePage = {
  components: {},
  interactions: { one: { ...click, targets: [{ component: 'b', field: 'at' }] } },
} as unknown as HtmlBiReportDocument;
/**
 * Turns the operator names in a live page's filters into the numeric codes that the conditions for
 * the store carry.
 */
const CODES = { eq: 1, gte: 4, lt: 5 };

const formats = [
  ...['yyyy', 'yyyy-q', 'yyyy年第q季度', 'q', 'yyyy-MM', 'yyyy年M月', 'MM', 'yyyy-MM-dd', 'M/d', 'EEE'],
  ...['yyyy-MM-dd HH时', 'HH', 'yyyy-MM-dd HH:mm', 'yyyy-MM-dd HH:mm:ss'],
];
const zones = ['America/New_York', 'Asia/Shanghai', 'Pacific/Kiritimati'];
/**
 * 14 formats in 3 zones make 42 cases, and the words add one more.
 */
const cases = [
  ...formats.flatMap((format) => zones.map((zone) => [format, zone, 'moments'] as const)),
  ['yyyy-q', 'Asia/Shanghai', 'words'] as const,
];

test.each(cases)(
  'a click on a date shown as %s, by a reader in %s, means the rows of its mark: %s',
  async (...given) => {
    const [format, zone, table] = given;
    // Set before any date is read, as the zone decides the period: `Date.UTC(2025, 11, 31, 23,
    // 30)` is still 2025 in New York and already 2026 in Shanghai.
    vi.stubEnv('TZ', zone);
    const data = rowsOf(table === 'words' ? words : moments);
    const at = { name: 'at', uuid: 'at', type: 1, format: { date: format } } as BoundField;
    const handler = new DataHandler({ definitions: { type: 'Bar' } });
    // The level below groups by the row number, so a drill shows which rows the clicked mark lets
    // through.
    const drill = [at, { name: 'row', uuid: 'below', type: 2 } as BoundField];
    const measures = [{ name: 'row', uuid: 'row', type: 2, aggregate: 'sum' } as BoundField];
    handler.updateData({ dimensions: [{ ...at, drill }], measures }, { columns, data });
    const marks = handler.df!.$data as [unknown, number][];
    // The marks together must hold every row: the 19 moments give 2^19 - 1 = 524287. A row missing
    // from the marks would not be noticed by the comparisons below, which start from them.
    expect(marks.reduce((sum, [, rows]) => sum + rows, 0)).toBe(2 ** data.length - 1);

    // The row number, or its sum, is the last column in raw rows and in grouped ones alike.
    const total = (rows: readonly unknown[][]) => rows.reduce((sum, row) => sum + Number(row.at(-1)), 0);
    const onServer = async (tree: unknown) => {
      // The condition is built in a zone that is not the reader's, so a filter that leans on the
      // reader's zone shows up. Nothing is awaited before the zone is put back: the marks are
      // asked for side by side, and the next one must not run in the server's zone.
      vi.stubEnv('TZ', 'America/Los_Angeles');
      const { sql, values } = store.where(tree);
      vi.stubEnv('TZ', zone);
      return (await store.run(1, { sql: `select sum(row) from ${table} where ${sql}`, values })).data[0]![0];
    };
    const inReport = (styleType: number) => (value: unknown) => {
      const param = { name: 'at', type: 1, styleType, valueType: 1, dateFormat: 'yyyy-MM-dd HH:mm:ss' } as QueryParam;
      // The value travels as in an address: it is written as text, read back according to the kind
      // of input, and only then made into a condition.
      const asked = { ...param, urlQueryValue: parameterText(value) };
      const { value: own } = initialValue(styleType as 9, asked, [], new Date());
      // The accessor hands over the first cell whatever field is asked for, which is enough
      // because `at` is the only one filtered.
      const holds = compileFilter<unknown[]>(
        [conditionsOf({ ...asked, value: own } as never)] as never,
        () =>
          ([cell]) =>
            cell,
      );
      return total(data.filter((row) => holds!(row)));
    };
    // Calendars offer no words, and only hours that their reader's clocks have.
    const hasCalendar = table === 'moments' && !(zone === 'America/New_York' && /h/i.test(format));
    const receivers: Record<string, (value: unknown) => unknown> = {
      'a linked chart': (value) => {
        const df = new DataFrame(data, { columns });
        return total(
          df.query(resolve_conditions({ df }, transformFilterParams(fieldParametersOf([chosen(value)]))!)).$data,
        );
      },
      'the level below': (value) => {
        // The marks share this handler. Going down and up again without an await in between leaves
        // it at the top level for the next mark.
        handler.drillDown({ name: 'at', value });
        const rows = total(handler.df!.$data);
        handler.drillUp();
        return rows;
      },
      'an analysis': (value) =>
        onServer(JSON.parse(buildRuntimeFieldFilters([chosen(value)], analysed)[0]!.complex_filters!)),
      'a live page': (value) => {
        const filters = buildActiveInteractionFilters(livePage, new Map([['a', value]])).get('b')!;
        const params = filters.map((own) => ({
          column: own.field,
          data_type: 1,
          type: CODES[own.operator],
          value: own.value,
        }));
        return onServer({ params });
      },
      'a report that takes a text': inReport(STYLE_TYPE.INPUT),
      'a report that takes several values': inReport(STYLE_TYPE.MULTI_SELECT),
      ...(hasCalendar && { 'a report that takes a range': inReport(STYLE_TYPE.DATE_RANGE) }),
    };
    for (const [receiver, rowsFor] of Object.entries(receivers)) {
      // Pairs each value with the receiver's sum, so the result has the shape of `marks` and a
      // failure shows which period went wrong.
      const found = await Promise.all(marks.map(async ([value]) => [value, await rowsFor(value)]));
      expect(found, receiver).toEqual(marks);
    }
  },
);
