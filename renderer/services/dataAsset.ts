/** Data sheets in their folders. */
import type { DataAssetTable, SheetType } from '../contracts/data';
import type { Id } from '../contracts/widget';
import { http, pathOf, YBI_BASE } from '../shell/core/service';
import type { WatermarkReference } from './watermarks';

/** One folder of a tree of data sheets. Each tree answers with its root. */
export interface DataAssetFolder {
  id: Id;
  name: string;
  create_time?: string;
  update_time?: string;
  subs?: DataAssetFolder[];
  /** The order that the user gave the children: "sub_" and the id of a folder, the id of a sheet. */
  subs_sort?: (string | number)[];
  datasheets?: DataAssetEntry[];
  watermark?: WatermarkReference;
}

/** A sheet in its folder. Servers also tell how it stays current. */
export interface DataAssetEntry
  extends Partial<
    Pick<
      DataAssetTable,
      'connect_mode' | 'refresh_type' | 'refresh_interval' | 'refresh_time' | 'update_type' | 'pk_update_type'
    >
  > {
  id: Id;
  name: string;
  type?: SheetType;
  note?: string;
  create_time?: string;
  update_time?: string;
  watermark?: WatermarkReference;
}

/** The data centre's sheets that the user may use. */
export const getDataAssetMyTree = () => http.records<DataAssetFolder>(`${YBI_BASE}/data_asset/my_tree/`);

/** The user's own sheets. */
export const getDataAssetTree = () => http.records<DataAssetFolder>(`${YBI_BASE}/data_asset/tree/`);

export const addDataAssetFolderNode = (folder: { name: string; parent: Id }) =>
  http.post<DataAssetFolder>(`${YBI_BASE}/data_asset/folder/`, folder, {
    listedAt: ['my_tree', 'tree'].map((tree) => `${YBI_BASE}/data_asset/${tree}/`),
  });

export const updateDataAssetFolderNode = ({ id, params }: { id: Id; params: { name: string } }) =>
  http.patch<DataAssetFolder>(pathOf`${YBI_BASE}/data_asset/folder/${id}/`, params);

export const deleteDataAssetFolderNode = ({ id }: { id: Id }) =>
  http.delete(pathOf`${YBI_BASE}/data_asset/folder/${id}/`);
