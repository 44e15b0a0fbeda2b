import type { DatasheetColumn, Diagnostic, ProcessNode } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import type zh from '../../locales/zh/pages/dataApplication.json';

export type Row = Json;

/** A step of the chain while it is being edited. */
export interface PipelineNode extends ProcessNode {
  /** "submitted" once the user has confirmed the settings. */
  configStatus?: 'editing' | 'submitted';
  /** "unknown" since something before it changed. */
  validationStatus?: 'unknown' | 'invalid';
  /** "completed" when it took part in the last preview of the server. */
  executionStatus?: 'idle' | 'completed';
}

export interface ProcessResult {
  data: Row[];
  fields: DatasheetColumn[];
  diagnostics: Diagnostic[];
}

/** The codes of the steps, as they are stored. */
export type ProcessCode = 'select_fields' | 'order_fields' | 'cast_fields' | 'expand_columns' | 'self_loop';

/** One kind of step, without a page: the sample server runs the same rules. */
export interface ProcessKind {
  code: ProcessCode;
  labelKey: keyof typeof zh;
  fallback: string;
  defaults(fields: readonly DatasheetColumn[]): Json;
  check(config: Json, fields: readonly DatasheetColumn[]): Diagnostic[];
  /** `isSample`: the rows are not the whole sheet, so what seems to be missing may come further down. */
  run(rows: readonly Row[], fields: readonly DatasheetColumn[], config: Json, isSample: boolean): ProcessResult;
}

type ProblemCode = keyof typeof zh.processingProblems;

export const error = (code: ProblemCode, message: string, details: object = {}): Diagnostic => ({
  level: 'error',
  code,
  message,
  ...details,
});

export const warning = (code: ProblemCode, message: string, details: object = {}): Diagnostic => ({
  ...error(code, message, details),
  level: 'warning',
});

/** A list of field keys in settings of any origin. */
export const keysIn = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);

export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

export const fieldNamed = (fields: readonly DatasheetColumn[], key: string): DatasheetColumn | undefined =>
  fields.find(({ o_name }) => o_name === key);

/** Of these keys those that no field has. */
export const missingKeys = (fields: readonly DatasheetColumn[], keys: readonly string[]): string[] =>
  keys.filter((key) => !fieldNamed(fields, key));
