/** Pipelines that extract resources, such as tables, out of a connection: a draft, its versions, and what runs of them. */
import type { Id, Json } from './widget';

export type Environment = 'test' | 'production';

/**
 * The id means nothing without its kind, which says whether it belongs to a datasource or to an
 * external connection.
 */
export interface ConnectionRef {
  kind: 'datasource' | 'external_connection';
  id: Id;
}

/**
 * The words differ from those of ConnectionRef: a database is 'db' in `source_type` here but
 * 'datasource' in `kind` there, so one can't be copied into the other.
 */
export interface PipelineSource {
  /** Differs within a pipeline. */
  source_key: string;
  resource: string;
  source_type?: 'db' | 'external_connection';
  /**
   * No choice may be stored as '' here but as null in the next field, and either may be missing,
   * so test for all of these.
   */
  datasource_id?: Id | '';
  external_connection_id?: Id | null;
  resource_kind?: string;
  catalog?: string;
  schema?: string;
  table?: string;
  /** Of the schema that was loaded last. */
  schema_hash?: string;
  selected_fields?: string[];
  extraction_mode?: string;
  filter_config?: Json;
  pagination_config?: Json;
  ods?: Json;
  /** False pauses it. */
  enabled?: boolean;
}

/** Empty while the pipeline runs only by hand. */
export interface PipelineSchedule {
  mode?: string;
  frequency?: string;
  /** "08:00" */
  time?: string;
  /** 1 is Monday. */
  weekday?: number;
  interval_minutes?: number;
}

export interface PipelineRecord {
  id: Id;
  name: string;
  description?: string;
  connection_ref?: ConnectionRef;
  /**
   * The sources exist only in the draft, while the connection may stand both here and on the
   * record itself.
   */
  draft_config?: Json & { connection_ref?: ConnectionRef; sources?: PipelineSource[] };
  schedule_config?: PipelineSchedule;
  enabled?: boolean;
  status?: string;
  update_time?: string;
}

export interface PipelineVersion {
  id: Id;
  pipeline_definition: Id;
  number?: number;
  status: string;
  created_by?: string;
  create_time?: string;
}

export interface PipelineDeployment {
  id?: Id;
  environment: Environment;
  pipeline_definition: Id;
  active_version?: Id | null;
  update_time?: string;
}

/**
 * Names its pipeline in `task_id`, where versions, deployments, states, results and assets use
 * `pipeline_definition`.
 */
export interface PipelineRun {
  id: Id;
  /** The pipeline's id. */
  task_id: Id;
  environment?: Environment;
  status: string;
  pipeline_version?: Id;
  rows?: number;
  started_at?: string;
  finished_at?: string;
  error?: string;
}

export interface RunStage {
  id: Id;
  name: string;
  status: string;
  rows?: number;
  started_at?: string;
  finished_at?: string;
}

export interface RunEvent {
  id: Id;
  time?: string;
  level?: string;
  message: string;
}

/**
 * Since `source_key` differs only within one pipeline, matching a state to its source takes
 * `pipeline_definition` as well, and the environment tells test from production.
 */
export interface SourceState {
  id: Id;
  environment: Environment;
  pipeline_definition?: Id;
  pipeline_version?: Id;
  source_key?: string;
  resource?: string;
  last_error?: string;
  last_successful_batch_id?: Id;
  last_run_at?: string;
}

export interface QualityResult {
  id: Id;
  pipeline_definition?: Id;
  rule: string;
  resource?: string;
  status: string;
  /** Of the checked rows, from 0 to 100. */
  score?: number;
  checked_at?: string;
}

export interface DataAsset {
  id: Id;
  pipeline_definition?: Id;
  name: string;
  layer?: string;
  status?: string;
  rows?: number;
  tags?: string[];
  update_time?: string;
}

/**
 * These five fields have the same names and types in PipelineSource, which also needs a
 * `source_key`.
 */
export interface DiscoveredResource {
  resource: string;
  resource_kind?: string;
  catalog?: string;
  schema?: string;
  table?: string;
}

export interface ResourceSchema {
  schema_hash?: string;
  fields?: { name: string; type?: string }[];
}
