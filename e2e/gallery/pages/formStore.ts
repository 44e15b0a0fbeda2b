/**
 * Keeps a tree of folders and forms in memory and offers asynchronous calls to read and change it.
 * Folders and forms draw their ids from one counter, so an id alone finds an entry of either kind.
 * Changes go through listOf, which hands out the live array around an entry, and through take and
 * put, which make up a move. Callers read the tree only as a copy, so they have to ask for it
 * again after a change.
 */
type Id = string | number;

interface StoredForm {
  id: number;
  name: string;
  published: boolean;
}

export interface StoredFolder {
  id: number;
  name: string;
  subs: StoredFolder[];
  forms: StoredForm[];
  subs_sort: string[];
}

const FORMS_EACH = 17;

/** Folders of forms, kept in memory and changed as a server would do it. */
export function createFormStore(size: number) {
  let lastId = 0;
  const nextId = () => {
    lastId += 1;
    return lastId;
  };
  const folder = (name: string): StoredFolder => ({ id: nextId(), name, subs: [], forms: [], subs_sort: [] });
  const root = folder('表单');
  // Runs once per started group of 17: a size of 60 gives four folders with 17, 17, 17 and 9
  // forms, and a size of 0 gives none.
  for (let number = 1; number * FORMS_EACH <= size + FORMS_EACH - 1; number++) {
    const sub = folder(`部门 ${number}`);
    root.subs.push(sub);
    for (let place = 1; place <= Math.min(FORMS_EACH, size - (number - 1) * FORMS_EACH); place++) {
      sub.forms.push({ id: nextId(), name: `申请单 ${number}-${place}`, published: place === 1 });
    }
  }

  // Lists the given folder itself and then all below it, depth first.
  const folders = (from = root): StoredFolder[] => [from, ...from.subs.flatMap((sub) => folders(sub))];
  // Ids may arrive as text, so they are turned into numbers before the comparison. The id must
  // belong to a folder that exists.
  const findFolder = (id: Id) => folders().find((one) => one.id === Number(id))!;
  // Returns the stored array itself, not a copy, because take splices it. The root lies in no
  // list, so its id is no valid argument for rename, move or remove.
  const listOf = (id: Id) =>
    folders()
      .flatMap(({ subs, forms }) => [subs, forms] as (StoredFolder | StoredForm)[][])
      .find((list) => list.some((one) => one.id === Number(id)))!;
  const take = (id: Id) => {
    const list = listOf(id);
    return list.splice(
      list.findIndex((one) => one.id === Number(id)),
      1,
    )[0]!;
  };
  const put = (item: StoredFolder | StoredForm, into: Id) => {
    const { subs, forms } = findFolder(into);
    // Only folders have subs, so its presence tells the two kinds apart.
    if ('subs' in item) subs.push(item);
    else forms.push(item);
  };

  return {
    // The copy keeps callers from changing the stored tree, and gives them a new object on each
    // load.
    tree: async () => structuredClone(root),
    async addFolder(name: string, parent: Id) {
      const added = folder(name);
      put(added, parent);
      return { id: added.id };
    },
    async rename(id: Id, name: string) {
      listOf(id).find((one) => one.id === Number(id))!.name = name;
    },
    // The argument is evaluated first, so the entry has left its old list before it is put into
    // the new one, and it keeps its id.
    move: async (id: Id, into: Id) => put(take(id), into),
    copy: async (name: string, into: Id) => put({ id: nextId(), name, published: false }, into),
    remove: async (id: Id) => void take(id),
  };
}

export type FormStore = ReturnType<typeof createFormStore>;
