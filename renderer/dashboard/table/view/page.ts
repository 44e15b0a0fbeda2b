import { comparesPeriods, isCalculated } from '../../../charts/core/data/advanced';
import type { ConditionGroup } from '../../../contracts/condition';
import type { SortEntry } from '../draw/header';
import { fieldOf } from '../model/columns';
import type { RowTest, TableColumn, TableModel, TableRow, TableSource } from '../model/contracts';
import { mergeDimensions, SpanIndex } from '../model/spans';
import { askedOf, filterTest, quickTest } from './filter';
import { sortPositions } from './sort';

export interface Arrangement {
  sort: readonly SortEntry[];
  /** The header filters, by the keys of their columns. */
  filters?: ReadonlyMap<string, readonly ConditionGroup[]>;
  /** By the keys of columns the texts that may show. */
  chosen?: ReadonlyMap<string, ReadonlySet<string>>;
  /** The values by which the reader sorts and filters, where he has filled in others. */
  valuesOf?(model: TableModel): TableSource;
}

/** Asks once for each value of a column, of which most stand in many rows. */
function textTest(column: number, texts: ReadonlySet<string>): RowTest {
  const known = new Map<unknown, boolean>();
  return ({ value, text }, row) => {
    const own = value(row, column);
    let isChosen = known.get(own);
    if (isChosen === undefined) {
      isChosen = texts.has(text(row, column));
      known.set(own, isChosen);
    }
    return isChosen;
  };
}

/** The filters of a column. */
function testsOf(model: TableModel, column: TableColumn, { filters, chosen }: Arrangement): RowTest[] {
  const groups = askedOf(model, column, filters?.get(column.key));
  const quick = quickTest(fieldOf(column) ?? {});
  const texts = chosen?.get(column.key);
  const own = [...(groups.length > 0 ? [filterTest(groups)] : []), ...(quick ? [quick] : [])];
  return [
    ...own.map(
      (test): RowTest =>
        ({ value }, row) =>
          test(value(row, column.index)),
    ),
    ...(texts ? [textTest(column.index, texts)] : []),
  ];
}

/**
 * The rows that pass all filters, in the order of the reader. Filters are meant for rows: totals show as long as one of theirs
 * does, and count what is left. So do folded groups, where something in them is filtered away by its name, and shares, ranks
 * and running totals, but for the filters on these themselves, which would no longer hold for what they let through.
 */
export function arrange(model: TableModel, arrangement: Arrangement): TableModel {
  const { dimensionColumnIndexes: grouped = [] } = model.meta;
  const [names, amounts, calculated]: [RowTest[], RowTest[], RowTest[]] = [[], [], []];
  for (const column of model.columns) {
    const measure = fieldOf(column);
    const tests = grouped.includes(column.index) ? names : measure && isCalculated(measure) ? calculated : amounts;
    tests.push(...testsOf(model, column, arrangement));
  }
  if (names.length + amounts.length + calculated.length + arrangement.sort.length === 0) return model;
  const valuesOf = (one: TableModel) => arrangement.valuesOf?.(one) ?? one.source;
  const narrowed = (before: TableModel, tests: readonly RowTest[], isFixed = comparesPeriods): TableModel =>
    tests.length > 0 ? before.only!(allOf(tests), isFixed, valuesOf(before)) : before;
  const left = model.only ? narrowed(narrowed(narrowed(model, names), amounts), calculated, isCalculated) : model;
  const values = valuesOf(left);
  const positions = model.only
    ? Int32Array.from(left.rows, ({ position }) => position)
    : positionsOf(values, allOf([...amounts, ...calculated]));
  sortPositions(positions, { ...left, source: values }, arrangement.sort);
  return { ...left, rows: rowsAt(left, positions) };
}

function allOf(tests: readonly RowTest[]): RowTest {
  return tests.length === 1 ? tests[0]! : (values, row) => tests.every((test) => test(values, row));
}

function positionsOf(values: TableSource, passes: RowTest): Int32Array {
  const kept = new Int32Array(values.rowCount);
  let count = 0;
  for (let row = 0; row < values.rowCount; row++) if (passes(values, row)) kept[count++] = row;
  return kept.subarray(0, count);
}

function rowsAt({ rows, source }: TableModel, positions: Int32Array): TableRow[] {
  const byPosition = rows.length === source.rowCount ? rows : new Array<TableRow>(source.rowCount);
  if (byPosition !== rows) for (const row of rows) (byPosition as TableRow[])[row.position] = row;
  // The rows are very many, and `Array.from` would take several times as long.
  const found = new Array<TableRow>(positions.length);
  for (let place = 0; place < positions.length; place++) found[place] = byPosition[positions[place]!]!;
  return found;
}

/** A page of the arranged table, or all of it. Equal dimensions are merged within it. */
export function pageOf(model: TableModel, { page, pageSize }: { page: number; pageSize?: number }): TableModel {
  const size = Number(pageSize);
  const isPaged = Number.isFinite(size) && size > 0;
  const totalPages = isPaged ? Math.max(1, Math.ceil(model.rows.length / size)) : 1;
  const currentPage = Math.max(1, Math.min(Math.trunc(Number(page)) || 1, totalPages));
  const rows = isPaged ? model.rows.slice((currentPage - 1) * size, currentPage * size) : model.rows;
  const { dimensionColumnIndexes } = model.meta;
  return Object.freeze({
    ...model,
    rows,
    spans: dimensionColumnIndexes
      ? new SpanIndex(mergeDimensions(rows, dimensionColumnIndexes), (row) => rows[row]?.label)
      : model.spans,
    meta: {
      ...model.meta,
      totalRows: model.rows.length,
      currentPage,
      ...(isPaged && { pageSize: size }),
      totalPages,
    },
  });
}
