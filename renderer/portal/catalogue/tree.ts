/** The folders and entries of the portal, as its pages show them. */
import type { PortalEntry, PortalFolder } from '../../services/portal';
import { type WatermarkReference, watermarkIdOf } from '../../services/watermarks';
import { isFolder, type NodeKey, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';

export const ENTRY_NODE = 'entry';

/** An entry with the watermark that lies over it. */
type Marked = PortalEntry & { watermark?: WatermarkReference };
interface MarkedFolder extends PortalFolder {
  subs?: MarkedFolder[];
  items?: Marked[];
}

const TREE = {
  entities: 'items',
  type: ENTRY_NODE,
  fieldsOf: ({ id: _id, name: _name, type, ...fields }: Marked) => ({ ...fields, entryType: type }),
  folderFieldsOf: ({ note, default_expand }: MarkedFolder) => ({ note, default_expand }),
} as const;

/** What shows of the catalogue, with the watermark of the nearest folder that has one. */
function shownPart(
  folder: PortalFolder,
  isShown: (entry: PortalEntry) => boolean,
  above?: WatermarkReference,
): MarkedFolder {
  const watermark = watermarkIdOf(folder.watermark) ?? above;
  return {
    ...folder,
    subs: (folder.subs ?? []).map((sub) => shownPart(sub, isShown, watermark)),
    items: (folder.items ?? []).filter(isShown).map((entry) => ({ ...entry, watermark })),
  };
}

interface Catalogue {
  homepages: readonly PortalEntry[];
  root: PortalFolder;
  /** Entries that don't are left out, such as those for the other kind of device. */
  isShown?(entry: PortalEntry): boolean;
}

/** The home pages, and the root folder with all others. */
export function catalogueTree({ homepages, root, isShown = () => true }: Catalogue) {
  const items = homepages.map((entry) => ({ ...entry, is_homepage: true }));
  const pages = shownPart({ id: '', name: '', items, watermark: root.watermark }, isShown);
  return {
    homepages: toResourceTree(pages, TREE).children ?? [],
    catalogue: toResourceTree(shownPart(root, isShown), TREE),
  };
}

/** The folders that are open at first. */
export const collectExpandedKeys = (nodes: readonly ResourceNode[]): NodeKey[] =>
  nodes.flatMap((node) => {
    const below = collectExpandedKeys(node.children ?? []);
    return isFolder(node) && node.default_expand !== false ? [node.key, ...below] : below;
  });

export const isEntry = ({ type, key }: ResourceNode): boolean => type === ENTRY_NODE && key !== ROOT_KEY;
