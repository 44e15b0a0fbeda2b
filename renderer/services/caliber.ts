/** What indicators mean: definitions in folders, which may name one another. */
import type { Id } from '../contracts/widget';
import { sendImport } from '../shell/core/sendImport';
import { http, pathOf, type Query, searchedAt, service, YBI_BASE } from '../shell/core/service';

const CALIBER = `${YBI_BASE}/caliber`;

export interface TargetTable {
  table_id: Id;
  table_name?: string;
  alias?: string;
}

export interface CaliberItem {
  id: Id;
  indicator_name: string;
  /** References to others stand in it as "{{ref:id|name}}". */
  definition: string;
  description?: string;
  target_tables?: TargetTable[];
  aliases?: string[];
  folder?: Id;
  /** 1 ready, 2 processing, -1 failed, else pending. */
  embedding_status?: number;
  embedding_error?: string;
  create_time?: string;
  update_time?: string;
}

export interface CaliberFolder {
  id: Id;
  name: string;
  create_time?: string;
  update_time?: string;
  subs?: CaliberFolder[];
  subs_sort?: (string | number)[];
  caliber_items?: CaliberItem[];
}

/** The root folder with all below it. */
export const getCaliberFolders = () => http.records<CaliberFolder>(`${CALIBER}/folder/`);
/**
 * The folder is posted to the address that getCaliberFolders reads, and `listedAt` names that same
 * address, so the tree is where the new folder shows up. The tests need this call to yield an id
 * even when the server answers with no content, and to send no second POST after a lost answer.
 */
export const createCaliberFolder = (folder: { name: string; parent: Id }) =>
  http.post<CaliberFolder>(`${CALIBER}/folder/`, folder, { listedAt: `${CALIBER}/folder/` });
export const updateCaliberFolder = (id: Id, folder: { name: string }) =>
  http.patch<CaliberFolder>(CALIBER + pathOf`/folder/${id}/`, folder);
export const deleteCaliberFolder = (id: Id) => http.delete(CALIBER + pathOf`/folder/${id}/`);

export const getCaliberItems = (query: Query) =>
  http.records<{ results: CaliberItem[]; count: number }>(`${CALIBER}/item/`, query);

/** The pages say themselves that a save has failed. */
const quiet = { skipErrorMessage: true };
/**
 * A new indicator has no id of its own yet. A change names the id in the path instead, and its
 * body may be any part of the record.
 */
export type CaliberRecord = Omit<CaliberItem, 'id'>;
export const createCaliberItem = (item: CaliberRecord) =>
  service.post<CaliberItem>(`${CALIBER}/item/`, item, { ...quiet, listedAt: searchedAt(`${CALIBER}/item/`) });
export const updateCaliberItem = (id: Id, item: Partial<CaliberRecord>) =>
  service.patch<CaliberItem>(CALIBER + pathOf`/item/${id}/`, item, quiet);
export const deleteCaliberItem = (id: Id) => http.delete(CALIBER + pathOf`/item/${id}/`);

export interface CaliberTemplate {
  id: Id;
  indicator_name: string;
  description?: string;
  definition?: string;
}

export const getCaliberTemplates = () =>
  http.records<{ category: string; items: CaliberTemplate[] }[]>(`${CALIBER}/template/`);

export interface FailedImport {
  indicator_name?: string;
  reason?: string;
}

/**
 * Reads the folder tree, whose folders carry their `caliber_items`. Both imports hand it to
 * sendImport unstarted, beside the import itself. When the answer to an import is lost, the tests
 * expect the message to name the indicator that was added, which the lost answer can't supply.
 */
const listQuietly = () => service.get(`${CALIBER}/folder/`, quiet);

export const importCaliberTemplates = (choice: { items: { category: string; id: Id }[]; folder: Id }) =>
  sendImport(
    () =>
      service.post<{ created_count?: number; failed?: FailedImport[] }>(`${CALIBER}/template/import/`, choice, quiet),
    listQuietly,
  );

/**
 * The counts and the list may be absent, and importCalibers may resolve to undefined altogether,
 * so callers need defaults such as `result?.created_count ?? 0`.
 */
export interface ImportResult {
  created_count?: number;
  updated_count?: number;
  skipped_count?: number;
  failed?: FailedImport[];
}

/** Parts: "files", "conflict_strategy", "folder". */
export const importCalibers = (form: FormData) =>
  sendImport(() => service.post<ImportResult | undefined>(`${CALIBER}/import/`, form, quiet), listQuietly);
