import type { ConditionGroup } from './condition';
import type { DashboardConfig } from './dashboard';
import type { DatasheetColumn, ParamValues, SheetParam } from './data';
import type { FieldFormat, Id, Json, VisualEncodings, WarningRule } from './widget';

export type PageKind = 'component' | 'dashboard' | 'analysis_document'; // stored: never change these texts
/** The `setting` of a BI report that is an ad-hoc analysis. */
export interface AdHocSetting extends Json {
  analysis_mode: 'ad_hoc';
  version: number; // at least 2
  workspace: Json & { activePageId: string; pages: AdHocPage[] };
  data?: Json & { dataConfig?: AdHocDataSet[] };
}
export type AdHocPage = { id: string; name: string; hidden: boolean } & (
  | { pageKind: 'component'; config: ComponentPageConfig }
  | { pageKind: 'dashboard'; config: DashboardPageConfig }
  | { pageKind: 'analysis_document'; config: Json }
);
/** What the data picker gives, with the sheet's fields and parameters. */
export interface AdHocDataSet extends Json {
  id: Id;
  name: string;
  fields: DatasheetColumn[];
  params: SheetParam[];
}

/** A field on a shelf or channel: a copy of the sheet's column with what the author set. */
export interface ShelfField extends Partial<DatasheetColumn> {
  field: string;
  name: string; // its key: fields are told apart by `field` alone
  id?: Id;
  dataSetId?: string;
  aggregate?: string; // a name of `cellAggType`, or "none"
  aggregateConfigured?: boolean;
  role?: 'value' | 'partition';
  usage?: string;
  axis?: 1 | 2;
  sort?: 'asc' | 'desc';
  encodingRole?: 'measure' | 'dimension';
  format?: FieldFormat;
  conditions?: ConditionGroup[];
  warn?: WarningRule[];
  processbar?: Json;
  shape?: string;
  shapeRules?: Json[]; // tables
}
export interface ComponentQuery {
  rows: ShelfField[];
  columns: ShelfField[];
  measures: ShelfField[];
  filters: ShelfField[];
  drilldown: Record<string, ShelfField[]>; // by the key of the root, which is the first level
  sorts: Json[];
  encodings: VisualEncodings<ShelfField>;
}
export interface ComponentPageConfig {
  chartType: string;
  chartProperties: Record<string, Record<string, Json>>; // chart type, group, item
  componentStyle: Record<string, Json>; // group, item
  query: ComponentQuery;
  view: Json;
}
export type DeviceMode = 'pc' | 'mobile';
export interface DashboardPageConfig extends Json {
  version: number;
  defaultLinkageEnabled: boolean;
  deviceMode: DeviceMode;
  deviceConfigs: Record<DeviceMode, DashboardConfig>;
}
/** `extensions.adHocSource` of a widget that shows a component page. */
export interface AdHocSource {
  pageId: string;
  pageName: string;
  question?: string; // the text of its request, hashed
  dataSetId?: string; // which it asks
  columns?: Json; // their widths, where an author has dragged them on the dashboard
}

/** A component's query, resolved for one chart type. */
export interface AdHocChartBinding {
  error: string; // empty: it can be asked
  dataSetId: string;
  fieldNames: string[];
  dimensions: ShelfField[];
  measures: ShelfField[];
  filters: ShelfField[];
  partitionDimensions: ShelfField[];
  drilldown: Record<string, ShelfField[]>;
  encodings: VisualEncodings<ShelfField>;
  rawRows: boolean; // the answer holds single rows, and the chart groups them
}
export interface AnalysisFieldEntry {
  column_id: string;
  aggregate: number | null;
  filters?: unknown;
  logic?: unknown;
  complex_filters?: string | null;
}
export interface AdHocAnalysisRequest {
  row: number;
  start: 0;
  preview_row: number; // 0: all rows
  d_fields: AnalysisFieldEntry[];
  m_fields: AnalysisFieldEntry[];
  f_fields: AnalysisFieldEntry[];
  params?: ParamValues; // absent when there are none
}
