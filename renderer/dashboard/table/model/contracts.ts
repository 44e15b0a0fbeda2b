/** A table in memory, as its kinds build it, its reader arranges it, and page and files show it. */
import type { BoundField, Json } from '../../../contracts/widget';
import type { LabelSpan, SpanIndex } from './spans';

/** What a kind reads: raw values for sorting, filters, rules, sums and export; texts only for cells that are made. */
export interface TableSource {
  readonly rowCount: number;
  readonly columns: readonly string[];
  value(row: number, column: number): unknown;
  text(row: number, column: number): string;
}

export type TableType = 'BaseTable' | 'GroupTable' | 'Crosstabs';
export type ColumnKind = 'number' | 'dimension' | 'measure' | 'row-dimension' | 'pivot-value' | 'pivot-total';
export type Alignment = 'left' | 'center' | 'right';
/** Of a grouped table "group"; a cross table folds its rows and its columns. */
export type BranchAxis = 'group' | 'row' | 'column';

/** A bound field with what authors set of tables alone. */
export type TableField = BoundField & {
  show?: unknown;
  shape?: unknown;
  shapeColor?: unknown;
  shapeRules?: unknown;
  /** A filter that the author set; readers have theirs in the header. */
  filter?: { open?: boolean; type?: number | string; compareType?: number | string; value?: unknown };
};

export interface TableColumn {
  /** Stays the same as long as the field is bound. */
  readonly key: string;
  readonly label: string;
  /** None for row numbers and for the values of a cross table, which have a `measure`. */
  readonly field?: TableField;
  readonly kind: ColumnKind;
  /** Counts the rows. */
  readonly isNumber: boolean;
  readonly frozen: boolean;
  /** Where the source has its values. */
  readonly sourceIndex: number;
  readonly index: number;
  readonly measure?: TableField;
  readonly measureIndex?: number;
  /** Which combinations across the top it counts, the last one excluded. */
  readonly across?: { readonly start: number; readonly end: number };
  readonly totalEvent?: TotalSetting;
}

export interface CellStyle {
  textAlign?: Alignment;
  backgroundColor?: string;
  color?: string;
  fontFamily?: string;
  fontSize?: string;
  fontWeight?: string | number;
  fontStyle?: string;
  textDecoration?: string;
  borderColor?: string;
  borderStyle?: string;
  /** On all sides; without it the cell has the lines of the table. */
  borderWidth?: string;
  cursor?: string;
}

export interface CellShape {
  shape: string;
  /** Empty: that of the text. */
  color: string;
}

/** A bar behind the text of a cell; places in percent of the cell's width. */
export interface CellProgress {
  startPercent: number;
  percent: number;
  /** Where the bars of the column grow from. */
  basePercent: number;
  color: string;
  trackColor: string;
  height: number;
  radius: number;
  opacity: number;
  onlyBar: boolean;
}

export interface TableCell {
  /** As the dataset has it. */
  value: unknown;
  text: string;
  style: Readonly<CellStyle>;
  shape?: CellShape;
  progress?: CellProgress;
  /** How a rule writes the text: units, decimals, prefix, indent, a picture. */
  writing?: Json;
  /** The branch that a button in the cell folds. */
  branchKey?: string;
  branchAxis?: BranchAxis;
  isExpanded?: boolean;
}

/** A row is small: its cells are made each time somebody reads them. */
export interface TableRow {
  /** Where the model has it, before anybody sorts or filters. */
  readonly position: number;
  readonly key: string;
  readonly type: 'data' | 'total';
  /** The record of the dataset, or of a total the first one that it counts. */
  readonly source: unknown;
  readonly cells: TableCell[];
  cell(column: number): TableCell;
  readonly sourceIndex?: number;
  /** The values of its dimensions; of a total those of its group. */
  readonly dimensionTuple?: readonly unknown[];
  /** The dimension whose groups a total sums up; below 0 all rows. */
  readonly totalScopeLevel?: number;
  readonly isGrandTotal?: boolean;
  /** The folded group that it stands for, and the level of that. */
  readonly groupKey?: string;
  readonly level?: number;
  /** Of a total: the dimensions that its name covers. */
  readonly label?: LabelSpan;
}

/** A button in the header that folds a branch, or all of an axis. */
export interface HeaderBranch {
  axis: BranchAxis;
  key?: string;
  isExpanded: boolean;
}

export interface HeaderCell {
  key: string;
  text: string;
  /** The column that it heads; none for a group of them. */
  columnKey?: string;
  rowSpan: number;
  colSpan: number;
  branches?: readonly HeaderBranch[];
}

export interface TableMeta {
  sourceRowCount?: number;
  /** By dimension level the column that shows it, -1 for none. Equal values below each other become one cell there. */
  dimensionColumnIndexes?: readonly number[];
  /** The branches that can be folded. */
  expandableKeys?: Partial<Record<BranchAxis, readonly string[]>>;
  totalRows?: number;
  currentPage?: number;
  pageSize?: number;
  totalPages?: number;
}

export interface TableModel {
  readonly type: TableType;
  readonly columns: readonly TableColumn[];
  readonly rows: readonly TableRow[];
  readonly headerRows: readonly (readonly HeaderCell[])[];
  readonly frozenColumnCount: number;
  /** Raw values by the position of a row, without making its cells. */
  readonly source: TableSource;
  /** The merged cells of the body. */
  readonly spans: SpanIndex;
  readonly meta: TableMeta;
  /**
   * The table with some of its data rows alone, which keep their positions and numbers; nothing where no row counts others.
   * Totals, shares and running totals are those of the rows left. Fixed measures stay as they are in each row, and totals
   * that have lost one have no value there. `values` has what readers have filled in.
   */
  only?(passes: RowTest, isFixed: (measure: TableField) => boolean, values: TableSource): TableModel;
}

/** A filter, by the values that a source has for a row. What stands in folded groups is asked for itself. */
export type RowTest = (values: TableSource, row: number) => boolean;

/** A total row or column as the author sets it. */
export interface TotalSetting {
  TotalName?: string;
  TotalSelection?: unknown;
  /** "top", and for columns "left", come before what they sum up. */
  TotalPosition?: string;
  backgroundColor?: unknown;
  textAlign?: string;
  textStyle?: Json;
}
