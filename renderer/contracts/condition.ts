import type { FieldType } from './widget';

export interface Condition {
  column?: string;
  type?: number | string;
  value?: unknown;
  data_type?: FieldType;
  /** 2: the date is named by its distance from today, in `date_dynamic_value`. */
  date_value_type?: number;
  date_type?: number;
  date_value?: string;
  date_dynamic_value?: string;
  /** The value is compared as it is, not read as a number first. */
  marks?: unknown;
  showName?: string;
  ignoreCase?: number;
  /** How the next condition of the group joins this one: 1 and, 2 or. */
  logic?: number;
}

export interface ConditionGroup {
  /** How this group joins the groups before it. */
  logic?: number;
  params: Condition[];
}
