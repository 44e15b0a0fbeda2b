/** What scripts of pages hand to `lmtable`. */
import type { ConditionGroup } from '../../contracts/condition';
import type { CellValue, SpreadsheetOptions } from '../../contracts/sheet';
import type { Id, Json } from '../../contracts/widget';
import type {
  TableField as DashboardField,
  TableColumn,
  TableModel,
  TableRow,
} from '../../dashboard/table/model/contracts';
import type { TableTokens } from '../../dashboard/table/theme/tokens';

/** 1 detail, 2 grouped, 3 cross. */
export type TableKind = 1 | 2 | 3;
export type OlderTableOptions = Partial<SpreadsheetOptions> & {
  type?: TableKind;
  /** False: columns keep their width in any view. */
  adaptive?: boolean;
  /** Of all rows, where the definition sets no height. */
  row?: { height?: number };
};

export interface TableRows {
  columns: string[];
  data: unknown[][];
}

/** A field with what matters where readers fill in a table. */
export type TableField = DashboardField & {
  /** 1 puts numbers below 0 in parentheses. */
  format?: { minus?: Id };
  /** False locks its cells. */
  editable?: boolean;
  /** What may stand in its cells: readers choose from a list. */
  validator?: { type: 'list'; values: CellValue[] };
};

export interface TableBinding {
  indexs: TableField[];
  columns: TableField[];
}

/** `column` is the name of a dimension, "总合计行" or "总合计列". */
export type TotalLook = Json & { column: string };

export interface Carousel {
  open?: boolean;
  /** 1 without a pause, 2 row by row, 3 page by page. */
  scrollType?: Id;
  speed?: Id;
  interval?: Id;
  pageSpeed?: Id;
  mouseHover?: boolean;
}

/** What has the same name in the settings of dashboard tables passes unchanged. */
export interface TableDefinition {
  basic?: Json & {
    pagination?: { show?: boolean; type?: Id; size?: Id; tailFill?: unknown };
    scrollbar?: boolean;
    numberColumns?: boolean;
    total?: boolean;
    filter?: boolean;
    sort?: boolean;
    widthType?: Id;
    widthCols?: Record<number, Id>;
    customWidth?: { columns: 'all' | string[]; width: Id }[];
  };
  head?: Json;
  body?: Json;
  total?: { row?: TotalLook[]; col?: TotalLook[]; aggs?: Record<string, Id> };
  /** Rules for warnings, each of the field that its first condition names. */
  warn?: Json[];
  carousel?: Carousel;
  /** They leave out rows before anything is counted. */
  filters?: { params: ConditionGroup[] }[];
}

/** How a model is written into a sheet. */
export interface TableLook {
  tokens: TableTokens;
  widths: readonly number[];
  /** Of the rows below the header; a list where their texts decide. */
  heights: number | Float64Array;
  /** Nothing where the texts of the header decide. */
  headerHeight?: number;
  /** How many columns stay in place. */
  frozenColumns: number;
  /** Icons in the headers of fields, in this order. */
  icons: readonly ('filter' | 'sort')[];
  /** Whether readers fill in the table. */
  isForm: boolean;
  /** What a cell says in place of its own text: what a reader has typed, or of a total what that comes to. */
  typed?(row: TableRow, column: TableColumn): CellValue;
}

export type { TableModel };
