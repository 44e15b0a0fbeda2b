import type { Id } from '../../../contracts/widget';
import {
  type DataAssetEntry,
  deleteDataAssetFolderNode,
  getDataAssetMyTree,
  getDataAssetTree,
} from '../../../services/dataAsset';
import { batchDeleteDataAssetTable } from '../../../services/datasheet';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { toResourceTree } from '../../../shell/ui/resource/toResourceTree';

export const SHEET_NODE = 'datasheet';

/** The two pages over data sheets: those of the organisation, and the user's own. */
export type SheetsPlace = 'centre' | 'mine';

const OPTIONS = {
  entities: 'datasheets',
  type: SHEET_NODE,
  fieldsOf: ({ id: _id, name: _name, type, ...fields }: DataAssetEntry) => ({ ...fields, datasetType: type }),
} as const;

export const loadSheetTree = async (place: SheetsPlace): Promise<ResourceNode> =>
  toResourceTree(await (place === 'centre' ? getDataAssetMyTree() : getDataAssetTree()), OPTIONS);

export const idOf = ({ id, key }: ResourceNode): Id => id ?? key;

/** Sheets in one call, then one folder after the other. What is gone before a failure stays gone. */
export async function removeNodes(nodes: readonly ResourceNode[]): Promise<void> {
  const ids = nodes.filter((node) => !isFolder(node)).map(idOf);
  if (ids.length) await batchDeleteDataAssetTable({ ids });
  for (const folder of nodes.filter(isFolder)) await deleteDataAssetFolderNode({ id: idOf(folder) });
}
