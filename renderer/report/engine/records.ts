import type { ConditionGroup } from '../../contracts/condition';
import type { Expansion, GroupFilter, TemplateBinding, TemplateGroup } from '../../contracts/reportTemplate';
import type {
  CellStyle,
  CellValue,
  FormulaBinding,
  GroupPagingRange,
  Rect,
  SheetCell,
  TreeCellMeta,
} from '../../contracts/sheet';
import type { Id, Json } from '../../contracts/widget';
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
export type CellMap = Pick<Map<string, ExpandedCell>, 'get' | 'set' | 'has' | 'size' | 'entries' | 'values'>; // a Map, or GridCells
export interface ExpandedGrid {
  cells: CellMap;
  virtualSegments: VirtualSegment[];
  rowCount: number;
  colCount: number;
  merges: Rect[];
}
export interface VirtualSegment {
  // further members by kind
  type: string;
  startRow: number;
  rowCount: number;
  colCount: number;
  regionId?: string;
  operatorId?: string;
  scopeId?: string;
  plan: RegionPlan;
  dataRows: readonly DataRow[];
  compactIndexBytes?: number;
}
export type DataRow = Readonly<Record<string, CellValue>>; // a record or a view over a list row
export interface FieldRef {
  source: string;
  field: string;
  row: number;
  col: number;
  expansion?: Expansion;
  sort?: 'asc' | 'desc';
  merge?: boolean;
  aggregate?: string;
  hasSpan?: boolean;
}
export interface RegionPlan {
  range: Rect | null;
  layout: 'expand' | 'blockRepeat' | 'groupRepeat' | 'columns';
  sourceId: string;
  noAggregate: boolean;
  dimensions: FieldRef[];
  measures: FieldRef[];
  details: FieldRef[];
  formulaCells: { row: number; col: number; formula: string; expansion?: Expansion }[];
  join?: TemplateGroup['join'];
  sort?: TemplateGroup['sort'];
  filter?: GroupFilter;
  headerFilter?: ConditionGroup[];
  repeatKey?: string;
  repeatValue?: string;
  tree?: Json;
  columns?: Json;
  children?: RegionPlan[];
  requiresDimensionIndex?: boolean;
}
export interface AggregationResult {
  plan: RegionPlan;
  aggregatedDf: { toArray(): DataRow[] };
  rowKeys: CellValue[][];
  colKeys: CellValue[][];
  sourceRows: DataRow[]; // joined, filtered, sorted, not yet grouped: what subtotals aggregate
}
export interface RegionExpansionResult {
  nextRow: number;
  colCount: number;
  coordEntries: [templateRow: number, outputRow: number][];
  virtualSegments: VirtualSegment[];
  dimensionMerges: Rect[];
  extraMerges: Rect[];
  consumedTemplateMerges: Set<string>;
  hiddenCols: number[];
  groupPagingRanges: GroupPagingRange[];
}
