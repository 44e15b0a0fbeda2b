import type { ConditionGroup } from './condition';
import type { DataSource, PenetrationConfig } from './dashboard';
import type { ParamsConfig, QueryParamValue, QueryPlan } from './query';
import type { Id, Json } from './widget';

export type CellValue = number | string | boolean | null | undefined;
export type TypeName = 'text' | 'string' | 'number' | 'date';
/** A range between folders; rows and columns from 0, both ends included. */
export interface Rect {
  sr: number;
  sc: number;
  er: number;
  ec: number;
}
/** The same as selections and stored groups write it. */
export interface CellArea {
  sri: number;
  sci: number;
  eri: number;
  eci: number;
}

// ---- cells
/** What a template says beyond what this client knows, each with the way to it. The designer stores it again. */
export type Others = readonly (readonly [way: readonly string[], value: unknown])[];
export type BorderSide = [style: 'none' | 'thin' | 'medium' | 'thick' | 'dashed' | 'dotted' | 'double', color: string];
export interface CellStyle {
  // never changed once a cell points to it
  font?: { name?: string; size?: number; bold?: boolean; italic?: boolean };
  color?: string;
  bgcolor?: string;
  align?: 'left' | 'center' | 'right';
  valign?: 'top' | 'middle' | 'bottom';
  indent?: number;
  textwrap?: boolean;
  wrapType?: number;
  strike?: boolean;
  underline?: boolean;
  border?: Partial<Record<'top' | 'right' | 'bottom' | 'left', BorderSide>>;
  format?: string | CellNumberFormat;
  others?: Others;
}
export interface CellNumberFormat {
  // codes: see the engine
  quantile?: number;
  multiplying?: number;
  decimal?: number;
  minus?: number;
  date?: string | { value: string };
  removePreText?: string;
  removeNextText?: string;
  addPreText?: string;
  addNextText?: string;
  replaceNullText?: string | { type: number; value: string };
}
export interface CellBinding {
  // of template cells
  source?: string;
  field?: string;
  value?: string; // value: "source.field"
  role?: 'dimension' | 'measure' | 'detail';
  aggregate?: string;
  sort?: 'asc' | 'desc';
  merge?: boolean;
  fieldType?: TypeName;
}
export interface BindObj {
  value: string;
  data_type: '1' | '2' | '3';
  source?: string;
  field?: string;
} // of finished cells: date, number, other
export type CellLink =
  | {
      type: 2 | 3;
      url: string;
      openType: number;
      linkName?: string;
      params: { key: string; type: number; value: string }[];
    } // 2 address, 3 sheet name
  | (PenetrationConfig & { type?: number; event?: string; linkName?: string });
export interface TreeCellMeta {
  type: 1 | 2;
  expand: number;
  isUnfold: boolean;
  icon: boolean;
  foldIcon: string;
  unfoldIcon: string;
  /** Of these icons; without them that of the text. */
  foldColor?: string;
  unfoldColor?: string;
} // 1 rows, 2 columns
export interface PictureWatermark {
  url: string;
  cell?: string; // its anchor, "B2"
  w?: number;
  h?: number;
  x?: number;
  y?: number;
  angle?: number;
  display?: Id;
  layer?: Id;
  opacity?: number;
}
export interface SheetCell {
  text?: string | number | boolean | null; // of a formula cell the formula, with its "="
  formula?: string;
  formulaBinding?: FormulaBinding;
  error?: string;
  cacheResult?: unknown; // value that paging wrote; wins over evaluation
  styleRef?: number;
  merge?: [extraRows: number, extraColumns: number]; // on the anchor only
  dataType?: TypeName;
  _formulaDataType?: boolean;
  valueType?: Id;
  element?: string; // the second: set by the formula; valueType 1 or "text", 2 "image", 3 "qrcode", 12 "barcode"
  barCodeType?: Id;
  codeType?: Id;
  scaleType?: Id; // picture: 1 stretched, 2 tiled, 3 cover, 4 fit
  imgUrlType?: Id; // what its author types in an unbound cell: 1 the data of the cell, otherwise the picture's address
  wrapType?: number; // 2 wrap, 3 shrink
  slash?: { isShow?: boolean; text?: string; type?: number; lineStyle?: Id; lineColor?: string }; // texts joined by "|"; 0 from the top left, 1 from the bottom left
  processBarWarn?: { isSplit?: boolean; mix: number; splitMix?: number };
  isGradient?: boolean;
  /** A bar in its author's colour, in shares of the cell's width. Bars grow from `zero`, and may fade away on one side. */
  bar?: { start: number; length: number; zero?: number; color: string; fades?: 'left' | 'right'; onlyBar?: boolean };
  /** The address of a small picture that stands before the text. */
  badge?: string;
  placeholder?: string;
  editable?: boolean; // false: locked in the fill-in mode
  type?: number;
  controlType?: 1 | 2;
  isChecked?: boolean;
  btnStyle?: Json;
  btnText?: string; // type 2 bound, 5 formula, 6 plain, 10 control: check box, button
  o_r?: number;
  o_c?: number;
  bindObj?: BindObj; // finished cells: row and column of the template, data field
  columnID?: string; // header of a table: the field that it names
  binding?: CellBinding | null;
  expandDown?: boolean;
  expandRight?: boolean;
  expansion?: string;
  rowSpan?: number;
  colSpan?: number; // template cells
  links?: CellLink[];
  PenetrateDict?: Record<string, CellValue>;
  tree?: TreeCellMeta;
  customIcon?: unknown;
  fold?: unknown;
  icon?: { icon: string; event: 'filter' | 'sort' }[];
  linkedDataCell?: { bindObj: BindObj; o_r: number; o_c: number };
  warn?: WarnRule[]; // in the template
  warnStyle?: Pick<WarnRule, 'act_on' | 'stylesConfig'>[]; // rules that held, from the older pipeline
  conditionalStyle?: CellStyle; // for information: `styleRef` has it
  waterMaskImageConfig?: PictureWatermark;
  others?: Others;
}
export interface FilterRecord {
  logic?: number;
  params: ConditionGroup[];
} // stored conditions may also name their type: "number"
export interface WarnRule {
  name?: string;
  filter?: FilterRecord;
  act_on?: number;
  stylesConfig?: CellStyle & { height?: number; width?: number };
  cond_str?: string;
  style_str?: string;
}

// ---- sheets
export interface RowRecord {
  cells: Record<number, SheetCell>;
  height?: number;
  hide?: boolean;
  auto?: boolean; // its author has asked for the height of its content
  others?: Others;
}
export interface ColumnRecord {
  width?: number;
  hide?: boolean;
  others?: Others;
} // 100 where none is set
/** What the engines hand out and the grid loads and saves: one record for each sheet tab. */
export type SpreadData = SheetRecord[];
export interface SheetRecord {
  name: string;
  _index?: number;
  settings?: Partial<SpreadsheetOptions>; // saved without its functions
  styles: CellStyle[];
  merges: string[];
  validations?: Json[]; // "A1:B2"
  conditionalFormats?: Json[]; // of a template: the engine has laid them over finished cells
  charts?: Record<string, { group?: string }>; // floating ones, by their id
  rows: { len: number; [row: number]: RowRecord };
  cols: { len: number; [column: number]: ColumnRecord };
  rowProvider?: RowProvider; // large sheets: `rows` may hold only `len`. Read, never written
  hide?: boolean; // it has no tab: only formulas of other sheets read it
  freeze?: string; // first cell that scrolls: "A3" has two frozen rows, "A1" none
  or?: Record<number, number>; // not of large sheets: their provider knows
  oc?: Record<number, number>; // shown row or column -> that of the template
  groupConfig?: GroupRange[];
  dataGroupConfig?: DataGroup[];
  _sheetPaging?: SheetPaging;
  columnsPaging?: ColumnsPaging;
  groupPagingRanges?: GroupPagingRange[];
  columnsReportConfig?: { enabled?: boolean; range: string | null; type: number; count: number }; // type 1 down, 2 across
  treeReportConfig?: {
    enabled?: boolean;
    group: string;
    icon: boolean;
    foldIcon: string;
    unfoldIcon: string;
    isUnfold: boolean;
    isHierarchyEmpty: boolean;
  };
  printOptions?: PrintOptions;
  printRepeat?: Json;
  printParams?: Json;
  workBookPrint?: Json;
  waterMask?: SheetWatermark;
  waterMaskImageConfig?: Record<string, PictureWatermark>; // by "row:column"
  sheetScale?: number;
  collapse?: unknown[];
  warnMap?: Json;
  error_msg?: string;
  penetrates?: Json;
  hyperlinks?: Json;
  comments?: Json;
  XAxle?: unknown[];
  ybi_vtotalDis?: number;
  ybi_htotalDis?: number;
  sheetPageBase?: { showConfig?: number[] }; // older pipeline: 0 headers, 1 tab bar
  // one of each for the whole report, carried by every sheet
  paramsConfig?: ParamsConfig | [];
  apiConfig?: { url?: string; key?: string; secret?: string };
  toolbarButtonList?: SheetToolbarButton[];
  dataConfig?: ReportDatasetEntry[];
  thirdDatasetConfig?: ReportDatasetEntry[];
  viewReportType?: number; // 0 ordinary, 1 columns, 2 tree
  showSheetTabs?: Id | null;
  pageProtection?: unknown;
  showRowCol?: unknown; // tabs show for 1 or a missing value
  __sheetConsumerView?: SheetReader;
  _exportName?: string;
  _sheetParams?: QueryParamValue[]; // paging, export, batch runs; never saved
}
export interface GroupRange extends CellArea {
  label: string;
  children?: GroupRange[];
  position?: string;
  noagg?: boolean;
  borderColor?: string;
  bgColor?: string;
} // "A1-C4"; position: stored "A1:C4" in place of the indexes
export interface DataGroup {
  name: string;
  id: number;
  group: { type: 1 | 2; manger: GroupRange[] }; // 1 aggregated, 2 list
  filter: FilterRecord | ConditionGroup[] | null;
  headerFilter?: ConditionGroup[][]; // the reader's own, for each column that is filtered; a row must pass all
  order: Json[];
  repeat: { isRepeat: boolean; repeatKey: string; repeatValue: string };
  header: { open: boolean; range?: string; columns: { column: string; type: number[] }[] }; // 1 filter, 2 sort
  joinConfig: { mainSource: string; joinType: string; relations: Json[] };
}
export interface RepeatRows {
  start: number;
  end: number;
  type?: number;
  enable?: boolean;
  checked?: boolean;
} // rows from 1, both included
export interface SheetPaging {
  type: 0 | 1 | 2 | 3 | 'perGroup' | 'preview';
  count?: Id;
  tailFill?: Id | boolean;
  fill?: boolean;
  inline?: boolean;
  targetGroup?: string;
  groupRange?: string;
  groupBy?: string;
  forceNewPage?: boolean;
  repeatRowHead?: RepeatRows;
  repeatRowFoot?: RepeatRows;
}
export interface ColumnsPaging {
  itemsPerColumn: number;
  subsequentItemsPerColumn?: number;
  startRow?: number;
  /** The rows of an item with the empty ones behind it. */
  blockRowStride: number;
  /** How many of these are empty. */
  itemGapRows?: number;
  repeatRowHead?: RepeatRows;
  repeatRowFoot?: RepeatRows;
}
export interface GroupPagingRange {
  label: string;
  range: string;
  startRow: number;
  endRow: number;
}
export interface PrintLength {
  value: Id;
  unitVal?: Id;
  unit?: Id;
} // 1 or none px, 2 inch, 3 cm
export interface PrintOptions {
  paper?: { type: Id; params?: { unit?: Id; width: Id; height: Id } };
  repeat?: { repeatRowHead?: Partial<RepeatRows>; repeatRowFoot?: Partial<RepeatRows> };
  params?: {
    direction?: Id;
    padding?: Partial<Record<'top' | 'bottom' | 'left' | 'right', PrintLength>>;
    paddingType?: Id;
    autoFill?: boolean;
    imgUrl?: string;
  }; // 1: landscape
  printEnhancer?: unknown;
}
export interface SheetWatermark {
  open: Id;
  text: string;
  fontsize: Id;
  color: string;
  offsetX: Id;
  offsetY: Id;
  rotate: Id;
  fontstyle: string[];
}
export interface SheetToolbarButton {
  type: number;
  id?: number;
  show?: boolean;
  showIcon?: boolean;
  showText?: boolean;
  text?: string;
  icon?: string;
  color?: string;
  exportHiddenColumns?: Id;
  exportFormulas?: Id;
  exportEmptySheets?: Id;
  exportFileName?: string;
  exportTypeSelect?: Id[]; // type 7
  isBatchExport?: boolean;
  exportParams?: Id[];
  isBatchPrint?: boolean;
  printParams?: Id[]; // types 7 and 6
  eventType?: number;
  reportId?: string;
  customUrl?: string;
  isOpen?: Id;
  task?: unknown; // type 8
}

// ---- formulas of finished cells
export type Reducer = 'SUM' | 'COUNT' | 'COUNTA' | 'AVG' | 'AVERAGE' | 'MIN' | 'MAX';
export type ValueHandle =
  | { kind: 'scalar'; address: { row: number; col: number } }
  | { kind: 'range'; range: Rect }
  | {
      kind: 'instanceSet';
      operatorId: string;
      operatorVersion: number;
      templateCellId: string;
      scopeId: string;
      groupIndex?: number;
      colKeyIndex?: number;
    }
  | { kind: 'invalid'; error: string };
export type FormulaReference = {
  token: string;
  templateRow: number;
  templateCol: number;
  endTemplateRow?: number;
  endTemplateCol?: number;
  sourceSpan?: { start: number; end: number };
  selector?: unknown; // offsets count the "="
} & (
  | { kind: 'literal'; value: CellValue }
  | { kind: 'scalar'; runtimeKey: string; runtimeRow?: number; runtimeCol?: number } // "12,3": row 12, column 3
  | { kind: 'set'; runtimeKeys: string[]; runtimeRanges?: Rect[]; scope?: string; segment?: string }
  | { kind: 'logicalSet'; handle: ValueHandle }
  | { kind: 'invalid'; error: string; message?: string }
);
export interface FormulaBinding {
  source: string;
  refs: FormulaReference[];
  directReducer?: { name: Reducer; handle: ValueHandle };
  diagnostics?: { code: string; message: string; severity: 'error' | 'warning' }[];
}

// ---- reading
export interface Walk {
  batchSize?: number;
  signal?: AbortSignal;
}
export interface CellBatch {
  range: Rect;
  cells: { row: number; col: number; cell: SheetCell }[];
}
/** One sheet, whether its rows are stored or made on demand. Formulas, paging, print and export read through it. */
export interface SheetReader {
  readonly rowCount: number;
  readonly colCount: number;
  getRow(row: number): RowRecord | undefined;
  getCell(row: number, column: number): SheetCell | undefined;
  getRowHeight(row: number): number;
  isRowHidden(row: number): boolean;
  iterateRange(range: Rect, options?: Walk): Iterable<CellBatch>;
  queryMerges(range: Rect): Rect[];
}
/** Row source of a large sheet. Readers test each optional member before they call it. */
export interface RowProvider {
  readonly rowCount: number;
  readonly colCount: number;
  readonly capabilities?: Record<string, boolean>;
  getRow(row: number): RowRecord | undefined;
  getTemplateRow(row: number): number;
  iterateRange(range: Rect, options?: Walk): Iterable<CellBatch>;
  rangeReduceIf(
    first: number,
    end: number,
    distance: number,
    defaultHeight: number,
  ): [next: number, top: number, height: number] | undefined;
  getCell?(row: number, column: number): SheetCell | undefined;
  isRowHidden?(row: number): boolean;
  getRowHeight?(row: number, defaultHeight: number): number | undefined;
  sumHeight?(first: number, end: number, defaultHeight: number): number | undefined;
  eachCachedRow?(visit: (row: number, record: RowRecord) => void): void;
  maxCell?(styles: CellStyle[]): [row: number, column: number];
  resolveReference?(reference: FormulaReference, scope?: unknown): ValueHandle;
  iterateValues?(handle: ValueHandle, options?: Walk): Iterable<CellValue>;
  reduce?(handle: ValueHandle, reducer: string): number;
  getCacheStats?(): Record<string, number>;
  fork?(): RowProvider;
  destroy(): void;
}

// ---- the workbook as its hosts see it
export interface ReportDatasetEntry extends DataSource {
  columns?: { name?: string; o_name?: string; data_type?: Id; axis_type?: Id; valid?: boolean }[]; // `o_name` where it differs
  __paramOptionNames?: string[];
}
export interface ReportDataset {
  name?: string;
  oname?: string;
  id?: Id;
  response_data?: Json[] | { columns?: unknown[]; data?: unknown[][]; rows?: unknown[][] };
  data?: unknown;
  isFailed?: boolean; // its rows didn't come, of which the user has heard
  isDenied?: boolean; // because he may not see them
}
export interface SpreadsheetOptions {
  // of the factory, and of every sheet
  onUpdateData?(datasets: ReportDatasetEntry[], params: QueryParamValue[], scene?: 'params'): Promise<ReportDataset[]>;
  view: { width(): number; height(): number };
  mode: string; // "read", "edit" (fill in), "print"; any other value designs
  showBottombar: boolean;
  showBottombarMenu: boolean;
  showEditSheetName: boolean;
  showPreviewToolbar: boolean;
  showToolbar: boolean;
  showSelect: boolean;
  isNoSelector: boolean;
  hideRowCol: boolean;
  showGrid: boolean;
  showFreeze: boolean;
  disableFreeze: boolean;
  renderArrow: boolean;
  renderFormularText: boolean;
  permissions?: { export: boolean; print: boolean }; // both when absent
  // lent by the page: the engine knows no server
  openAddress?(address: string, target?: string): void; // default: that of `renderer/platform`
  serverAddress?(address: string): string; // makes an address of the active server loadable
  queryPlans?(): Promise<QueryPlan[]>; // the reader's saved queries
  downloadFileName?: string;
  watermark?(): Element | null | undefined; // what the page has laid over the report; it comes to paper too
}

/** What a report has once, not for each of its sheets. */
export interface ReportSettings {
  datasets: ReportDatasetEntry[];
  paramsConfig?: ParamsConfig;
  toolbarButtonList?: SheetToolbarButton[];
  apiConfig?: SheetRecord['apiConfig'];
  viewReportType?: number;
  showSheetTabs?: Id | null;
  pageProtection?: unknown;
  showRowCol?: unknown; // stored with every sheet; each keeps its own until the author changes them
}
