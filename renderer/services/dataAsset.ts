/** Data sheets in their folders. */
import { http, YBI_BASE } from '../shell/core/service';

type Id = string | number;

/** One folder of a tree of data sheets. Each tree answers with its root. */
export interface DataAssetFolder {
  id: Id;
  name: string;
  create_time?: string;
  subs?: DataAssetFolder[];
  /** The order that the user gave the children: "sub_" and the id of a folder, the id of a sheet. */
  subs_sort?: (string | number)[];
  datasheets?: DataAssetEntry[];
}

export interface DataAssetEntry {
  id: Id;
  name: string;
  create_time?: string;
}

/** The data centre's sheets that the user may use. */
export const getDataAssetMyTree = () => http.get<DataAssetFolder>(`${YBI_BASE}/data_asset/my_tree/`);

export const getDataAssetTree = () => http.get<DataAssetFolder>(`${YBI_BASE}/data_asset/tree/`);
