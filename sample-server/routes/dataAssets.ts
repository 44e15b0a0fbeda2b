/*
 * Builds the two trees of folders and data sheets, and lets users add, rename and delete folders.
 * `SheetRecords` keeps the folders and sheets; the routes here check the organisation and the
 * rights before they change it. Deleting hands the way back to the recycle bin. The records are
 * returned, so that other parts of the server work on the same ones.
 */
import { DATA_CENTRE, MY_DATA, type SheetFolder, type SheetRecord, SheetRecords } from '../data/sheetRecords';
import { notFound, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

/** The trees in which data sheets stand, and the forms beside them. */
export function dataAssetRoutes(server: SampleServer): SheetRecords {
  const isDemo = server.seed === 'demo';
  // Permissions are looked up at each question and not now, so they need not be there yet when the
  // records are made.
  const records = new SheetRecords(server.store, server, isDemo, (id, reader) =>
    server.areas.permissions.mayUseSheet(id, reader),
  );

  const tree = (root: number, { organisationId, account }: SampleRequest) => {
    const sheets = records.of(organisationId, account);
    const folders = records.folders.filter(({ organisation }) => organisation === organisationId);
    // Calls itself for the folders below, so parents must never form a circle. Only sheets that
    // the account may use are listed, without their columns, params and source, while a folder
    // stays in the tree even if nothing in it is visible.
    const nodeOf = ({ id, name, watermark, create_time, update_time }: SheetFolder): object => ({
      id,
      name,
      watermark: watermark ?? null,
      create_time,
      update_time,
      subs: folders.filter(({ parent }) => parent === id).map(nodeOf),
      subs_sort: id === DATA_CENTRE ? ['sub_12', 'sub_11'] : [],
      datasheets: sheets
        .filter(({ folder }) => folder === id)
        .map(({ columns: _columns, params: _params, source_config: _source, ...sheet }) => ({
          ...sheet,
          watermark: server.areas.watermarks.over('datasheets', sheet.id, account),
        })),
    });
    const found = folders.find(({ id }) => id === root);
    return found ? nodeOf(found) : notFound();
  };
  server.get('/api/yqt/data_asset/my_tree/', (request) => tree(DATA_CENTRE, request));
  server.get('/api/yqt/data_asset/tree/', (request) => tree(MY_DATA, request));

  const folderOf = ({ params, organisationId }: SampleRequest) =>
    records.folders.find(({ id, organisation }) => String(id) === params.id && organisation === organisationId);
  server.post('/api/yqt/data_asset/folder/', (request) => {
    const { body, organisationId } = request;
    const { name, parent } = body as { name?: string; parent?: number | string };
    server.areas.permissions.checkSheets(request, parent, 'f_datasheet_add');
    // The parent must belong to the same organisation. Ids are compared as text, since a request
    // may send a number or a string.
    const above = records.folders.find(
      ({ id, organisation }) => String(id) === String(parent) && organisation === organisationId,
    );
    if (!name?.trim() || !above) return reply(400, { detail: '请填写名称并选择上级文件夹' });
    return { ...records.addFolder(name.trim(), above.id, organisationId), subs: [], subs_sort: [], datasheets: [] };
  });
  server.route('PATCH', '/api/yqt/data_asset/folder/:id/', (request) => {
    const folder = folderOf(request);
    if (!folder) return notFound();
    server.areas.permissions.checkSheets(request, folder.id, 'f_datasheet_edit');
    const name = String(request.body.name ?? '').trim();
    if (!name) return reply(400, { detail: '名称不能为空' });
    return Object.assign(folder, { name, update_time: records.hoursAgo(0) });
  });
  server.route('DELETE', '/api/yqt/data_asset/folder/:id/', (request) => {
    const folder = folderOf(request);
    // A folder without a parent is the root of a tree and cannot be deleted; it is answered like
    // one that is not there.
    if (!folder?.parent) return notFound();
    const { account, organisationId } = request;
    server.areas.permissions.checkSheets(request, folder.id, 'f_datasheet_del');
    const inside = records.inside(folder.id, organisationId);
    // A sheet without its folder would be out of everybody's sight, and of the rights to it.
    const isHidden = ({ id, owner }: SheetRecord) => !owner && !records.find(id, organisationId, account);
    // Looks through all sheets of the organisation, because the account's own list would lack just
    // those that matter here. A hidden sheet that has an owner does not stop the deletion. This
    // must come before `removeFolder`, so that a refusal leaves everything in place.
    if (records.all(organisationId).some((sheet) => inside.includes(sheet.folder) && isHidden(sheet))) {
      return reply(403, { detail: '文件夹中有您无权使用的数据表，不能删除' });
    }
    // Removing gives back the function that undoes it, and the recycle bin keeps that with the
    // folder's name.
    const restore = records.removeFolder(folder, request.account);
    server.areas.recycleBin.put(request, { name: folder.name, type: 'datasheet_folder', restore });
    return {};
  });
  return records;
}
