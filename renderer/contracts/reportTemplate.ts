/*
 * Describes a report template and the raw dataset rows that go with it, as types only, so nothing
 * here checks a stored template at run time. A report holds sheets, and a sheet holds rows of
 * cells beside its own lists of styles, groups and data sources. The parts refer to each other by
 * number or name: a cell has a `styleRef`, and a binding names its source and field. Cells borrow
 * many of their fields from the finished sheet's cell, so a change there reaches the template too.
 */
import type { ConditionGroup } from './condition';
import type {
  CellBinding,
  CellStyle,
  CellValue,
  FilterRecord,
  Rect,
  RepeatRows,
  SheetCell,
  SheetPaging,
  SheetToolbarButton,
} from './sheet';
import type { Id, Json } from './widget';
/**
 * The four words cover the combinations of the two flags `expandDown` and `expandRight`.
 */
export type Expansion = 'none' | 'down' | 'right' | 'both';
export interface ReportV2Config {
  version: '2.0';
  name?: string;
  sheets: TemplateSheet[];
  parameters?: unknown;
  apiConfig?: { url: string; key: string; secret: string };
  toolbarButtonList?: SheetToolbarButton[];
  viewReportType?: number | string;
  showSheetTabs?: number;
}
export interface TemplateSheet {
  name: string;
  rows?: TemplateRow[];
  styles?: TemplateStyle[];
  merges?: string[];
  groups?: TemplateGroup[];
  dataSources?: {
    name?: string;
    id?: string;
    sourceRef?: string;
    sourceType?: string;
    displayName?: string;
    fields?: Json[];
  }[];
  columns?: { index: number; width?: number; hide?: boolean }[];
  conditionalFormats?: ConditionalFormat[];
  validations?: Json[];
  columnsReport?: ColumnsReport;
  treeReport?: TreeReport;
  paging?: SheetPaging;
  print?: Json;
  pageLayoutContext?: Json;
  freeze?: string;
  defaultRowHeight?: number;
  defaultColWidth?: number;
  pageProtection?: unknown;
  showRowCol?: unknown;
  /**
   * Because of this signature a misspelled setting still compiles and reads as unknown, so the
   * compiler won't catch it.
   */
  [kept: string]: unknown; // settings that only the grid reads travel unchanged
}
interface ReportStyle {
  enabled?: boolean;
  targetGroup?: string;
  group?: string;
  range?: string | null;
  [older: string]: unknown;
}
export interface ColumnsReport extends ReportStyle {
  count?: Id;
  direction?: 'down' | 'right';
  itemGapRows?: number;
  itemGapCols?: number;
  repeatRowHead?: RepeatRows;
  repeatRowFoot?: RepeatRows;
}
export interface TreeReport extends ReportStyle {
  idField?: string;
  parentField?: string;
  indentSize?: number;
  showIcon?: boolean;
  defaultExpanded?: boolean;
  includeEmpty?: boolean;
  foldIcon?: string;
  unfoldIcon?: string;
}
export interface TemplateRow {
  index: number;
  cells: TemplateCell[];
  height?: number;
  hide?: boolean;
  auto?: boolean;
}
/**
 * Picked by name, so these keep the types that SheetCell gives them. What differs is declared in
 * TemplateCell itself, such as `barcodeType`, which SheetCell spells `barCodeType`.
 */
type AsInSheet =
  | 'placeholder'
  | 'editable'
  | 'scaleType'
  | 'imgUrlType'
  | 'codeType'
  | 'waterMaskImageConfig'
  | 'type'
  | 'controlType'
  | 'isChecked'
  | 'btnStyle'
  | 'btnText'
  | 'formula'
  | 'styleRef'
  | 'dataType'
  | 'expandDown'
  | 'expandRight'
  | 'rowSpan'
  | 'colSpan'
  | 'wrapType'
  | 'valueType'
  | 'element'
  | 'slash'
  | 'warn'
  | 'links';
export interface TemplateCell extends Pick<SheetCell, AsInSheet> {
  // a stored cell has the two flags, a parsed one `expansion`
  col: number;
  text?: CellValue;
  binding?: TemplateBinding;
  expansion?: Expansion;
  barcodeType?: Id;
  collapsible?: boolean;
}
/**
 * Makes source, field and role mandatory, which CellBinding leaves optional, so a plain
 * CellBinding must be checked before it can serve as one.
 */
export interface TemplateBinding extends CellBinding {
  source: string;
  field: string;
  role: 'dimension' | 'measure' | 'detail';
}
export interface TemplateGroup {
  range?: string;
  label?: string;
  noAggregate?: boolean;
  children?: TemplateGroup[];
  sort?: { field: string; direction: 'asc' | 'desc' }[];
  filter?: GroupFilter;
  headerFilter?: ConditionGroup[][]; // the reader's own, for each column that is filtered; a row must pass all
  repeat?: { isRepeat?: boolean; repeatKey?: string; repeatValue?: string };
  join?: { mainSource: string; joinType?: string; relations: JoinRelation[] };
  header?: { open?: boolean; range?: string; columns?: { column: string; type: number[] }[] };
  bgColor?: string;
  borderColor?: string;
}
export interface KeyPair {
  local: string;
  foreign: string;
}
/**
 * The keys may come as one pair in `on` or as several in `onFields`, and both are optional.
 */
export interface JoinRelation {
  source?: string;
  targetSource?: string;
  joinType?: string;
  on?: KeyPair;
  onFields?: KeyPair[];
  fields?: { sourceField: string; targetField: string }[];
}
export interface SimpleCondition {
  field: string;
  operator: string;
  value?: unknown;
}
/**
 * No tag tells these shapes apart. Array.isArray separates lists from single objects, but a list
 * may hold ConditionGroups or SimpleConditions, as may `params`, so the elements need a look too.
 */
export type GroupFilter =
  FilterRecord | ConditionGroup[] | { logic?: number; params: SimpleCondition[] } | SimpleCondition[] | SimpleCondition;
export interface ConditionalFormat {
  /**
   * As a Rect, "A1:B2" is sr 0, sc 0, er 1, ec 1.
   */
  range: string | Rect;
  rules: { condition: string; values?: CellValue[]; style: CellStyle }[];
}
/**
 * Names differ from those of CellStyle: `font.family` is `font.name` there, `fill.color` is
 * `bgcolor`, and `strikethrough` is `strike`. Only `format` has the same type in both.
 */
export interface TemplateStyle {
  font?: {
    family?: string;
    size?: number;
    bold?: boolean;
    italic?: boolean;
    underline?: boolean;
    strikethrough?: boolean;
    color?: string;
  };
  fill?: { color?: string };
  alignment?: { horizontal?: string; vertical?: string; wrap?: boolean; indent?: number };
  format?: CellStyle['format'];
  border?: Partial<Record<'top' | 'right' | 'bottom' | 'left', string | { style?: string; color?: string }>>;
}
/**
 * Rows are either objects keyed by column, or one object that names the columns once and keeps
 * bare values in `data`. Test for the array first, since only the second form has `columnarRows`.
 */
export type RawRows = Record<string, CellValue>[] | { columnarRows: true; columns: string[]; data: CellValue[][] };
export type RawData = Record<string, RawRows>; // by dataset name
