/*
 * Keeps a portal's folders and entries in memory as two flat lists, in which each item names the
 * folder around it. Methods look items up through folder() and entry(), which refuse an unknown id
 * with a 404, so the code after a lookup can rely on the item. The order within a folder is kept
 * in its subs_sort, which is rewritten only when a node is moved there. Removing replaces the
 * lists instead of changing them, so a list fetched earlier still shows the old state.
 */
import type { Id } from '../../renderer/contracts/widget';
import { sortBySubsSort } from '../../renderer/kernel/sortBySubsSort';
import { RefusedRequest } from '../http';

export interface PortalEntry {
  id: number;
  name: string;
  /** 1 analysis, 2 spreadsheet report, 3 form, 4 outside address. */
  type: 1 | 2 | 3 | 4;
  note: string;
  /** Null for a home page. */
  folder: number | null;
  /**
   * Goes together with a null folder: addEntry sets that, and move refuses home pages so that it
   * stays so.
   */
  is_homepage: boolean;
  pc_src: Id | null;
  pc_name: string;
  pc_show: boolean;
  mobile_src: Id | null;
  mobile_name: string;
  mobile_show: boolean;
  parameter_passing_enabled: boolean;
  link_parameters: { name: string; source: string; value?: string }[];
  create_time: string;
}

export interface PortalFolder {
  id: number;
  name: string;
  note: string;
  default_expand: boolean;
  /** Absent for the root. */
  parent?: number;
  /** "sub_" and the id of a folder, the id of an entry. */
  subs_sort: string[];
  create_time: string;
}

/** Which node is meant: folders and entries are numbered apart. */
export interface PortalNode {
  node_type: 'folder' | 'portal';
  node_id: Id;
}

const ROOT = 30;

/**
 * Compares as text, so that an id sent as "31" matches the stored number 31.
 */
const isSame = (one: unknown, other: unknown) => String(one) === String(other);
/**
 * Folder 31 becomes "sub_31" and entry 31 becomes "31", so both can stand in one subs_sort without
 * being confused.
 */
const nameOf = ({ node_type, node_id }: PortalNode) => (node_type === 'folder' ? `sub_${node_id}` : String(node_id));

const NEW_ENTRY = {
  ...{ type: 1, note: '', folder: null, is_homepage: false, pc_src: null, pc_name: '', pc_show: false },
  ...{ mobile_src: null, mobile_name: '', mobile_show: false, parameter_passing_enabled: false, link_parameters: [] },
} as const;

/** The folders and entries of one organisation's portal. */
export class PortalCatalogue {
  folders: PortalFolder[];
  entries: PortalEntry[] = [];
  readonly #now: () => string;
  /**
   * Folders and entries share this counter, and the first new id is 1001. Ids that callers pass in
   * themselves don't move it, so they should stay out of the range above 1000.
   */
  #lastId = 1000;

  constructor(now: () => string) {
    this.#now = now;
    // The only folder without a parent; removeFolder and move recognise the root by that.
    const root = { id: ROOT, name: '数据门户', note: '', default_expand: true, subs_sort: [], create_time: now() };
    this.folders = [root];
  }

  newId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  /** Without an id, the root. */
  folder(id?: unknown): PortalFolder {
    // Null counts as no id too, so both null and undefined lead to the root.
    const found = this.folders.find((one) => isSame(one.id, id ?? ROOT));
    if (!found) throw new RefusedRequest(404, '目录不存在');
    return found;
  }

  entry(id: unknown): PortalEntry {
    const found = this.entries.find((one) => isSame(one.id, id));
    if (!found) throw new RefusedRequest(404, '门户内容不存在');
    return found;
  }

  addFolder({
    id = this.newId(),
    parent,
    ...folder
  }: Partial<PortalFolder> & Pick<PortalFolder, 'name'>): PortalFolder {
    // Refuses an unknown parent before anything is added. It also takes the id from the folder
    // found, a number, because inside() compares parents strictly and would miss one stored as
    // text.
    const above = this.folder(parent).id;
    const added = { note: '', default_expand: true, subs_sort: [], create_time: this.#now(), ...folder };
    this.folders.push({ ...added, id, parent: above });
    // This is the stored object itself, so a caller who changes it changes the catalogue.
    return this.folders.at(-1)!;
  }

  addEntry({ id = this.newId(), ...entry }: Partial<PortalEntry> & Pick<PortalEntry, 'name'>): PortalEntry {
    // A home page stands in no folder, whatever was sent; any other entry without a folder goes
    // into the root.
    const folder = entry.is_homepage ? null : this.folder(entry.folder).id;
    // The order matters: given values replace the defaults, and the checked id and folder come
    // last so that nothing replaces them. The fresh link_parameters keeps entries from sharing the
    // one list in NEW_ENTRY.
    const added = { ...NEW_ENTRY, link_parameters: [], create_time: this.#now(), ...entry, id, folder } as PortalEntry;
    this.entries.push(added);
    return added;
  }

  /** The folder itself and all below it. */
  inside(id: number): number[] {
    // Ends only because no folder lies inside itself, which move() sees to.
    return [id, ...this.folders.filter(({ parent }) => parent === id).flatMap((folder) => this.inside(folder.id))];
  }

  removeFolder(id: unknown): void {
    const { id: known, parent } = this.folder(id);
    if (parent === undefined) throw new RefusedRequest(400, '根目录不能删除');
    // Collected before the folders are filtered, since the way down leads through them.
    const gone = new Set(this.inside(known));
    this.folders = this.folders.filter((folder) => !gone.has(folder.id));
    // Home pages have a null folder and stay.
    this.entries = this.entries.filter(({ folder }) => folder === null || !gone.has(folder));
  }

  removeEntry(id: unknown): void {
    const entry = this.entry(id);
    this.entries = this.entries.filter((one) => one !== entry);
  }

  /** Puts a node into a folder, before another one or last, and keeps the order in which all stand there then. */
  move(node: PortalNode, target: unknown, before: PortalNode | null): void {
    const folder = this.folder(target);
    if (node.node_type === 'folder') {
      const moved = this.folder(node.node_id);
      if (moved.parent === undefined) throw new RefusedRequest(400, '根目录不能移动');
      // Without this a folder could end up below itself, cut off from the root, and inside() would
      // never return.
      if (this.inside(moved.id).includes(folder.id)) throw new RefusedRequest(400, '不能移动到自身');
      moved.parent = folder.id;
    } else {
      const moved = this.entry(node.node_id);
      if (moved.is_homepage) throw new RefusedRequest(400, '首页不能移动');
      moved.folder = folder.id;
    }
    // The node already counts as a child here, since its folder was set above, so it is taken out
    // before being put in its new place.
    const order = this.#childrenOf(folder).filter((name) => name !== nameOf(node));
    // With sub_31, 321 and 331 in a folder, moving 331 before 321 leaves sub_31 and 321, finds
    // place 1 and gives sub_31, 331, 321. If "before" is null or stands in another folder, the
    // place is -1 and the node goes last.
    const place = before ? order.indexOf(nameOf(before)) : -1;
    folder.subs_sort = order.toSpliced(place < 0 ? order.length : place, 0, nameOf(node));
  }

  /**
   * Starts from the items that are really in the folder and uses subs_sort only to order them. The
   * added type replaces an entry's own numeric one and tells folders and entries apart once they
   * are mixed, so that each gets the right name back.
   */
  #childrenOf({ id, subs_sort }: PortalFolder): string[] {
    const children = [
      ...this.folders.filter(({ parent }) => parent === id).map((one) => ({ ...one, type: 'folder' })),
      ...this.entries.filter(({ folder }) => folder === id).map((one) => ({ ...one, type: 'entry' })),
    ];
    return sortBySubsSort(children, subs_sort).map(({ id: node_id, type }) =>
      nameOf({ node_type: type === 'folder' ? 'folder' : 'portal', node_id }),
    );
  }
}
