import type { ConditionGroup } from '../../../contracts/condition';
import type { SortEntry } from '../draw/header';
import { fieldOf } from '../model/columns';
import type { TableModel, TableRow, TableSource } from '../model/contracts';
import { mergeDimensions, SpanIndex } from '../model/spans';
import { rowsOfTotal } from '../model/totals';
import { asGrouped, completeConditions, filterTest, quickTest } from './filter';
import { sortPositions } from './sort';

export interface Arrangement {
  sort: readonly SortEntry[];
  /** The header filters, by the keys of their columns. */
  filters?: ReadonlyMap<string, readonly ConditionGroup[]>;
  /** By the keys of columns the texts that may show. */
  chosen?: ReadonlyMap<string, ReadonlySet<string>>;
}

type RowTest = (row: number) => boolean;

/** Asks once for each value of a column, of which most stand in many rows. */
function textTest({ value, text }: TableSource, column: number, texts: ReadonlySet<string>): RowTest {
  const known = new Map<unknown, boolean>();
  return (row) => {
    const own = value(row, column);
    let isChosen = known.get(own);
    if (isChosen === undefined) {
      isChosen = texts.has(text(row, column));
      known.set(own, isChosen);
    }
    return isChosen;
  };
}

/** Whether a row is no total of others that are hidden: beside the rest of them it would pass for theirs. */
function holdsStill(rows: readonly TableRow[], row: number, passes: RowTest): boolean {
  if (rows[row]!.type !== 'total') return true;
  const [first, last] = rowsOfTotal(rows, rows[row]!);
  for (let part = first; part <= last; part++) {
    if (rows[part]!.type === 'data' && !passes(part)) return false;
  }
  return true;
}

/** The rows that pass all filters, in the order of the reader. Totals are rows like all others, as long as they hold. */
export function arrangeRows(model: TableModel, { sort, filters, chosen }: Arrangement): readonly TableRow[] {
  const { source } = model;
  const { dimensionColumnIndexes: grouped = [] } = model.meta;
  const tests = model.columns.flatMap((column, place): RowTest[] => {
    const asked = completeConditions(filters?.get(column.key) ?? []);
    const groups = grouped.includes(place) ? asGrouped(asked, column.field!) : asked;
    const quick = quickTest(fieldOf(column) ?? {});
    const texts = chosen?.get(column.key);
    const own = [...(groups.length > 0 ? [filterTest(groups)] : []), ...(quick ? [quick] : [])];
    return [
      ...own.map(
        (test): RowTest =>
          (row) =>
            test(source.value(row, column.index)),
      ),
      ...(texts ? [textTest(source, column.index, texts)] : []),
    ];
  });
  if (tests.length === 0 && sort.length === 0) return model.rows;
  const passes: RowTest = tests.length === 1 ? tests[0]! : (row) => tests.every((test) => test(row));
  const { rowCount } = source;
  const kept = new Int32Array(rowCount);
  let count = 0;
  const hasTotals = tests.length > 0 && model.type !== 'BaseTable';
  for (let row = 0; row < rowCount; row++) {
    if (passes(row) && (!hasTotals || holdsStill(model.rows, row, passes))) kept[count++] = row;
  }
  const positions = kept.subarray(0, count);
  sortPositions(positions, model, sort);
  // The rows are very many, and `Array.from` would take several times as long.
  const rows = new Array<TableRow>(count);
  for (let place = 0; place < count; place++) rows[place] = model.rows[positions[place]!]!;
  return rows;
}

/** A page of the arranged rows, or all of them, as a model of its own. Equal dimensions are merged within it. */
export function pageOf(
  model: TableModel,
  arranged: readonly TableRow[],
  { page, pageSize }: { page: number; pageSize?: number },
): TableModel {
  const size = Number(pageSize);
  const isPaged = Number.isFinite(size) && size > 0;
  const totalPages = isPaged ? Math.max(1, Math.ceil(arranged.length / size)) : 1;
  const currentPage = Math.max(1, Math.min(Math.trunc(Number(page)) || 1, totalPages));
  const rows = isPaged ? arranged.slice((currentPage - 1) * size, currentPage * size) : arranged;
  const { dimensionColumnIndexes } = model.meta;
  return Object.freeze({
    ...model,
    rows,
    spans: dimensionColumnIndexes
      ? new SpanIndex(mergeDimensions(rows, dimensionColumnIndexes), (row) => rows[row]?.label)
      : model.spans,
    meta: {
      ...model.meta,
      totalRows: arranged.length,
      currentPage,
      ...(isPaged && { pageSize: size }),
      totalPages,
    },
  });
}
