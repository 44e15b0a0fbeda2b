/** Jobs that move data by themselves: imports into the warehouse, schedules of them, and messages. */
import type { FieldType, Id, Json } from './widget';

/** What all jobs have in common. When they run, `kernel/schedule` tells. */
export interface Job {
  id: Id;
  name: string;
  note?: string;
  activate?: boolean;
  refresh_type: number;
  refresh_time?: string | string[];
  refresh_interval?: number;
  refresh_cron?: string;
  /** 1 running, 2 waiting; else nothing is under way. */
  status?: number;
  /** "0" or "成功", "-1" or "失败"; other texts stand for themselves. */
  last_result?: string | number;
  last_execute_time?: string;
  execute_count?: number;
}

export const ETL = { sql: 1, workbook: 2, http: 3, code: 4, application: 5, sqlToWorkbook: 21 } as const;

/** A column of an import: `o_name` is its source, `name` the column of the warehouse table, empty for none. */
export interface EtlColumn {
  o_name: string;
  name: string;
  /** 4 is a whole number. */
  data_type: FieldType | 4;
  /** 4 marks an extended column, which carries a value of its own into every row. */
  produce_type?: number;
  /** 1 a fixed value, 2 one that is entered at each run. */
  default_type?: 1 | 2;
  default_value?: string;
  value?: string;
  setting?: ExtendedSetting;
}

export interface ExtendedSetting {
  /** 1 typed, 2 chosen, 3 a date. */
  data_style: 1 | 2 | 3;
  /** A data sheet, or "sys_user". */
  associated_datatable?: Id;
  associated_data?: string;
  promptBox?: string;
}

export interface JobParam {
  key: string;
  name: string;
  value_type: 1 | 2;
  default: string;
}

export interface EtlTaskRecord extends Job {
  /** A code of `ETL`. */
  type: number;
  app_type?: number;
  app?: Id;
  app_params?: Json;
  data_source?: Id;
  etl_db?: Id;
  sql_model?: { sql: string; params: JobParam[]; tested?: boolean };
  excels?: WorkbookSource;
  custom_config?: { code_file?: Id; code_file_name?: string; sampleLine?: number };
  columns?: EtlColumn[];
  /** 0 makes the table, 1 takes one that is there. */
  sheet_type?: 0 | 1;
  sheet_name?: string;
  /** 0 replaces all rows, 1 those that agree in some columns, 2 by the key; `primary_key` names these columns. */
  update_type?: 0 | 1 | 2;
  primary_key?: string;
  adv_config?: { pre_sql?: string; post_sql?: string };
  /** 1 runs within the schedule `schedule_task_name`, 10 is a schedule itself. */
  mode?: number;
  schedule_task_name?: string;
  /** Of a schedule: the JSON text of its `TaskSequence`. */
  schedule_config?: string | TaskSequence;
}

export interface TaskSequence {
  order: Id[];
  /** Minutes between two tasks. */
  interval: number;
}

export interface WorkbookSource {
  file_path?: Id;
  filename?: string;
  sheet_name?: string;
  header_line?: number;
  /** The letter of the first column. */
  start_line?: string;
  reshape?: boolean;
  transposition?: boolean;
  /** The columns that stay when the others become rows. */
  cToR?: string[];
  field_filter?: boolean;
  filter_config_data?: unknown;
}

/** One run of an import, a schedule or a message. */
export interface JobLog {
  id: Id;
  task?: Id;
  task_name: string;
  task_type?: number;
  start_time: string;
  end_time?: string;
  /** In seconds. */
  duration?: number;
  count?: number;
  /** 0 by itself, 1 by hand. */
  type: number;
  /** -1 failed, 0 succeeded, 1 running, 2 waiting. */
  status: number;
  note?: string;
}

/** 1 e-mail, 3 WeCom, 4 DingTalk, 5 Feishu. */
export interface PushTaskRecord extends Job {
  type: number;
  user?: string;
  email_from?: Id;
  email_to?: string[];
  email_cc?: string[];
  email_bcc?: string[];
  app?: Id;
  receivers?: { users: Receiver[]; departments: Receiver[] };
  /** With the values to fill in as the server reads them; `kernel/valueTokens` has their words. */
  title?: string;
  content?: string;
  data_sheet?: Id;
  params?: { name: string; value: string }[];
}

export interface Receiver {
  id: Id;
  name: string;
}
