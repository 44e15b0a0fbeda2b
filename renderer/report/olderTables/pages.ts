import { normalizeShow } from '../../dashboard/records/headerTree';
import type { TableCell, TableModel, TableRow } from '../../dashboard/table/model/contracts';
import { pageOf } from '../../dashboard/table/view/page';
import { recordOf } from '../../kernel/records';
import { plainRow, TOTAL } from './totals';

export const [BY_ROWS, BY_COLUMNS, BY_GROUPS] = [1, 2, 3] as const;
/** A size beyond this one means "all rows", and fills no page. */
const MOST_FILLED = 10_000;
const EMPTY: TableCell = { value: null, text: '', style: {} };

/** A page of a table. */
export interface TablePage {
  model: TableModel;
  /** Which columns stand on other pages. */
  isHidden?(column: number): boolean;
}

export interface TablePages {
  total: number;
  /** Rows of a page, where all have as many. */
  size?: number;
  /** Of the whole table, without the total of a detail table. */
  rowCount: number;
  /** From 1 on. */
  page(number: number): TablePage;
}

interface PagesRequest {
  /** The table as its reader has sorted and filtered it. */
  model: TableModel;
  /** The settings of a dashboard's table. */
  basic: Record<string, unknown>;
  widths(): readonly number[];
  view: number;
}

/** The pages of a table: of so many rows, of the columns that fit into the view, or one for each group. */
export function pagesOf({ model, basic, widths, view }: PagesRequest): TablePages {
  const { rows } = model;
  const { show, type = BY_ROWS, tailFill, pagination } = recordOf(basic.pagination);
  const kind = normalizeShow(show, false) ? Number(type) : 0;
  const size = Math.trunc(Number(recordOf(pagination).size));
  // The total of a detail table stands below the last page, and never on one of its own.
  const hasTotal = rows.at(-1)?.key === TOTAL;
  const counted = hasTotal ? rows.slice(0, -1) : rows;
  const rowCount = counted.length;
  const cut = (own: readonly TableRow[], isLast: boolean): TablePage => ({
    model: pageOf({ ...model, rows: hasTotal && isLast ? [...own, rows.at(-1)!] : own }, { page: 1 }),
  });
  if (kind === BY_ROWS && size > 0) {
    const total = Math.max(1, Math.ceil(rowCount / size));
    const fills = normalizeShow(tailFill, false);
    return {
      total,
      size,
      rowCount,
      page: (number) => {
        const own = counted.slice((number - 1) * size, number * size);
        const missing = fills && size <= MOST_FILLED ? size - own.length : 0;
        const empty = Array.from({ length: missing }, (_, place) => plainRow(model, `empty:${place}`, () => EMPTY));
        return cut([...own, ...empty], number === total);
      },
    };
  }
  const groups = kind === BY_GROUPS ? groupsOf(model, counted) : [];
  if (groups.length > 0) {
    const page = (number: number) => cut(groups[number - 1]!, number === groups.length);
    return { total: groups.length, rowCount, page };
  }
  const whole = cut(counted, true);
  if (kind !== BY_COLUMNS) return { total: 1, rowCount, page: () => whole };
  const places = columnPages(widths(), (column) => model.columns[column]!.isNumber, view);
  return {
    total: Math.max(1, ...places),
    rowCount,
    page: (number) => ({ ...whole, isHidden: (column) => places[column] !== 0 && places[column] !== number }),
  };
}

/** The rows by the values of the first dimension. A grand total stands on the last page. */
function groupsOf({ columns, source }: TableModel, rows: readonly TableRow[]): TableRow[][] {
  const first = columns.find(({ kind }) => kind === 'dimension' || kind === 'row-dimension');
  if (!first) return [];
  const groups = new Map<unknown, TableRow[]>();
  const whole: TableRow[] = [];
  for (const row of rows) {
    const value = source.value(row.position, first.index);
    const known = row.isGrandTotal ? whole : groups.get(value);
    if (known) known.push(row);
    else groups.set(value, [row]);
  }
  const pages = [...groups.values()];
  pages.at(-1)?.push(...whole);
  return pages;
}

/** The page of each column, as many whole ones as fit beside those that stand on all (0). */
export function columnPages(widths: readonly number[], isOnAll: (column: number) => boolean, view: number): number[] {
  const fixed = widths.reduce((sum, width, column) => sum + (isOnAll(column) ? width : 0), 0);
  let page = 1;
  let taken = fixed;
  return widths.map((width, column) => {
    if (isOnAll(column)) return 0;
    if (taken > fixed && taken + width > view) {
      page++;
      taken = fixed;
    }
    taken += width;
    return page;
  });
}
