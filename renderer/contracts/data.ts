import type { FieldType, Id, Json } from './widget';

/** One column of a data sheet; `o_name` is its key in rows that are records. */
export interface DatasheetColumn {
  o_name: string;
  name: string;
  data_type: FieldType;
  valid: boolean;
  axis_type?: number; // 2 measure, else dimension
  produce_type?: number;
  note?: string;
  ai_aliases?: string[];
  formula?: string;
}
/** A parameter of a sheet; forms bind it to a field. Values travel beside the query, never inside its text. */
export interface SheetParam {
  key: string;
  name: string;
  value_type: 1 | 2;
  default: string;
  note: string; // one value, several joined by ","
  required?: boolean;
  column_id?: string;
  operator?: string;
}
export type ParamValues = { name: string; value: unknown }[];
export const SHEET = { sql: 1, workbook: 2, composite: 10, form: 11, http: 12, visual: 13 } as const;
export type SheetType = (typeof SHEET)[keyof typeof SHEET];

/** Where rows come from: what a preview sends, and what the sheet keeps as `source_config`. */
export type SheetSource =
  | { type: 'db'; data_source: Id; sql: string; params: SheetParam[] }
  | { type: 'excel'; file: Id; filename?: string; sheet_name: string; header: number; parse_script?: string }
  | { type: 'http_api'; connection_id: Id; request_config: Json; columns?: DatasheetColumn[] }
  | { type: 'form'; form: Id; params: SheetParam[] }
  | { type: 'merge'; source_sheets: Id[]; parse_script: string };
export type PreviewRequest = (SheetSource | { type: 'sheet' }) & {
  data_sheet?: Id;
  preview_rows: number;
  runtime_params?: ParamValues;
  rid?: string; // "sheet": the saved sheet itself
};
export interface PreviewAnswer {
  columns?: (string | DatasheetColumn)[];
  data?: (unknown[] | Json)[];
  sql?: string;
  http_meta?: Json;
  count?: number;
  total_count?: number;
  data_update_time?: string;
}

export interface DataAssetTable {
  id: Id;
  name: string;
  type: SheetType;
  folder?: Id;
  note?: string;
  columns: DatasheetColumn[];
  params?: SheetParam[];
  source_config?: SheetSource;
  preview_rows?: number;
  public?: boolean; // public: of the data centre
  ai_conversation_id?: Id | { id: Id };
  connect_mode?: 1 | 2;
  refresh_type?: number;
  refresh_interval?: number;
  refresh_time?: string; // "08:00,20:30"
  update_type?: number;
  pk_update_type?: number;
  primary_key?: string; // `o_name`s joined by ","
  processing_config?: { nodes: ProcessNode[]; output_columns?: DatasheetColumn[] };
  processing_columns?: DatasheetColumn[];
  processing_source?: Id;
  visual_config?: { nodes: VisualNode[]; groups: VisualGroup[] };
  create_time?: string;
  update_time?: string;
}
export interface ProcessNode {
  id: string;
  type: string;
  config: Json;
}
/** The steps of tables that are built step by step, as they are stored. */
export type StepCode =
  | 'add_columns'
  | 'aggregate_column'
  | 'assign_column'
  | 'condition_label'
  | 'deduplicate'
  | 'extract_time'
  | 'field_settings'
  | 'filter'
  | 'formula_column'
  | 'group_by'
  | 'left_join'
  | 'pivot'
  | 'sort'
  | 'split'
  | 'time_diff'
  | 'union'
  | 'unpivot';
export interface VisualNode {
  id: string;
  type: string;
  name: string;
  note: string;
  enabled?: boolean;
  group_id: string | null;
  config: Json;
}
export interface VisualGroup {
  id: string;
  name: string;
  node_ids: string[];
}
export interface Diagnostic {
  code: string;
  message: string;
  level?: 'error' | 'warning';
  fields?: string[];
  nodeId?: string;
  [detail: string]: unknown;
}

/** What the picker returns, and what a dashboard keeps of a dataset. */
export interface PickedData {
  id: Id;
  type: 5;
  source: 'table' | 'datasheet' | 'form';
  name: string;
  oname?: string;
  fields: [];
  params: [];
}
