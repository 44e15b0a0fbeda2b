import type { Id, Json } from './widget';

/** One input of a step, as the server describes it. Unknown members are kept. */
export interface FieldSchema {
  key: string;
  label?: string;
  type: string;
  required?: boolean;
  default?: unknown;
  widget?: { type?: string; props?: Json | null; readonly?: boolean; need_copy?: boolean };
  children?: FieldSchema[]; // values of an object; with type "list" a list of such objects
  choices?: unknown[] | Record<string, string>;
  dynamic_choices?: string;
  method_choices?: Record<string, string>;
  is_dynamic?: boolean;
  alters_dynamic_fields?: boolean; // the server works the dynamic fields out from these
  description?: string;
  help_text?: string; // markup
  node_id?: number; // in the quick configuration: the step that has this field
}
/** The result of a test: state 1 passed, 2 skipped, any other value failed. */
export interface Verification {
  state: number;
  output?: Json | Json[];
  selected_id?: Id;
  message?: string;
}
export interface FlowStep {
  id: number;
  label: string;
  description?: string;
  status: number; // 1001 while it is tested, on the page only
  api: string;
  action: string; // "erp@2.1", "read"; the api of a block contains one of BLOCK
  action_info: { api?: { image?: string; label?: string }; action?: { label?: string } };
  parent: number | null;
  steps?: { id: number; steps: FlowStep[] }[]; // the lists inside a loop, an if/else or a branch
  auth_id?: Id | null;
  meta?: Json;
  params?: Json;
  input_fields?: FieldSchema[];
  dynamic_fields?: FieldSchema[];
}
export const BLOCK = { loop: 'LoopAPI', branch: 'BranchAPI', variables: 'FlowVarAPI' } as const; // if/else: "BranchAPI" too
export interface FlowRecord {
  id: number;
  label: string;
  enable: boolean;
  nodes: FlowStep[];
  verify_data: Record<string, Verification>;
  summary?: { default_show_dag?: string | true; summary_fields?: SummaryField[] };
  retry_policy?: { delay?: string; max_delay?: string; max_retries?: number }; // "PT5M"
}
export interface SummaryField {
  index_field: string;
  node_id: Id;
  label: string;
  key?: string;
  rule?: string;
}
