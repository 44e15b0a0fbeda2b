/** Deleted resources, until they are restored or deleted for good. */
import type { Id } from '../contracts/widget';
import { http, type Query, service, YBI_BASE } from '../shell/core/service';

export interface RecycleBinEntry {
  id: Id;
  /** The name of what was deleted. */
  res_desc: string;
  res_type: string;
  /** Who made it. */
  user: string;
  /** Who deleted it. */
  operator: string;
  /** Both by id, where the server tells: several people may have one name. */
  user_id?: Id;
  operator_id?: Id;
  update_time: string;
}

type PageQuery = { p: number; count: number } & Query;

export interface RecycleBinApis {
  getList(query: PageQuery): Promise<{ results: RecycleBinEntry[]; count: number }>;
  hardDelete(data: { ids: Id[] }): Promise<unknown>;
  restore(data: { ids: Id[] }): Promise<unknown>;
  clear(): Promise<unknown>;
}

const BIN = `${YBI_BASE}/recycle_bin/`;
const PRIVATE = '?scope=private';

/** All that was deleted in the organisation. */
export const systemRecycleBin: RecycleBinApis = {
  getList: (query) => http.records(BIN, query),
  hardDelete: (data) => http.post(`${BIN}hard_delete_many/`, data),
  restore: (data) => http.post(`${BIN}restore_many/`, data),
  clear: () => service.post(`${BIN}clear/`),
};

/** What the user has deleted. */
export const privateRecycleBin: RecycleBinApis = {
  getList: (query) => http.records(`${BIN}private/`, query),
  hardDelete: (data) => http.post(`${BIN}hard_delete_many/${PRIVATE}`, data),
  restore: (data) => http.post(`${BIN}restore_many/${PRIVATE}`, data),
  clear: () => service.post(`${BIN}clear/${PRIVATE}`),
};
