/*
 * Registers the portal's routes on the sample server and hands back two functions with which other
 * code reaches its data. Each request is led by its organisation to one PortalCatalogue, made at
 * first use and kept in memory, and the writing routes change that catalogue in place. Reading
 * routes leave out what the predicate from isSeen rejects. The tree and the single entry also pass
 * through shown, which completes media addresses. Favourites lie beside the catalogues, as sets of
 * entry ids for each organisation and account.
 */
import type { Id } from '../../renderer/contracts/widget';
import { PortalCatalogue, type PortalEntry, type PortalFolder, type PortalNode } from '../data/portalCatalogue';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import type { Target } from '../permissions/targets';
import type { SampleServer } from '../server';

export interface PortalControl {
  /**
   * Gives the live catalogue, not a copy: what a caller changes in it, as publishing does, shows
   * at once in the routes here.
   */
  of(organisation: number): PortalCatalogue;
  /** What of the portal rights can be given to. */
  targets(organisation: number): Target[];
}

/**
 * The fields that a request may set on a folder. Anything else in the body, such as id, is
 * dropped; the parent is passed on separately, and only when a folder is created.
 */
const FOLDER_FIELDS = ['name', 'note', 'default_expand'];
/**
 * As above, for entries. The fields type, folder and is_homepage are missing here because the
 * routes treat them by rules of their own.
 */
const ENTRY_FIELDS = [
  ...['name', 'note', 'pc_src', 'pc_name', 'pc_show', 'mobile_src', 'mobile_name', 'mobile_show'],
  ...['parameter_passing_enabled', 'link_parameters'],
];
/**
 * Keeps the named fields that have a value: { name: 'A', id: 5 } with FOLDER_FIELDS gives { name:
 * 'A' }. Undefined is dropped so that Object.assign cannot overwrite a stored value with it; null
 * stays and does overwrite.
 */
const pick = (body: Record<string, unknown>, names: string[]) =>
  Object.fromEntries(Object.entries(body).filter(([name, value]) => names.includes(name) && value !== undefined));

/** What the organisation has published for all of its people. */
export function portalRoutes(server: SampleServer): PortalControl {
  const now = () => server.now.toISOString();
  const catalogues = new Map<number, PortalCatalogue>();
  const of = (organisation: number): PortalCatalogue => {
    const known = catalogues.get(organisation);
    if (known) return known;
    const made = new PortalCatalogue(now);
    // Stored before the samples go in, so that asking for the same organisation meanwhile finds
    // this catalogue instead of making a second one.
    catalogues.set(organisation, made);
    if (organisation === 1 && server.seed === 'demo') addSamples(server, made);
    return made;
  };
  const here = ({ organisationId }: SampleRequest) => of(organisationId);
  // Only strings that start with /media/ get the server's address in front. Ids of reports and
  // full web addresses pass unchanged.
  const site = (source: PortalEntry['pc_src']) =>
    typeof source === 'string' && source.startsWith('/media/') ? server.url + source : source;
  // Works on a copy, so the catalogue keeps the short paths and the server's address is put in
  // front once for each answer.
  const shown = (entry: PortalEntry) => ({
    ...entry,
    pc_src: site(entry.pc_src),
    mobile_src: site(entry.mobile_src),
  });

  /** Who manages the portal or its rights sees all of it, others what they may read. */
  const isSeen = (request: SampleRequest) => {
    const { operationCodes } = server.areas.permissions.summary(request.account, request.organisationId);
    const isManager = operationCodes.some((code) => code.startsWith('f_portal_') || code === 'f_permission_edit');
    // Being a manager is not enough: without manage=1 in the query, a manager gets the same
    // filtered view as everybody else.
    const manages = request.query.manage === '1' && isManager;
    return manages ? () => true : server.areas.permissions.mayReadEntries(request);
  };

  server.get('/api/yqt/portal/homepage/', (request) => {
    const mayRead = isSeen(request);
    return here(request)
      .entries.filter(({ is_homepage, id }) => is_homepage && mayRead('resource', id))
      .map(({ id, name, type, pc_show, mobile_show }) => ({ id, name, type, pc_show, mobile_show }));
  });
  server.get('/api/yqt/portal/folder/tree/', (request) => {
    const { folders, entries } = here(request);
    const mayRead = isSeen(request);
    // Returns a list of one node or none, so that flatMap drops hidden subfolders without a
    // further check. The parent is left out because the nesting already tells it.
    const nodeOf = ({ parent: _parent, ...folder }: PortalFolder): object[] => {
      const items = entries.filter((entry) => entry.folder === folder.id && mayRead('resource', entry.id));
      const subs = folders.filter(({ parent }) => parent === folder.id).flatMap(nodeOf);
      // A folder stays if it is the first one, may be read itself, or still holds something
      // visible. Whoever may read just entry 321 gets folder 32 for that entry and folder 31 for
      // its subfolder 32, while 33 and 34 disappear. The items and subs must therefore be worked
      // out before this line.
      if (folder.id !== folders[0]?.id && !mayRead('folder', folder.id) && !items.length && !subs.length) return [];
      const watermark = server.areas.watermarks.over('portal', folder.id, request.account);
      return [{ ...folder, watermark, items: items.map(shown), subs }];
    };
    return nodeOf(here(request).folder())[0];
  });

  const nameOf = ({ body }: SampleRequest) => {
    // A missing name, null and mere blanks all end as an empty string and are refused with 400.
    const name = String(body.name ?? '').trim();
    if (!name) throw new RefusedRequest(400, '名称不能为空');
    return name;
  };
  // A change without a name leaves the old one alone. If there is a name, the trimmed one comes
  // second and so replaces the raw one from pick.
  const changesOf = (request: SampleRequest, names: string[]) => ({
    ...pick(request.body, names),
    ...('name' in request.body && { name: nameOf(request) }),
  });
  // Anything but an array counts as an empty list, so such a request succeeds and removes nothing.
  const idsOf = ({ body }: SampleRequest) => (Array.isArray(body.ids) ? body.ids : []) as Id[];
  const folders = '/api/yqt/portal/folder/';
  server.post(folders, (request) =>
    here(request).addFolder({
      ...pick(request.body, FOLDER_FIELDS),
      name: nameOf(request),
      parent: request.body.parent as number | undefined,
    }),
  );
  // The name is checked while the arguments are being evaluated, before Object.assign writes, so a
  // refused name leaves the folder as it was.
  server.route('PATCH', `${folders}:id/`, (request) =>
    Object.assign(here(request).folder(request.params.id), changesOf(request, FOLDER_FIELDS)),
  );
  server.route('DELETE', `${folders}:id/`, (request) => {
    here(request).removeFolder(request.params.id);
    return reply(204);
  });
  server.post(`${folders}deletemany/`, (request) => {
    const catalogue = here(request);
    const ids = idsOf(request);
    for (const id of ids) catalogue.folder(id); // all or none
    // One of them may lie in another.
    for (const id of ids) if (catalogue.folders.some((one) => one.id === Number(id))) catalogue.removeFolder(id);
    return {};
  });

  const entries = '/api/yqt/portal/';
  // Concerns links, type 4, alone. Both sources are tested, and an empty one passes. The sample
  // link 332 has a /media/ path that would be refused here, but it is added to the catalogue
  // directly.
  const linked = ({ type, body }: { type: unknown; body: SampleRequest['body'] }) => {
    for (const source of [body.pc_src, body.mobile_src]) {
      if (Number(type) === 4 && source && !/^https?:/i.test(String(source))) {
        throw new RefusedRequest(400, '链接必须以 http 或 https 开头');
      }
    }
  };
  server.post(entries, (request) => {
    const { body } = request;
    const { type, folder, is_homepage } = body as Partial<PortalEntry>;
    linked({ type, body });
    const fields = pick(body, ENTRY_FIELDS);
    // The checked values follow the picked ones, so the trimmed name wins. Only a literal true
    // makes a homepage; the string 'true' does not.
    return here(request).addEntry({
      ...fields,
      type,
      folder,
      is_homepage: is_homepage === true,
      name: nameOf(request),
    });
  });
  server.get(`${entries}:id/`, (request) => {
    const entry = here(request).entry(request.params.id);
    if (!isSeen(request)('resource', entry.id)) return reply(403, { detail: '您没有查看该内容的权限' });
    return shown(entry);
  });
  server.route('PATCH', `${entries}:id/`, (request) => {
    const entry = here(request).entry(request.params.id);
    // Only a homepage may change its type. For other entries the type is read back from the entry
    // itself: a PATCH with type 4 leaves entry 312 at 2, but turns homepage 301 into a link.
    const { type = entry.type } = entry.is_homepage ? (request.body as Partial<PortalEntry>) : entry;
    linked({ type, body: request.body });
    return Object.assign(entry, changesOf(request, ENTRY_FIELDS), { type });
  });
  server.route('DELETE', `${entries}:id/`, (request) => {
    here(request).removeEntry(request.params.id);
    return reply(204);
  });
  server.post(`${entries}deletemany/`, (request) => {
    // Looks up all ids before the first removal, relying on entry() to refuse an unknown one, so
    // that a bad id does not leave half the work done.
    for (const id of idsOf(request)) here(request).entry(id);
    for (const id of idsOf(request)) here(request).removeEntry(id);
    return {};
  });
  server.post(`${entries}move/`, (request) => {
    const { before, target_folder_id, ...node } = request.body as unknown as PortalNode & {
      before: PortalNode | null;
      target_folder_id: Id;
    };
    here(request).move(node, target_folder_id, before);
    return {};
  });

  const favourites = new Map<string, Set<number>>();
  const favouritesOf = ({ account, organisationId }: SampleRequest) => {
    const key = `${organisationId}/${account.id}`;
    // The set is stored even when somebody merely reads it. The demo favourite 312 is thus given
    // once, and stays away after it has been removed.
    const own = favourites.get(key) ?? new Set(organisationId === 1 && server.seed === 'demo' ? [312] : []);
    favourites.set(key, own);
    return own;
  };
  server.get(`${entries}favorite/`, (request) => {
    const own = favouritesOf(request);
    const mayRead = isSeen(request);
    // Starts from the catalogue, so favourites that were deleted or may no longer be read drop out
    // of the answer, though their ids remain in the set.
    const found = here(request).entries.filter(({ id }) => own.has(id) && mayRead('resource', id));
    return { results: found.map(({ id, name, type, note }) => ({ portal_id: id, name, type, description: note })) };
  });
  server.post(`${entries}:id/favorite/`, (request) => {
    // Takes the id from the entry found, not from the path: the path has text, while the set is
    // compared with numeric ids.
    favouritesOf(request).add(here(request).entry(request.params.id).id);
    return {};
  });
  server.route('DELETE', `${entries}:id/favorite/`, (request) => {
    // Without Number, the text '312' would not match the stored 312 and nothing would be removed.
    favouritesOf(request).delete(Number(request.params.id));
    return reply(204);
  });

  server.get('/media/portal/site/', ({ query }) => reply(200, sitePage(query.name ?? ''), HTML), { open: true });

  // A flat list in which parentId makes the tree: homepages first, then each folder followed by
  // its own entries. A folder without a parent is marked as root.
  const targets = (organisation: number): Target[] => {
    const { folders: places, entries: items } = of(organisation);
    return [
      ...items.filter(({ is_homepage }) => is_homepage).map(toTarget),
      ...places.flatMap(({ id, name, parent }) => [
        { id, name, nodeType: 'folder' as const, isRoot: parent === undefined, parentId: parent ?? null },
        ...items.filter(({ folder }) => folder === id).map(toTarget),
      ]),
    ];
  };
  return { of, targets };
}

const toTarget = ({ id, name, type, folder, pc_show, mobile_show }: PortalEntry): Target => ({
  ...{ id, name, nodeType: 'resource', isRoot: false, parentId: folder },
  metadata: { type, pcShow: pc_show, mobileShow: mobile_show },
});

const HTML = { 'content-type': 'text/html; charset=utf-8' };

/** A site beside the platform, which greets whom the portal names. */
const sitePage = (name: string) => `<!doctype html><meta charset="utf-8"><title>云岭智造集团</title>
<body style="font:16px sans-serif;margin:0;color:#1f3b5c"><header style="padding:48px;background:#e7f0fb"><h1>云岭智造集团</h1>
<p>您好，${name.replace(/[<&>]/g, '')}</p></header><main style="padding:24px 48px"><p>智造美好生活。这是集团网站，不在平台中。</p></main>`;

/**
 * The ids are relied on elsewhere: the samples in publishing.ts look up several of these entries
 * and folders at start, and 312 is the demo favourite. Change them together.
 */
function addSamples(server: SampleServer, catalogue: PortalCatalogue): void {
  const time = (days: number) => new Date(server.now.getTime() - days * 86_400_000).toISOString();
  // A higher id is younger: folder 31 was created 369 days ago, folder 331 just 69. Whatever is in
  // more comes last and overrides the defaults.
  const folder = (id: number, name: string, parent?: number, more: Partial<PortalFolder> = {}) =>
    catalogue.addFolder({ id, name, parent, create_time: time(400 - id), ...more });
  // An entry without a folder becomes a homepage. Both screens are on unless more says otherwise,
  // as for 322.
  const entry = (id: number, name: string, place: number | null, source: Id, more: Partial<PortalEntry> = {}) =>
    catalogue.addEntry({
      ...{ id, name, folder: place, is_homepage: place === null, pc_src: source, pc_show: true, mobile_show: true },
      ...{ create_time: time(400 - id), ...more },
    });
  // The order mixes both sorts of children: '311' is the entry and 'sub_32' the folder, and the
  // prefix keeps equal numbers apart.
  folder(31, '经营分析', undefined, { subs_sort: ['311', 'sub_32'], note: '集团经营层每天看的数据' });
  folder(32, '销售', 31);
  folder(33, '办公');
  folder(34, '历史资料', undefined, { default_expand: false });
  folder(331, '制度与流程', 33); // beside the entry with the same number

  entry(301, '集团首页', null, 9001, { pc_name: '销售总览' });
  entry(302, '生产首页', null, 9002, { pc_name: '车间大屏', mobile_src: 9005, mobile_name: '手机看板' });
  entry(311, '经营驾驶舱', 31, 9001, { pc_name: '销售总览', note: '各大区的销售额、订单和客户' });
  entry(312, '应收账款账龄', 31, 9067, { type: 2, pc_name: '客户账单' });
  entry(321, '区域销售分析', 32, 9003, { pc_name: '项目跟踪' });
  entry(322, '门店月报', 32, 9066, { type: 2, pc_name: '销售月报', pc_show: false });
  entry(331, '差旅报销单', 33, 701, { type: 3, pc_name: '差旅报销单', note: '出差回来一周内填写' });
  // Leads to the page that this server itself serves. The link parameter is called name because
  // that page reads query.name for its greeting.
  entry(332, '公司网站', 33, '/media/portal/site/', {
    ...{ type: 4, parameter_passing_enabled: true },
    link_parameters: [{ name: 'name', source: 'realname' }],
  });
  entry(341, '地址标签', 34, 9064, { type: 2, pc_name: '地址标签' });
}
