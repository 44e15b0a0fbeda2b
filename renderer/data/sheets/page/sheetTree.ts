import type { Id } from '../../../contracts/widget';
import { withoutNulls } from '../../../kernel/records';
import {
  type DataAssetEntry,
  type DataAssetFolder,
  deleteDataAssetFolderNode,
  getDataAssetMyTree,
  getDataAssetTree,
} from '../../../services/dataAsset';
import { batchDeleteDataAssetTable, getColmunById } from '../../../services/datasheet';
import { watermarkIdOf } from '../../../services/watermarks';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { toResourceTree } from '../../../shell/ui/resource/toResourceTree';

export const SHEET_NODE = 'datasheet';

/** The two pages over data sheets: those of the organisation, and the user's own. */
export type SheetsPlace = 'centre' | 'mine';

const OPTIONS = {
  entities: 'datasheets',
  type: SHEET_NODE,
  fieldsOf: ({ id: _id, name: _name, type, ...fields }: DataAssetEntry) => ({
    ...withoutNulls(fields),
    datasetType: type,
  }),
} as const;

export const loadSheetTree = async (place: SheetsPlace): Promise<ResourceNode> =>
  place === 'centre' ? toSheetTree(await getDataAssetMyTree()) : toResourceTree(await getDataAssetTree(), OPTIONS);

/** The data centre's tree. Each sheet knows the watermark under which it is shown. */
export const toSheetTree = (root: DataAssetFolder): ResourceNode => toResourceTree(withWatermarks(root), OPTIONS);

/** Gives everything in a folder its watermark, unless a folder further down or a sheet has its own. */
function withWatermarks(folder: DataAssetFolder, above?: Id): DataAssetFolder {
  const watermark = watermarkIdOf(folder.watermark) ?? above;
  return {
    ...folder,
    watermark,
    subs: folder.subs?.map((sub) => withWatermarks(sub, watermark)),
    datasheets: folder.datasheets?.map((sheet) => ({
      ...sheet,
      watermark: watermarkIdOf(sheet.watermark) ?? watermark,
    })),
  };
}

export const idOf = ({ id, key }: ResourceNode): Id => id ?? key;

/** Whoever asks tells the user himself when it can't be read. */
export const readSheet = (id: Id) => getColmunById(id, { skipErrorMessage: true });

/** Sheets in one call, then one folder after the other. What is gone before a failure stays gone. */
export async function removeNodes(nodes: readonly ResourceNode[]): Promise<void> {
  const ids = nodes.filter((node) => !isFolder(node)).map(idOf);
  if (ids.length) await batchDeleteDataAssetTable({ ids });
  for (const folder of nodes.filter(isFolder)) await deleteDataAssetFolderNode({ id: idOf(folder) });
}
