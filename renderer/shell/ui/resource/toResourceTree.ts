import { sortBySubsSort } from '../../../kernel/sortBySubsSort';
import { type ResourceNode, ROOT_KEY } from './resourceNode';

type Id = string | number;

interface ServerEntity {
  id: Id;
  name: string;
  create_time?: string;
  update_time?: string;
}

/** A folder as the server sends it. Its entities stand in a list of the page's own name, such as "reports". */
export interface ServerFolder extends ServerEntity {
  /** Among them, a record without lists is an entity. */
  subs?: ServerFolder[];
  /** The saved order of the children: "sub_" and the id of a folder, the id of an entity. */
  subs_sort?: (string | number)[];
}

type EntityOf<Folder, Entities extends keyof Folder> =
  NonNullable<Folder[Entities]> extends readonly (infer Entity)[] ? Entity : never;

interface TreeOptions<Folder extends ServerFolder, Entities extends keyof Folder> {
  /** The member that lists a folder's entities. */
  entities: Entities;
  /** The page's kind of entity, which becomes the nodes' `type`. */
  type: string;
  /** What else the page's icons and actions want to know of an entity. */
  fieldsOf?(entity: EntityOf<Folder, Entities>): object;
  /** The same of a folder. */
  folderFieldsOf?(folder: Folder): object;
  /** Puts children without a saved place before the others, newest first. */
  newestFirst?: boolean;
}

/** Folders and entities may have the same id, so the key tells them apart, in the words of `subs_sort`. */
export const folderKey = (id: Id) => `sub_${id}`;
export const entityKey = (id: Id) => String(id);

/**
 * The tree of a resource page from the server's root folder, in the order that the user gave it.
 *
 *   toResourceTree(await getFormTree(), { entities: 'forms', type: 'form', fieldsOf: ({ publish_status }) => ({ publish_status }) })
 */
export function toResourceTree<Folder extends ServerFolder, Entities extends keyof Folder>(
  root: Folder,
  { entities, type, fieldsOf, folderFieldsOf, newestFirst }: TreeOptions<Folder, Entities>,
): ResourceNode {
  const commonOf = ({ id, name, create_time, update_time }: ServerEntity) => ({
    id,
    title: name ?? '',
    create_time,
    update_time,
  });
  const nodeOfFolder = (folder: Folder): ResourceNode => {
    const { id, subs_sort } = folder;
    const common = { ...commonOf(folder), ...folderFieldsOf?.(folder) };
    return { ...common, key: folderKey(id), type: 'folder', subs_sort, children: childrenOf(folder) };
  };
  const nodeOfEntity = (entity: unknown): ResourceNode => {
    const common = commonOf(entity as ServerEntity);
    return { ...common, ...fieldsOf?.(entity as EntityOf<Folder, Entities>), key: entityKey(common.id), type };
  };
  const childrenOf = (folder: Folder): ResourceNode[] | undefined => {
    const subs = ((folder.subs ?? []) as Folder[]).map((sub) =>
      sub.subs || sub[entities] ? nodeOfFolder(sub) : nodeOfEntity(sub),
    );
    const nodes = [...subs, ...((folder[entities] ?? []) as unknown[]).map(nodeOfEntity)];
    const known = new Map(nodes.toReversed().map((node) => [node.key, node])); // the first of a key counts
    const once = nodes.filter((node) => known.get(node.key) === node);
    return once.length ? sortBySubsSort(once, folder.subs_sort, { newestFirst }) : undefined;
  };
  return { ...commonOf(root), key: ROOT_KEY, type: ROOT_KEY, subs_sort: root.subs_sort, children: childrenOf(root) };
}
