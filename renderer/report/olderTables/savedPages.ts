import type { ColumnRecord, GroupPagingRange, SheetCell, SheetPaging } from '../../contracts/sheet';
import { normalizeShow } from '../../dashboard/records/headerTree';
import { type PlainRecord, recordOf } from '../../kernel/records';
import { DataProxy } from '../grid/model/DataProxy';
import { copySheetData } from '../grid/reader';
import type { LineRecords } from '../grid/store/LineState';
import { SheetPager } from '../output/toolbar/paging/SheetPager';
import type { TableField } from './contracts';
import { BY_COLUMNS, BY_GROUPS, BY_ROWS, columnPages } from './pages';

/** A sheet with all its rows and columns, and with what was typed on its pages. */
export interface WholeSheet {
  data: DataProxy;
  /** Ends it, where it was made for the asking. */
  end?(): void;
}

/** The pages of a sheet that a script has loaded. */
export interface SavedPages {
  readonly total: number;
  /** Below the header, on all pages together. */
  readonly rowCount: number;
  /** In a view of another size there are others. */
  readonly fitsView?: boolean;
  show(page: number): void;
  /** After an edit. Answers whether formulas of the page may show something else. */
  recompute?(): boolean;
  whole(): WholeSheet;
  destroy(): void;
}

interface PagesRequest {
  /** The settings of a dashboard's table. */
  basic: PlainRecord;
  /** The room for columns. */
  view: number;
  dimensions: readonly TableField[];
}

/** Nothing for a sheet that shows as a whole. Its frozen rows stand on every page. */
export function pageSheet(data: DataProxy, { basic, view, dimensions }: PagesRequest): SavedPages | undefined {
  const { show, type = BY_ROWS, tailFill, pagination } = recordOf(basic.pagination);
  const kind = normalizeShow(show, false) ? Number(type) : 0;
  const [end] = data.freeze;
  const repeatRowHead = { start: 1, end, enable: end > 0 };
  if (data._sheetPaging) return rowPages(data, data._sheetPaging);
  if (kind === BY_COLUMNS) return new ColumnPages(data, view);
  if (kind === BY_GROUPS) {
    const ranges = groupRanges(data, dimensions);
    return ranges.length > 0
      ? rowPages(data, { type: BY_GROUPS, targetGroup: GROUP, repeatRowHead }, ranges)
      : undefined;
  }
  if (kind !== BY_ROWS) return undefined;
  const count = Math.trunc(Number(recordOf(pagination).size)) + end;
  return rowPages(data, { type: BY_ROWS, count, tailFill: normalizeShow(tailFill, false), repeatRowHead });
}

/** How its pages are made is no part of the sheet. */
function rowPages(data: DataProxy, paging: SheetPaging, ranges = data.groupPagingRanges): SavedPages | undefined {
  const { _sheetPaging, groupPagingRanges, freeze } = data;
  Object.assign(data, { _sheetPaging: paging, groupPagingRanges: ranges });
  const pager = SheetPager.of(data);
  for (const one of [data, ...(pager ? [pager.whole] : [])]) Object.assign(one, { _sheetPaging, groupPagingRanges });
  if (!pager) return undefined;
  return {
    total: pager.total,
    rowCount: pager.whole.rows.len - freeze[0],
    show: (page) => pager.show(page),
    recompute: () => pager.recompute(),
    whole: () => {
      pager.takeBack();
      return { data: pager.whole };
    },
    destroy: () => pager.destroy(),
  };
}

const GROUP = 'GROUP';
/** What the cells of row numbers are bound to. */
const ROW_NUMBERS = 'number-column';
const OF_DIMENSIONS = 1;

/** The field of a cell, where the sheet tells it. */
const fieldIn = (cell: SheetCell | null) => cell?.bindObj?.value ?? cell?.columnID;

function isOfDimension(cell: SheetCell | null, dimensions: readonly TableField[]): boolean {
  const { AxisType } = recordOf(cell?.bindObj);
  if (AxisType !== undefined) return Number(AxisType) === OF_DIMENSIONS;
  return dimensions.some(({ uuid }) => uuid === fieldIn(cell));
}

/** The column of the first dimension: headers name their fields, or all cells do. Where none does, it is the first one. */
function firstDimension(data: DataProxy, dimensions: readonly TableField[]): number {
  const [top] = data.freeze;
  const columns = Array.from({ length: data.cols.len }, (_, column) =>
    [data.getCell(top, column), data.getCell(top - 1, column)].filter((cell) => fieldIn(cell) !== undefined),
  );
  if (columns.every((cells) => cells.length === 0)) return 0;
  return columns.findIndex((cells) => cells.some((cell) => isOfDimension(cell, dimensions)));
}

/** The rows of each value of the first dimension. Merged ones name it once, and a total stays with what it sums up. */
function groupRanges(data: DataProxy, dimensions: readonly TableField[]): GroupPagingRange[] {
  const [top] = data.freeze;
  const column = firstDimension(data, dimensions);
  if (column < 0) return [];
  const isBound = data.getCell(top, column)?.bindObj !== undefined;
  const ranges: GroupPagingRange[] = [];
  let last: unknown;
  for (let row = top; row < data.rows.len; row++) {
    const cell = data.getCell(row, column);
    const text = cell?.text ?? '';
    const group = ranges.at(-1);
    if (group && (text === '' || text === last || (isBound && !cell?.bindObj))) {
      group.endRow = row;
    } else {
      ranges.push({ label: GROUP, range: GROUP, startRow: row, endRow: row });
      last = text;
    }
  }
  return ranges;
}

/** Shows some of the columns at a time, with all rows. */
class ColumnPages implements SavedPages {
  readonly fitsView = true;
  readonly total: number;
  readonly rowCount: number;
  /** The columns as the sheet has them, and their widths then. */
  #own: LineRecords<ColumnRecord>;
  readonly #widths: readonly number[];
  readonly #pages: readonly number[];

  constructor(
    private readonly data: DataProxy,
    view: number,
  ) {
    const { cols, rows, freeze } = data;
    this.#own = cols.getData();
    this.#widths = Array.from({ length: cols.len }, (_, column) => cols.getWidth(column));
    const isNumbers = (column: number) => data.getCell(freeze[0], column)?.bindObj?.value === ROW_NUMBERS;
    this.#pages = columnPages(this.#widths, isNumbers, view);
    this.total = Math.max(1, ...this.#pages);
    this.rowCount = rows.len - freeze[0];
  }

  show(page: number): void {
    this.#keepDragged();
    const cols = { ...this.#own };
    for (const [column, own] of this.#pages.entries()) {
      if (own !== 0 && own !== page) cols[column] = { ...cols[column], hide: true };
    }
    this.data.setData({ cols });
  }

  #keepDragged(): void {
    const { cols } = this.data;
    for (const [column, before] of this.#widths.entries()) {
      const width = cols.getWidth(column);
      if (!cols.isHide(column) && width !== before) {
        this.#own = { ...this.#own, [column]: { ...this.#own[column], width } };
      }
    }
  }

  whole(): WholeSheet {
    this.#keepDragged();
    const { _index, settings, spreadsheet } = this.data;
    const data = copySheetData(this.data, (name, record) =>
      new DataProxy(name, _index, settings, spreadsheet).setData({ ...record, cols: this.#own }),
    );
    return { data, end: () => data.destroy() };
  }

  /** The sheet has all of its columns again. */
  destroy(): void {
    this.#keepDragged();
    this.data.setData({ cols: this.#own });
  }
}
