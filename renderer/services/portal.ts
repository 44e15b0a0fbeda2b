/** The data portal: what the organisation has published for its people. */
import type { Id } from '../contracts/widget';
import { completed, normalizeListResponse } from '../kernel/records';
import { http, pathOf, service, YBI_BASE } from '../shell/core/service';
import type { WatermarkReference } from './watermarks';

/** 1 analysis, 2 spreadsheet report, 3 form, 4 outside address. */
export type EntryType = 1 | 2 | 3 | 4;

/** What an outside address is told: a fixed text, or something of its reader. */
export interface LinkParameter {
  name: string;
  source: 'fixed' | 'username' | 'realname' | 'email' | 'phone';
  value?: string;
}

export interface PortalEntryDetail {
  note?: string;
  folder?: Id | null;
  is_homepage?: boolean;
  /** The id of a report or form, or an address. */
  pc_src?: Id | null;
  pc_name?: string;
  /** Phones show `pc_src` where there is none. */
  mobile_src?: Id | null;
  mobile_name?: string;
  parameter_passing_enabled?: boolean;
  link_parameters?: LinkParameter[];
}

export interface PortalEntry extends PortalEntryDetail {
  id: Id;
  name: string;
  type?: EntryType;
  pc_show?: boolean;
  mobile_show?: boolean;
  create_time?: string;
}

export interface PortalFolderDetail {
  note?: string;
  watermark?: WatermarkReference;
}

export interface PortalFolder extends PortalFolderDetail {
  id: Id;
  name: string;
  type?: string | number;
  default_expand?: boolean;
  create_time?: string;
  subs?: PortalFolder[];
  items?: PortalEntry[];
  /** "sub_" and the id of a folder, the id of an entry. */
  subs_sort?: (string | number)[];
}

/** With `manage`, also what the user manages without being one of its readers. */
type ReaderQuery = { manage?: 1 };

const PORTAL = `${YBI_BASE}/portal/`;
const FOLDERS = `${PORTAL}folder/`;
const entryPath = (id: Id) => PORTAL + pathOf`${id}/`;
const folderPath = (id: Id) => FOLDERS + pathOf`${id}/`;

/** Entries outside the folders, with which the portal opens. */
export const getPortalHomepages = async (query?: ReaderQuery) =>
  normalizeListResponse<PortalEntry>(await http.records(`${PORTAL}homepage/`, query));

/** The root folder of all others. */
export const getPortalFolderTree = (query?: ReaderQuery) => http.records<PortalFolder>(`${FOLDERS}tree/`, query);

type FolderFields = Pick<PortalFolder, 'name' | 'note' | 'default_expand'>;
type EntryFields = Omit<PortalEntry, 'id' | 'create_time'>;

export const createFolder = (folder: FolderFields & { parent?: Id }) =>
  http.post<PortalFolder>(FOLDERS, folder, { listedAt: `${FOLDERS}tree/?manage=1` });
export const updateFolder = ({ id, params }: { id: Id; params: Partial<FolderFields> }) =>
  http.patch<PortalFolder>(folderPath(id), params);
export const deleteFolder = (id: Id) => http.delete(folderPath(id));
export const batchDeleteFolder = (data: { ids: Id[] }) => http.post(`${FOLDERS}deletemany/`, data);

/** Whoever opens an entry shows why that isn't possible. */
export const getPortalDetail = ({ id, ...params }: { id: Id } & ReaderQuery) =>
  service.get<PortalEntry>(entryPath(id), { skipErrorMessage: true, params }).then(completed);
export const createPortal = (entry: EntryFields) =>
  http.post<PortalEntry>(PORTAL, entry, { listedAt: [`${FOLDERS}tree/?manage=1`, `${PORTAL}homepage/?manage=1`] });
export const updatePortal = ({ id, params }: { id: Id; params: Partial<EntryFields> }) =>
  http.patch<PortalEntry>(entryPath(id), params);
export const deletePortal = (id: Id) => http.delete(entryPath(id));
export const batchDeletePortal = (data: { ids: Id[] }) => http.post(`${PORTAL}deletemany/`, data);

/** Folders and entries are numbered apart. */
interface MovedNode {
  node_type: 'folder' | 'portal';
  node_id: Id;
}

/** Without `before` it goes last. */
export const movePortalNode = (move: MovedNode & { target_folder_id: Id; before: MovedNode | null }) =>
  http.post(`${PORTAL}move/`, move);

export interface FavouriteEntry {
  id?: Id;
  portal_id?: Id;
  name?: string;
  title?: string;
  type?: EntryType;
  description?: string;
}

export const getFavorites = async () => normalizeListResponse<FavouriteEntry>(await http.records(`${PORTAL}favorite/`));
export const setFavorite = ({ id }: { id: Id }) => http.post(`${entryPath(id)}favorite/`);
export const deleteFavorite = ({ id }: { id: Id }) => http.delete(`${entryPath(id)}favorite/`);
