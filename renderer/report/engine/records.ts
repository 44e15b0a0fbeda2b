import type { ConditionGroup } from '../../contracts/condition';
import type { Expansion, GroupFilter, TemplateBinding, TemplateGroup } from '../../contracts/reportTemplate';
import type { CellStyle, CellValue, FormulaBinding, Rect, SheetCell, TreeCellMeta } from '../../contracts/sheet';
import type { Id, Json } from '../../contracts/widget';
import type { JoinModel } from './read/model';
export interface ExpandedCell
  extends Pick<SheetCell, 'dataType' | 'wrapType' | 'valueType' | 'element' | 'slash' | 'warn' | 'links'> {
  row: number;
  col: number;
  templateRow: number;
  templateCol: number;
  styleIndex?: number;
  text?: CellValue;
  value?: CellValue;
  formula?: string;
  formulaBinding?: FormulaBinding;
  binding?: TemplateBinding;
  dataSlice?: Readonly<DataSlice>;
  penetrateContext?: Readonly<Record<string, CellValue>>;
  groupScope?: GroupScope;
  context?: { groupScope?: GroupScope; parentKey?: CellValue[]; rowKey?: CellValue[]; colKey?: CellValue[] };
  barcodeType?: Id;
  indent?: number;
  tree?: TreeCellMeta;
  warnStyle?: CellStyle;
  conditionalStyle?: CellStyle;
  lineage?: {
    runtimeRow: number;
    runtimeCol: number;
    templateCellId: string;
    templateRow: number;
    templateCol: number;
    regionId?: string;
    operatorId?: string;
    scopeId?: string;
  };
}
export type DataSlice = { rowKey?: CellValue[]; colKey?: CellValue[]; parentKey?: CellValue[] } & {
  [field: string]: CellValue | CellValue[];
};
export interface GroupScope {
  kind: 'detail' | 'groupFooter' | 'grandTotal';
  parentKey?: CellValue[];
  rowKey?: CellValue[];
  colKey?: CellValue[];
  detailTemplateRows?: number[];
  dimensionCols?: number[];
  parentKeyCols?: number[];
}
/** By the cells' keys ("12,3"): a `Map`, or `GridCells`. */
export interface CellMap {
  readonly size: number;
  get(key: string): ExpandedCell | undefined;
  has(key: string): boolean;
  set(key: string, cell: ExpandedCell): unknown;
  entries(): Iterable<[string, ExpandedCell]>;
  values(): Iterable<ExpandedCell>;
}

export interface ExpandedGrid {
  cells: CellMap;
  rowCount: number;
  colCount: number;
  merges: Rect[];
}

/** A bound cell of the template. */
export interface FieldRef {
  source: string;
  field: string;
  row: number;
  col: number;
  expansion?: Expansion;
  sort?: 'asc' | 'desc';
  merge?: boolean;
  aggregate?: string;
  /** The cell spans others. */
  hasSpan?: boolean;
}

/** A part of the template that data fill, and how it is laid out. */
export interface RegionPlan {
  range: Rect | null;
  label?: string;
  layout: 'expand' | 'blockRepeat' | 'groupRepeat' | 'columns';
  /** Its main data source; empty when nothing in it is bound. */
  sourceId: string;
  noAggregate: boolean;
  dimensions: FieldRef[];
  measures: FieldRef[];
  details: FieldRef[];
  /** What its rows are sorted by, where that is not its own dimensions. */
  order?: FieldRef[];
  formulaCells: { row: number; col: number; formula: string; expansion?: Expansion }[];
  join?: JoinModel;
  sort?: TemplateGroup['sort'];
  filter?: GroupFilter;
  /** The reader's own filter. A row must pass both. */
  headerFilter?: ConditionGroup[];
  repeatKey?: string;
  repeatValue?: string;
  tree?: Json;
  columns?: Json;
  children?: RegionPlan[];
  isImplicitList?: boolean;
}
