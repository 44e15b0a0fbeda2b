/*
 * Serves reports and their folders from one store, which it creates and returns to the caller.
 * Handlers that take an id resolve it with helpers that throw a 404, so the code after them can
 * count on an object. What the lists show depends on the reader's rights for each kind of report.
 * Deleting takes things out of the store and hands the function that brings them back to the
 * recycle bin.
 */
import type { ParamsConfig } from '../../renderer/contracts/query';
import { REPORT_RIGHTS } from '../../renderer/contracts/reportRights';
import { reportKind } from '../../renderer/kernel/reportKind';
import { conflict, contentHash } from '../contentHash';
import { type ReportFolder, ReportRecords, type StoredReport } from '../data/reportRecords';
import { RefusedRequest, Reply, type SampleRequest } from '../http';
import { page } from '../paging';
import { checkOwnSheets, reportsInPortal } from '../permissions/portalContent';
import type { SampleServer } from '../server';

/** Live pages tell of what state they are. */
const withHash = (report: StoredReport): StoredReport & { content_hash?: string } =>
  report.type === 30 ? { ...report, content_hash: contentHash(report.setting) } : report;

/** Reports of every kind, and the folders in which they stand. */
export function reportRoutes(server: SampleServer): ReportRecords {
  const records = new ReportRecords(server, server.seed === 'demo');
  const reportOf = ({ params, organisationId }: SampleRequest) => {
    const report = records.find(params.id, organisationId);
    if (!report) throw new RefusedRequest(404, '报表不存在');
    return report;
  };
  const folderOf = ({ organisationId }: SampleRequest, id: unknown): ReportFolder => {
    const folder = records.folder(id, organisationId);
    if (!folder) throw new RefusedRequest(404, '文件夹不存在');
    return folder;
  };
  // Trims before testing, so a name of blanks is refused like a missing one.
  const nameOf = ({ body }: SampleRequest) => {
    const name = String(body.name ?? '').trim();
    if (!name) throw new RefusedRequest(400, '名称不能为空');
    return name;
  };
  // Without an array in the body the folder keeps the order it has.
  const sort = (folder: ReportFolder, { subs_sort }: Record<string, unknown>) => {
    if (Array.isArray(subs_sort)) folder.subs_sort = subs_sort;
  };

  const { permissions } = server.areas;
  // Asks for the rights once and returns a test for single reports, so a long list costs four
  // questions and not four for each report.
  const maySee = (request: SampleRequest) => {
    const seen = (['dashboard', 'adHoc', 'spreadsheet', 'html'] as const).filter((kind) =>
      permissions.holds(request, REPORT_RIGHTS[kind].see),
    );
    return (report: StoredReport) => seen.includes(reportKind(report));
  };

  server.get('/api/yqt/report/simplelist/', (request) =>
    records
      .of(request.organisationId)
      .filter(maySee(request))
      .map(({ id, name, type }) => ({ id, name, type, version: 2 })),
  );
  server.get('/api/yqt/report/tree/', (request) =>
    records.tree(request.organisationId, request.query.kind, maySee(request)),
  );
  server.get('/api/yqt/report/own/', (request) => {
    const { query, organisationId } = request;
    const { folder, search = '', kind } = query;
    // Undefined stands for no limit by folder. An unknown folder ends as 404, not as an empty
    // list.
    const inside = folder ? records.inside(folderOf(request, folder).id, organisationId) : undefined;
    // Rights and search apply before paging, so page gets nothing this reader may not see. The
    // setting is left out of the rows; the route for a single report delivers it.
    const found = records
      .of(organisationId, kind)
      .filter(maySee(request))
      .filter((report) => (!inside || inside.includes(report.folder)) && report.name.includes(search))
      .map(({ setting: _setting, ...report }) => report);
    return page(found, query);
  });

  server.post('/api/yqt/report/folder/', (request) => {
    const parent = folderOf(request, request.body.parent);
    return records.addFolder(nameOf(request), parent.id, request.organisationId);
  });
  server.get('/api/yqt/report/folder/:id/', (request) => folderOf(request, request.params.id));
  // Takes only the name from the body. An empty one is refused before anything is written, as
  // arguments are evaluated before Object.assign runs.
  server.route('PATCH', '/api/yqt/report/folder/:id/', (request) =>
    Object.assign(folderOf(request, request.params.id), {
      name: nameOf(request),
      update_time: records.hoursAgo(0),
    }),
  );
  server.route('DELETE', '/api/yqt/report/folder/:id/', (request) => {
    const folder = folderOf(request, request.params.id);
    // The root is the folder without a parent.
    if (!folder.parent) throw new RefusedRequest(400, '根目录不能删除');
    // Whoever deletes a folder deletes what is in it, also what he doesn't see.
    const inside = records.inside(folder.id, request.organisationId);
    const gone = records.of(request.organisationId).filter((one) => inside.includes(one.folder));
    // One check for each kind that occurs: ten dashboards and one spreadsheet take two. The result
    // isn't used, so a refusal has to be thrown, and that must happen before removeFolder.
    for (const kind of new Set(gone.map(reportKind))) {
      server.areas.permissions.check(request, REPORT_RIGHTS[kind].del);
    }
    // A single report with a publish status other than 0 keeps the whole folder from being
    // deleted.
    if (gone.some(({ publish_status }) => publish_status)) {
      throw new RefusedRequest(400, '文件夹中有已申请发布的报表，不可删除');
    }
    // Comes before the bin, whose entry needs the way back that removeFolder returns.
    const restore = records.removeFolder(folder.id, request.organisationId);
    server.areas.recycleBin.put(request, { name: folder.name, type: 'report_folder', restore });
    return {};
  });
  server.post('/api/yqt/report/folder/:id/move/', (request) => {
    const folder = folderOf(request, request.params.id);
    const parent = folderOf(request, request.body.parent);
    // Keeps the folders a tree. If 5 stands in 3 and 3 were moved into 5, the two would form a
    // ring that no longer hangs from the root.
    if (records.inside(folder.id, request.organisationId).includes(parent.id)) {
      throw new RefusedRequest(400, '不能移动到自身');
    }
    folder.parent = parent.id;
    // The order sent along is that of the target folder, not of the folder moved.
    sort(parent, request.body);
    return folder;
  });

  server.post('/api/yqt/report/', (request) => {
    const { type, setting = {}, version } = request.body;
    // Refuses text that isn't a number, which becomes NaN, as well as null, an empty text and 0.
    if (!Number(type)) throw new RefusedRequest(400, '报表类型不正确');
    const report = { name: nameOf(request), type: Number(type), setting, version };
    // Who saves his work as a copy has what the original has.
    checkOwnSheets(server, request, setting, records.of(request.organisationId));
    return records.addReport(report, folderOf(request, request.body.folder));
  });
  server.get('/api/yqt/report/:id/', (request) => {
    const report = reportOf(request);
    // Either the right for this kind or a place in the portal is enough. The search in the portal
    // compares objects, so reportsInPortal has to return the stored records themselves.
    if (!maySee(request)(report) && !reportsInPortal(server, request).includes(report))
      throw new RefusedRequest(403, '没有查看该报表的权限');
    const { account } = request;
    // The report's own watermark wins, and only null or undefined falls through to the one for the
    // account.
    const watermark = report.watermark ?? server.areas.watermarks.over('users', account.id, account);
    // Order decides here: the null gives way to a conversation id in the report, while the
    // watermark found above replaces the report's.
    return { ai_conversation_id: null, ...withHash(report), watermark };
  });
  server.get('/api/yqt/rs/:id/params/', (request) => {
    const { setting } = reportOf(request) as { setting?: { paramsConfig?: Partial<ParamsConfig> } };
    return setting?.paramsConfig?.paramsManagement?.paramsConfig ?? [];
  });
  server.route('PATCH', '/api/yqt/report/:id/', (request) => {
    const report = reportOf(request);
    // The expected hash is split off so that it isn't saved as a field of the report.
    const { expected_content_hash: expected, ...changes } = request.body;
    if ('name' in changes) nameOf(request);
    // Taken before the change, as it is compared with what the sender last saw. Only type 30 has a
    // hash; for other types it is undefined, and an expected hash sent for them ends as a
    // conflict.
    const { content_hash } = withHash(report);
    if (expected && expected !== content_hash) return conflict(content_hash);
    // Only what this report already uses is passed along, whereas a new report is compared with
    // all those of the organisation.
    if ('setting' in changes) checkOwnSheets(server, request, changes.setting, [report]);
    // The id comes last, so one in the body has no effect. The hash is computed after the change
    // and is the one to expect next time.
    return withHash(Object.assign(report, changes, { id: report.id, update_time: records.hoursAgo(0) }));
  });
  server.route('DELETE', '/api/yqt/report/:id/', (request) => {
    const report = reportOf(request);
    if (report.publish_status) throw new RefusedRequest(400, '已申请发布，不可删除');
    // Type 30 and up is html_bi, 20 to 29 is report, and anything lower, such as 10, is dashboard.
    const type = report.type >= 30 ? 'html_bi' : report.type >= 20 ? 'report' : 'dashboard';
    // The report is removed while the arguments are being built; remove returns the way back.
    server.areas.recycleBin.put(request, { name: report.name, type, restore: records.remove(report) });
    return {};
  });
  server.post('/api/yqt/report/:id/move/', (request) => {
    const folder = folderOf(request, request.body.folder);
    sort(folder, request.body);
    return Object.assign(reportOf(request), { folder: folder.id });
  });
  server.post('/api/yqt/report/:id/copy/', (request) => {
    const report = reportOf(request);
    // Without a folder in the body the copy stands beside the original.
    return records.addReport(
      { ...report, name: nameOf(request) },
      folderOf(request, request.body.folder ?? report.folder),
    );
  });
  server.get('/api/yqt/report/:id/export/', (request) => {
    const { id, name, type, setting } = reportOf(request);
    // The filename*= form takes percent-encoded UTF-8, which lets Chinese names through a header:
    // 日报 becomes %E6%97%A5%E6%8A%A5.
    const disposition = `attachment; filename*=UTF-8''${encodeURIComponent(name)}.json`;
    return new Reply(200, { id, name, type, setting }, { 'content-disposition': disposition });
  });

  return records;
}
