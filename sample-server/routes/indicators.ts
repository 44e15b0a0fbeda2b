/*
 * Keeps indicators and their folder tree in memory for one server and offers routes to read,
 * change, delete and import them. The handlers share two arrays, which are changed in place, and
 * one id counter. Indicators made by hand, from templates or from files go through add, which
 * checks the name and settles the folder. What clients see of an indicator passes through shown,
 * which works out its embedding status at the time of reading, so no timer is needed.
 */
import type { Id } from '../../renderer/contracts/widget';
import { FAILED, INDICATOR_FOLDERS, indicators, indicatorTemplates } from '../data/indicators';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';

interface Folder {
  id: number;
  name: string;
  parent?: number;
  create_time: string;
}

interface Indicator {
  id: number;
  indicator_name: string;
  definition: string;
  description: string;
  target_tables: { table_id: Id; table_name: string }[];
  aliases: string[];
  folder: number;
  /**
   * While this is set, the status is -1, however long ago the last change was.
   */
  embedding_error?: string;
  create_time: string;
  update_time: string;
  /** When its definition was last changed: turning it into a vector takes a while from then on. */
  changedAt: number;
}

/**
 * Read 5999 ms after a change, an indicator still has status 2; from 6000 ms on it has 1.
 */
const VECTOR_MS = 6000;

/** What the organisation's indicators mean, in folders, with templates and files to take them from. */
export function indicatorRoutes(server: SampleServer): void {
  const isDemo = server.seed === 'demo';
  const time = () => new Date().toISOString();
  const start = server.now.toISOString();
  // Other seeds keep only the folders without a parent.
  const folders: Folder[] = INDICATOR_FOLDERS.filter(([, , parent]) => isDemo || !parent).map(([id, name, parent]) => ({
    ...{ id, name, parent, create_time: start },
  }));
  // Ids follow the place in the list, so the third is 1003. With changedAt at 0 their vectors
  // count as finished from the start.
  const items: Indicator[] = (isDemo ? indicators : []).map(({ tables = [], aliases = [], ...item }, place) => ({
    ...item,
    id: 1001 + place,
    target_tables: tables.map(([table_id, table_name]) => ({ table_id, table_name })),
    ...{ aliases, create_time: start, update_time: start, changedAt: 0 },
    ...(1001 + place === FAILED.id && { embedding_error: FAILED.reason }),
  }));
  // Folders and indicators draw from the same counter, so a new folder and a new indicator never
  // share an id.
  let lastId = 2000;
  // Stands in for any folder that is not found and is where the tree starts, so it must stay the
  // first and cannot be deleted.
  const root = folders[0]!;

  const shown = ({ changedAt, ...item }: Indicator) => ({
    ...item,
    embedding_status: item.embedding_error ? -1 : Date.now() - changedAt < VECTOR_MS ? 2 : 1,
  });
  const folderNode = (folder: Folder): object => ({
    ...folder,
    update_time: folder.create_time,
    subs: folders.filter(({ parent }) => parent === folder.id).map(folderNode),
    caliber_items: items.filter((item) => item.folder === folder.id).map(shown),
  });
  // The folder itself comes first, then everything below it. This ends because a folder's parent
  // is set when it is made and renaming leaves it alone, so there are no loops.
  const inside = (id: number): number[] => [
    id,
    ...folders.filter(({ parent }) => parent === id).flatMap((folder) => inside(folder.id)),
  ];
  // Compared as text, since ids arrive both as numbers and as strings. An unknown or missing id
  // means the root.
  const folderOf = (id: unknown): Folder => folders.find((folder) => String(folder.id) === String(id)) ?? root;
  const find = <Entry extends { id: number }>(list: Entry[], { params }: SampleRequest): Entry => {
    const found = list.find(({ id }) => String(id) === params.id);
    if (!found) throw new RefusedRequest(404, '指标不存在');
    return found;
  };

  // Takes only the fields it knows, so an id or a time in an imported entry has no effect. The
  // name is checked before the counter moves, so a refused entry uses up no id.
  function add(item: Partial<Indicator>): Indicator {
    const { indicator_name = '', definition = '', description = '', target_tables = [], aliases = [] } = item;
    if (!indicator_name.trim()) throw new RefusedRequest(400, '请输入指标名称');
    lastId += 1;
    const made = { id: lastId, indicator_name, definition, description, target_tables, aliases };
    const added = {
      ...made,
      folder: folderOf(item.folder).id,
      create_time: time(),
      update_time: time(),
      changedAt: Date.now(),
    };
    items.unshift(added); // the newest is seen first
    return added;
  }

  const path = '/api/yqt/caliber';
  server.get(`${path}/folder/`, () => folderNode(root));
  server.post(`${path}/folder/`, ({ body }) => {
    lastId += 1;
    const folder = {
      id: lastId,
      name: String(body.name ?? '').trim(),
      parent: folderOf(body.parent).id,
      create_time: time(),
    };
    if (!folder.name) return reply(400, { detail: '名称不能为空' });
    folders.push(folder);
    return folder;
  });
  server.route('PATCH', `${path}/folder/:id/`, (request) =>
    Object.assign(find(folders, request), { name: String(request.body.name ?? '').trim() }),
  );
  server.route('DELETE', `${path}/folder/:id/`, (request) => {
    const { id } = find(folders, request);
    if (id === root.id) return notFound();
    // Collected before anything is removed, as the way down to the subfolders runs through the
    // list that is about to shrink.
    const gone = inside(id);
    for (const list of [folders, items] as { id: number; folder?: number }[][]) {
      // Indicators go by the folder they are in. Folders have no such field and so go by their own
      // id.
      const left = list.filter((entry) => !gone.includes(entry.folder ?? entry.id));
      // Emptied and refilled in place, because all handlers hold on to these same arrays.
      list.splice(0, list.length, ...left);
    }
    return {};
  });

  server.get(`${path}/item/`, ({ query }) => {
    // A folder's list includes the indicators of its subfolders. Without a search text every
    // indicator matches, as each text contains the empty one.
    const wanted = query.folder ? inside(Number(query.folder)) : undefined;
    const search = (query.search ?? '').toLowerCase();
    const found = items.filter(
      ({ folder, indicator_name, aliases, definition }) =>
        (!wanted || wanted.includes(folder)) &&
        [indicator_name, definition, ...aliases].some((text) => text.toLowerCase().includes(search)),
    );
    return page(found.map(shown), query);
  });
  server.post(`${path}/item/`, ({ body }) => shown(add(body as Partial<Indicator>)));
  server.route('PATCH', `${path}/item/:id/`, (request) => {
    const item = find(items, request);
    // A change can neither renumber an indicator nor move it to another folder. Clearing the error
    // and renewing changedAt starts its embedding afresh, so the status goes to 2 and later to 1.
    const { id: _id, folder: _folder, ...change } = request.body as Partial<Indicator>;
    return shown(
      Object.assign(item, change, { update_time: time(), changedAt: Date.now(), embedding_error: undefined }),
    );
  });
  server.route('DELETE', `${path}/item/:id/`, (request) => {
    // An unknown id throws in find before splice runs, so indexOf never gives -1, which would
    // remove the last indicator.
    items.splice(items.indexOf(find(items, request)), 1);
    return {};
  });

  server.get(`${path}/template/`, () => indicatorTemplates);
  server.post(`${path}/template/import/`, ({ body }) => {
    const { items: wanted = [], folder } = body as { items?: { category: string; id: string }[]; folder?: number };
    const failed: { indicator_name: string; reason: string }[] = [];
    let created_count = 0;
    for (const { category, id } of wanted) {
      const templates = indicatorTemplates.find((entry) => entry.category === category)?.items ?? [];
      const { id: _key, ...template } = templates.find((entry) => entry.id === id) ?? { id, indicator_name: id };
      // Looks at the list as it grows, so a template asked for twice in one request is made once
      // and then reported as failed.
      if (items.some(({ indicator_name }) => indicator_name === template.indicator_name)) {
        failed.push({ indicator_name: template.indicator_name, reason: '名称已存在' });
      } else {
        add({ ...template, folder });
        created_count++;
      }
    }
    return { created_count, failed };
  });
  server.post(`${path}/import/`, ({ body, files }) => {
    const counts = { created_count: 0, updated_count: 0, skipped_count: 0 };
    const failed: { indicator_name: string; reason: string }[] = [];
    for (const { name, content } of files) {
      let read: Partial<Indicator>[];
      try {
        // Text that is not JSON and JSON without a list of items both end in the catch below and
        // get the same answer.
        read = JSON.parse(content.toString()).items;
        if (!Array.isArray(read)) throw new Error('No list');
      } catch {
        return reply(400, { detail: `${name} 不是口径文件` });
      }
      for (const item of read) {
        // Looked up anew for each entry, so a name that occurs twice in a file is known the second
        // time. Known names are overwritten under 'replace', added again under 'keep_both' and
        // otherwise skipped: one known and one new entry without a strategy count as one skipped
        // and one created.
        const known = items.find(({ indicator_name }) => indicator_name === item.indicator_name);
        if (!item.indicator_name) failed.push({ indicator_name: '', reason: '缺少名称' });
        else if (known && body.conflict_strategy === 'replace') {
          // The id and folder come after the entry's own fields, so the replaced indicator stays
          // where it is and keeps its id.
          Object.assign(known, {
            ...item,
            id: known.id,
            folder: known.folder,
            update_time: time(),
            changedAt: Date.now(),
          });
          counts.updated_count++;
        } else if (known && body.conflict_strategy !== 'keep_both') counts.skipped_count++;
        else {
          add({ ...item, folder: Number(body.folder) });
          counts.created_count++;
        }
      }
    }
    return { ...counts, failed };
  });
}
