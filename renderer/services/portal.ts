/** The data portal: what the organisation has published for its people. */
import type { Id } from '../contracts/widget';
import { http, YBI_BASE } from '../shell/core/service';

export interface PortalEntry {
  id: Id;
  name: string;
  /** 1 analysis, 2 spreadsheet report, 3 form, 4 link. */
  type?: number;
  pc_show?: boolean;
  mobile_show?: boolean;
  create_time?: string;
}

export interface PortalFolder {
  id: Id;
  name: string;
  type?: string | number;
  default_expand?: boolean;
  create_time?: string;
  subs?: PortalFolder[];
  items?: PortalEntry[];
  /** "sub_" and the id of a folder, the id of an entry. */
  subs_sort?: Id[];
}

/** Entries outside the folders, with which the portal opens. */
export const getPortalHomepages = () => http.get<PortalEntry[]>(`${YBI_BASE}/portal/homepage/`);

/** The root folder of all others. */
export const getPortalFolderTree = () => http.get<PortalFolder>(`${YBI_BASE}/portal/folder/tree/`);
