/*
 * Builds group tables and cross tables with random settings and compares each of their figures
 * with a plain calculation. Filters, a step down into a dimension, totals, shares, running sums
 * and a filter in a header can all meet in one run. Every setting is applied twice: to the data
 * handler and the table model, and to the plain rows. A cell is then identified by the names to
 * its left and those in its head, and both sides have to agree on the rows these select.
 */
import { expect, test } from 'vitest';
import { chartshow } from '../renderer/charts/core/base/chartshow';
import { DataHandler } from '../renderer/charts/core/data/DataHandler';
import type { BoundField } from '../renderer/contracts/widget';
import type { TableField, TableModel, TableRow } from '../renderer/dashboard/table/model/contracts';
import { buildCrosstabsModel } from '../renderer/dashboard/table/model/cross';
import { buildGroupModel } from '../renderer/dashboard/table/model/group';
import { drawnDimensions, FrameSource } from '../renderer/dashboard/table/model/source';
import { type Arrangement, arrange } from '../renderer/dashboard/table/view/page';
import {
  above,
  begin,
  chance,
  controlsOf,
  dice,
  FORMULA,
  figureOf,
  groupRows,
  isNear,
  keptRows,
  pick,
  type Row,
  randomQuestion,
  sumUp,
} from './kit/plainFigures';

chartshow.setLang('zh');

const [SHARE, RUNNING] = [4, 5];
const [DOWN, ALONG] = [1, 2];

/** By the kind of a column what its header can ask for, as its dialog stores it. */
const ASKED = {
  3: { 1: (value: string, asked: string) => value === asked, 6: (value: string, asked: string) => value !== asked },
  2: {
    1: (value: number, asked: number) => value === asked,
    3: (value: number, asked: number) => value > asked,
    5: (value: number, asked: number) => value < asked,
  },
};

/** The table below a random filter in one of its headers, and the rows that should be left. */
function filterInHeader(table: TableModel) {
  // Columns with an advanced calculation and the totals of a cross table are not filtered. If no
  // column remains, pick has nothing to give, and the table comes back as it is.
  const column = pick(
    table.columns.filter(
      ({ kind, measure, field }) => kind !== 'pivot-total' && !(measure ?? field)!.advancedCalculation,
    ),
  );
  const data = table.rows.filter(({ type }) => type === 'data');
  if (!column || data.length === 0) return { shown: table, left: data };
  const dataType = column.kind.endsWith('dimension') ? 3 : 2;
  // An empty cell reads as an empty text in a dimension but as 0 in a figure, so the two kinds
  // compare as their conditions expect.
  const shownIn = ({ position }: TableRow) => {
    const value = table.source.value(position, column.index) ?? '';
    return (dataType === 3 ? String(value) : Number(value)) as never;
  };
  // The value is taken from a row of the table, so a condition for equality keeps at least that
  // row, while the others may keep none.
  const value = shownIn(pick(data));
  // Such a condition still waits for its value.
  if (value === '') return { shown: table, left: data };
  // Object.entries gives the types as text, hence the Number below. The rows that should be left
  // are found with the plain comparison, never through arrange.
  const [type, passes] = pick(Object.entries(ASKED[dataType]));
  const condition = { column: column.label, type: Number(type), value, data_type: dataType };
  const filters = new Map([[column.key, [{ logic: 1, params: [condition] }]]]) as Arrangement['filters'];
  return { shown: arrange(table, { sort: [], filters }), left: data.filter((row) => passes(shownIn(row), value)) };
}

/** The cells of a table with random settings that aren't as they should be. */
function mistakesIn(run: number): string[] {
  begin(run);
  const question = randomQuestion({ dimensions: 1 + dice(3), measures: 1 + dice(2) });
  const { data, dimensions, measures, nameIn, least, leastSum } = question;
  // At least one dimension stays on the left: of three, one or two may go across, and they are the
  // last ones.
  const across = dimensions.length > 1 && chance(2) ? 1 + dice(dimensions.length - 1) : 0;
  const placed = dimensions.map((field, place) => ({ ...field, axis: place < dimensions.length - across ? 1 : 2 }));
  const [calculation, direction] = [pick([0, SHARE, RUNNING]), across ? pick([DOWN, ALONG]) : DOWN];
  const advancedCalculation = { calculateType: calculation, detailConfig: { sortType: direction } };
  // This changes the question's own measure, so the plain calculation further down sees the same
  // aggregate and calculation.
  if (calculation) Object.assign(measures[0]!, { advancedCalculation, aggregate: 'sum' });

  // Somebody may have gone down from a value of a dimension.
  let rows = keptRows(question);
  const names = dimensions.map(({ name }) => name);
  const below = ['大区', '城市'].find((name) => !names.includes(name));
  // -1 means no step down: placed[-1] is undefined, and everything that depends on top is skipped.
  // Otherwise, with 大区 and 日期 in use, going down from 华东 keeps the rows of 华东 and puts 城市 in the
  // place of 大区, so names becomes 城市, 日期.
  const drilled = below && rows.length > 0 && chance(3) ? dice(names.length) : -1;
  const top = placed[drilled];
  const value = top && nameIn(pick(rows), top.name);
  const level = { field: below, name: below, uuid: below, type: 3 } as BoundField;
  if (top) {
    placed[drilled] = { ...top, drill: [top, level] };
    rows = rows.filter((row) => nameIn(row, top.name) === value);
    names[drilled] = below!;
  }

  const type = across ? 'Crosstabs' : 'GroupTable';
  const handler = new DataHandler({ definitions: { type }, $formulaColumns: { 单价: FORMULA } });
  handler.setFilterParams(controlsOf(question));
  const filter = { field: '金额', name: '金额', type: 2, usage: 'filter' };
  // Both filters are on 金额 and differ in the aggregate: without one the bound applies to single
  // rows, with sum it applies to whole groups. They travel among the measures, marked by their
  // usage.
  const filters = [
    ...(least === undefined ? [] : [{ ...filter, uuid: 'rows', conditions: above(least) }]),
    ...(leastSum === undefined ? [] : [{ ...filter, uuid: 'groups', aggregate: 'sum', conditions: above(leastSum) }]),
  ] as BoundField[];
  handler.updateData({ dimensions: placed, measures: [...measures, ...filters] }, data);
  // The step down needs the fields and rows that updateData has just set, so it can't come
  // earlier.
  if (top) handler.drillDown({ name: top.name, value });

  const drawn = drawnDimensions(handler);
  const shownMeasures = handler.bindMeasures.map((measure): TableField => handler.shownField(measure));
  const totals = [...names.map((name) => ({ TotalSelection: name })), { TotalSelection: '总合计' }];
  const whole = (across ? buildCrosstabsModel : buildGroupModel)({
    data: new FrameSource(handler, [...drawn, ...shownMeasures]),
    dimensions: drawn,
    measures: shownMeasures,
    chartConfig: { total: { totalEvent: totals, totalEventRow: totals, totalEventCol: totals } },
  });

  const { shown: table, left } = chance(2) ? filterInHeader(whole) : { shown: whole, left: whole.rows };
  const rowNames = names.slice(0, names.length - across);
  const leftOf = ({ dimensionTuple = [] }: { dimensionTuple?: readonly unknown[] }) =>
    dimensionTuple.map((own) => String(own ?? ''));
  const shownNames = new Set(left.map((row) => JSON.stringify(leftOf(row))));
  // Totals count the rows of these groups alone. A group that fails the bound on its sum, or whose
  // row a header filter has taken away, must be missing from every total as well.
  const groups = groupRows(rows, (row) => names.map((name) => nameIn(row, name)))
    .filter((own) => leastSum === undefined || figureOf(own, { field: '金额', aggregate: 'sum' })! > leastSum)
    .filter(([row]) => shownNames.has(JSON.stringify(rowNames.map((name) => nameIn(row!, name)))));
  // Fewer values than fields select a whole level, and an empty list matches every row, which is
  // how totals find theirs.
  const isIn = (row: Row, fields: readonly string[], values: readonly string[]) =>
    values.every((own, place) => nameIn(row, fields[place]!) === own);
  const inside = ([left, head]: readonly string[][]) =>
    groups.flat().filter((row) => isIn(row, rowNames, left!) && isIn(row, names.slice(rowNames.length), head!));
  const figureColumns = table.columns.filter(({ field, measure }) =>
    measures.some(({ uuid }) => uuid === (measure ?? field)!.uuid),
  );
  // The last part of a label is the measure. 华东 / 金额 gives 华东, while 合计 / 金额 and a plain 金额 give
  // no names.
  const headOf = ({ label }: { label: string }) =>
    label
      .split(' / ')
      .slice(0, -1)
      .filter((name) => name !== '合计');
  /** The cells of one level in the order of the table, down a column or along a row. */
  const line = (left: string[], head: string[]) => {
    // A level consists of the distinct beginnings as long as the cell's own names. For a cell of
    // 华东, the rows 华东 / 上海, 华东 / 厦门 and 华南 / 广州 give 华东 and 华南. Names are compared as JSON because
    // a Set tells arrays apart by identity, and it keeps their first order, which running sums
    // rely on.
    const [all, own] = direction === DOWN ? [table.rows.map(leftOf), left] : [figureColumns.map(headOf), head];
    const level = new Set(
      all.filter(({ length }) => length >= own.length).map((one) => JSON.stringify(one.slice(0, own.length))),
    );
    return Array.from(
      level,
      (one) => (direction === DOWN ? [JSON.parse(one), head] : [left, JSON.parse(one)]) as string[][],
    );
  };
  const expectedOf = (left: string[], head: string[], measure: BoundField): unknown => {
    const own = inside([left, head]);
    if (own.length === 0) return null;
    if (!measure.advancedCalculation) return figureOf(own, measure);
    // Places of the level without rows are left out: they have no figure to add.
    const cells = line(left, head).filter((cell) => inside(cell).length > 0);
    const sums = cells.map((cell) => figureOf(inside(cell), measure)!);
    // A cell of 30 in a level of 120 has a share of 25. If the level adds up to 0, the result is
    // that 0 and nothing is divided.
    if (calculation === SHARE) return sumUp(sums) && (100 * figureOf(own, measure)!) / sumUp(sums);
    // The cell itself is included: with sums of 10, 20 and 30, the second shows 30.
    const place = cells.findIndex((cell) => JSON.stringify(cell) === JSON.stringify([left, head]));
    return sumUp(sums.slice(0, place + 1));
  };
  return table.rows.flatMap((row) =>
    figureColumns.flatMap((column) => {
      const measure = measures.find(({ uuid }) => uuid === (column.measure ?? column.field)!.uuid)!;
      const [left, head, { value: shown }] = [leftOf(row), headOf(column), row.cell(column.index)];
      const expected = expectedOf(left, head, measure);
      // Shares are shown in whole percent.
      const isRight = isNear(shown, expected, measure.advancedCalculation && calculation === SHARE ? 0.51 : undefined);
      const settings = { names, calculation, direction, value, measures };
      return isRight
        ? []
        : `${[...left, '|', ...head]} ${measure.name}: ${shown} for ${expected} ${JSON.stringify(settings)}`;
    }),
  );
}

test('tables with any settings together show what a plain calculation gives', () => {
  const runs = Array.from({ length: 600 }, (_, run) => run + 1);
  expect(runs.flatMap(mistakesIn)).toEqual([]);
});
