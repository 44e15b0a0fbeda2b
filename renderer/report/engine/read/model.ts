import type {
  ColumnsReport,
  ConditionalFormat,
  TemplateCell as StoredCell,
  TemplateGroup,
  TemplateSheet,
  TemplateStyle,
  TreeReport,
} from '../../../contracts/reportTemplate';
import type { Rect, SheetPaging } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';

/** A template as the reader hands it on: complete, checked, and a copy that the stages may keep. */
export interface ReportModel {
  version: string;
  name?: string;
  parameters?: Json[];
  sheets: SheetModel[];
}

/** `expansion` tells how the cell grows; the two flags of stored cells are gone. */
export type TemplateCell = Omit<StoredCell, 'expandDown' | 'expandRight'>;

export interface ModelRow {
  index: number;
  cells: TemplateCell[];
  height?: number;
  hide?: boolean;
}

export interface DataSourceModel {
  name: string;
  sourceRef: string;
  id?: string;
  /** What the dataset is called, where cells know it by another name. */
  displayName?: string;
  sourceType?: string;
  fields?: Json[];
}

export interface JoinModel {
  mainSource: string;
  joinType?: string;
  relations: { source?: string; joinType?: string; on?: KeyPair; onFields?: KeyPair[] }[];
}

export interface KeyPair {
  local: string;
  foreign: string;
}

export interface GroupModel extends Omit<TemplateGroup, 'header' | 'join' | 'children' | 'bgColor' | 'borderColor'> {
  join?: JoinModel;
  children?: GroupModel[];
}

export interface SheetModel {
  name: string;
  rows: ModelRow[];
  styles: TemplateStyle[];
  groups: GroupModel[];
  merges: string[];
  columns: NonNullable<TemplateSheet['columns']>;
  dataSources: DataSourceModel[];
  conditionalFormats: (Omit<ConditionalFormat, 'range'> & { range: Rect })[];
  validations: Json[];
  columnsReport?: ColumnsReport;
  treeReport?: TreeReport;
  paging?: SheetPaging;
  print?: Json;
  pageLayoutContext?: Json;
  defaultRowHeight?: number;
  defaultColWidth?: number;
  /** The definitions of the report's query parameters, the same list in every sheet. */
  parameters?: Json[];
  /** 0 ordinary, 1 columns, 2 tree. The report says it, not the sheet. */
  viewReportType?: number | string;
}
