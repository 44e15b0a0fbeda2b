/*
 * Keeps folders as a flat list linked by parent ids, and apart from it a map from each form to its
 * folder. The constructor adds the root first, because lookups without a folder and forms whose
 * folder has gone both fall back to it. The nested tree is put together anew whenever it is asked
 * for.
 */
import { RefusedRequest } from '../http';
import type { FormRecords } from './formRecords';

interface Folder {
  id: number;
  name: string;
  /** Absent for the root. */
  parent?: number;
  subs_sort: (string | number)[];
  create_time: string;
  update_time: string;
}

const ROOT = 1;
/**
 * Ids may arrive as text or as numbers: '3' and 3 are the same folder.
 */
const isSame = (one: unknown, other: unknown) => String(one) === String(other);

/** Where each form stands, and what folders and forms are called. */
export class FormFolders {
  #folders: Folder[] = [];
  /** The folder of a form and when it came about, by the form's id. */
  readonly #places = new Map<number, { folder: number; create_time: string; update_time: string }>();
  readonly #now: () => string;
  #lastId = ROOT - 1;

  constructor(now: () => string) {
    this.#now = now;
    this.add('我的表单');
  }

  find(id: unknown): Folder {
    const wanted = id === undefined || id === 'all' ? ROOT : id;
    const found = this.#folders.find((folder) => isSame(folder.id, wanted));
    if (!found) throw new RefusedRequest(404, '文件夹不存在');
    return found;
  }

  add(name: string, parent?: unknown): Folder {
    const time = this.#now();
    this.#lastId += 1;
    // The first folder has no parent to look up; for it, find would refuse, as there is no root
    // yet.
    const above = this.#folders.length ? this.find(parent).id : undefined;
    const folder = { id: this.#lastId, name, parent: above, subs_sort: [], create_time: time, update_time: time };
    this.#folders.push(folder);
    return folder;
  }

  put(form: number, folder: unknown, create_time = this.#now()): void {
    // A form that already has a place keeps its times, so `create_time` counts only the first
    // time.
    const place = this.#places.get(form) ?? { create_time, update_time: create_time };
    this.#places.set(form, { ...place, folder: this.find(folder).id });
  }

  folderOf(form: number): number {
    // The place itself isn't changed, so a form returns to its folder when a removal is undone.
    const folder = this.#places.get(form)?.folder;
    return folder !== undefined && this.#has(folder) ? folder : ROOT;
  }

  move(id: unknown, parent: unknown): Folder {
    const [folder, target] = [this.find(id), this.find(parent)];
    // The list includes the folder itself, so this refuses a cycle of any length.
    if (this.inside(folder.id).includes(target.id)) throw new RefusedRequest(400, '不能移动到自身');
    folder.parent = target.id;
    return folder;
  }

  /** The folder itself and all below it. */
  inside(id: number): number[] {
    return [id, ...this.#folders.filter(({ parent }) => parent === id).flatMap((folder) => this.inside(folder.id))];
  }

  /** Gives the way back: what stood in a folder that has gone meanwhile comes back at the top. */
  remove(ids: number[]): () => void {
    if (ids.includes(ROOT)) throw new RefusedRequest(400, '根目录不能删除');
    const gone = this.#folders.filter(({ id }) => ids.includes(id));
    this.#folders = this.#folders.filter((folder) => !gone.includes(folder));
    return () => {
      // All come back before any parent is checked, so that a folder and its subfolder removed
      // together stay nested.
      this.#folders.push(...gone);
      for (const folder of gone) if (!this.#has(folder.parent)) folder.parent = ROOT;
    };
  }

  #has = (id: unknown): boolean => this.#folders.some((folder) => folder.id === id);

  tree(forms: readonly FormRecords[], root = this.find(ROOT)): object {
    return {
      ...root,
      subs: this.#folders.filter(({ parent }) => parent === root.id).map((folder) => this.tree(forms, folder)),
      forms: forms
        .filter(({ form }) => this.folderOf(form.id) === root.id)
        .map(({ form }) => ({ ...this.summaryOf(form), clone_choices: [] })),
    };
  }

  summaryOf({ id, name, isPublished }: FormRecords['form']) {
    // The form must have been put somewhere before; unlike folderOf, this has no fallback.
    const { create_time, update_time } = this.#places.get(id)!;
    return { id, name, create_time, update_time, publish_status: isPublished ? 1 : 0 };
  }
}
