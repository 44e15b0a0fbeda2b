import type { FieldType, Id } from './widget';
export type PrincipalType = 'user' | 'department' | 'role';
export type TargetKey = `${'folder' | 'resource'}:${string}`; // the one name of a target: map key, row key, tree key
export interface ConditionParam {
  column: string;
  cname?: string;
  data_type: FieldType;
  type: number; // operator: the codes of renderer/kernel/conditions
  value_type?: 1 | 2; // 1 a fixed value, 2 an attribute of the user who reads
  value: unknown;
  logic?: 1 | 2; // and, or
}
export interface RuleGroup {
  logic?: 1 | 2;
  params: ConditionParam[];
} // not the `ConditionGroup` of contracts/condition.ts
export interface RowPermissionRule extends RuleGroup {
  children?: RuleGroup[];
}
export interface ColumnEntry {
  /** The column's name in its source. Older entries name it in other ways. */
  o_name?: string;
  masking_rule: Id | null;
}
export interface GrantRecord {
  [code: string]: unknown; // "allow" or "deny"; in a save null takes it away
  row_permissions?: RowPermissionRule | null;
  col_permissions?: ColumnEntry[] | null;
}
export interface ExplicitPermission {
  id: Id;
  principal_type: PrincipalType;
  principal_id: Id;
  target_type: 'folder' | 'resource';
  instance_id: Id;
  permissions: GrantRecord;
}
/** What a reader may see of a data sheet: rows that any of the rules shows, and the listed columns; null means all. */
export interface SheetRights {
  rows: RowPermissionRule[] | null;
  columns: ColumnEntry[] | null;
}

export type FormOperation = 'see' | 'add' | 'edit' | 'delete' | 'import' | 'export';
/** What a principal may do with the records of a form; it is saved as the form's whole grant. */
export interface FormRights {
  operations: FormOperation[];
  scope: 'all' | 'department' | 'own'; // whose records
  fields: Record<string, 'edit' | 'read' | 'hidden'>; // by key; without an entry as the container says, else "edit"
}
