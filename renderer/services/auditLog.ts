/*
 * Reads the audit log a page at a time, with the page, its size and any further filters sent as
 * the query.
 */
import { http, type Query, YBI_BASE } from '../shell/core/service';

/** Who did what, where and with what result. */
export interface AuditEntry {
  username: string;
  create_time: string;
  org_id: string | number;
  module_path: string;
  action: string;
  result: string;
  note: string;
}

export const getAuditLog = (query: { p: number; count: number } & Query) =>
  http.records<{ results: AuditEntry[]; count: number }>(`${YBI_BASE}/audit_log/`, query);
