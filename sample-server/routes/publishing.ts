/*
 * Lets people ask for reports and forms to be published, and lets requests be accepted or denied.
 * One list in memory holds everything: a request of type 0 turns into type 2 when accepted, while
 * a wish to withdraw is a second record, of type 1, beside the published one. Accepting calls
 * publish, which adds portal entries or moves a data sheet, and withdraw takes that back by the
 * entry ids and the undo that the record has kept. The demo samples are made during registration,
 * so the portal, reports, forms and accounts areas must be ready by then.
 */
import type { Id, Json } from '../../renderer/contracts/widget';
import { isRecord, recordOf, recordsIn } from '../../renderer/kernel/records';
import type { PortalEntry } from '../data/portalCatalogue';
import { DATA_CENTRE } from '../data/sheetRecords';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';

type Kind = 0 | 1 | 2 | 3;

interface Publication {
  /**
   * Numbers the request itself. The item that it is about has its own id in instance_id.
   */
  id: number;
  organisation: number;
  instance_id: Id;
  instance_name: string;
  /** 0 data sheet, 1 analysis, 2 spreadsheet report, 3 form. */
  instance_type: Kind;
  /** 0 asks for publication, 1 asks to withdraw one, 2 is published. */
  type: 0 | 1 | 2;
  /**
   * Comes from the client. Used from it are targets, with folder_id and report_name, and pc_show,
   * mobile_show, note and ad_hoc_page_id. The targets are not checked before the request is
   * accepted.
   */
  publish_info?: Json;
  /** Who has asked. */
  user: number;
  user_name: string;
  is_read: boolean;
  create_time: string;
  /** What stands in the portal for it. */
  entries: number[];
  /** Takes back what else was changed. */
  undo?(): void;
}

/** An item that somebody wants to publish. */
interface Item {
  id: Id;
  name: string;
  kind: Kind;
  /**
   * Takes 1 from the moment of asking and keeps it while published; 0 means neither. Accepting
   * therefore does not need to call it.
   */
  setStatus(status: number): void;
}

const WAITING = [0, 1];
const PUBLISHED = 2;

/** Who wants to publish what, and what is published. */
export function publishingRoutes(server: SampleServer): void {
  const { areas } = server;
  let publications: Publication[] = [];
  let lastId = 0;
  const minutesAgo = (minutes: number) => new Date(server.now.getTime() - minutes * 60_000).toISOString();
  // The defaults come first and the id last: samples can bring their own is_read and entries, but
  // nobody can choose an id.
  const add = (publication: Omit<Publication, 'id' | 'is_read' | 'entries'> & Partial<Publication>) => {
    lastId += 1;
    publications.push({ is_read: false, entries: [], ...publication, id: lastId });
  };
  const remove = (gone: Publication) => {
    // Puts a new array in place of the old one, so code here must read the variable afresh and not
    // hold on to the array.
    publications = publications.filter((one) => one !== gone);
  };

  function reportOf(id: unknown, organisation: number): Item {
    const report = areas.reports.find(id, organisation);
    if (!report) throw new RefusedRequest(404, '报表不存在');
    // Types 20 to 29 are spreadsheet reports: 21 gives kind 2, while 19 and 30 give kind 1.
    const kind = report.type >= 20 && report.type < 30 ? 2 : 1;
    return {
      ...{ id: report.id, name: report.name, kind },
      setStatus(status) {
        report.publish_status = status;
      },
    };
  }
  function formOf(id: unknown): Item {
    const { form } = areas.forms.find(id);
    return {
      ...{ id: form.id, name: form.name, kind: 3 },
      setStatus(status) {
        form.isPublished = status > 0;
      },
    };
  }
  /** It may have been deleted since. */
  function setStatus({ instance_id: id, instance_type: kind, organisation }: Publication, status: number): void {
    try {
      // A data sheet, kind 0, fits neither branch, as no status is kept for it. Both lookups may
      // throw for an item that is gone; swallowing that lets a denial or withdrawal run to its
      // end.
      if (kind === 3) formOf(id).setStatus(status);
      else if (kind > 0) reportOf(id, organisation).setStatus(status);
    } catch {
      // nothing is left to change
    }
  }

  // Analyses and spreadsheet reports count as one group here, but a form and a report with the
  // same number stay apart. Data sheets are left out, because their ids could equal a report's.
  // Ids are compared as text, since they come as numbers or as strings.
  const ofItem = (item: Item, organisation: number, type: Publication['type']) =>
    publications.find(
      (one) =>
        one.organisation === organisation &&
        one.type === type &&
        (one.instance_type === 3) === (item.kind === 3) &&
        one.instance_type !== 0 &&
        String(one.instance_id) === String(item.id),
    );
  // Copies the names as they are now, so the request goes on showing them after the person or the
  // item is renamed.
  const byRequest = ({ account, organisationId }: SampleRequest, item: Item) => ({
    ...{ organisation: organisationId, user: account.id, user_name: account.name, create_time: minutesAgo(0) },
    ...{ instance_id: item.id, instance_name: item.name, instance_type: item.kind },
  });
  const reviewers = (organisation: number) =>
    areas.accounts.peopleOf(organisation).filter(({ administers }) => administers.includes(organisation));

  // Both refusals come before anything is written, so an item has at most one open request made
  // here, and none while it is published.
  function apply(request: SampleRequest, item: Item): object {
    const { organisationId } = request;
    if (ofItem(item, organisationId, 0)) throw new RefusedRequest(400, '已申请发布，正在等待审核');
    if (ofItem(item, organisationId, PUBLISHED)) throw new RefusedRequest(400, '已经发布');
    add({ ...byRequest(request, item), type: 0, publish_info: recordOf(request.body.publish_info) });
    item.setStatus(1);
    for (const reviewer of reviewers(organisationId)) {
      areas.shellFrame.send(reviewer, {
        ...{ type: 'publish', sender: request.account.name, title: `「${item.name}」申请发布到数据门户` },
        content: `请审核「${item.name}」的发布申请。`,
      });
    }
    return { publish_status: 1 };
  }
  // Three cases: a request still waiting is simply taken back, a published item needs a second
  // request that is reviewed, and for anything else the status is just set to 0.
  function cancel(request: SampleRequest, item: Item): object {
    const { organisationId } = request;
    const waiting = ofItem(item, organisationId, 0);
    const published = ofItem(item, organisationId, PUBLISHED);
    if (waiting) remove(waiting);
    else if (published) {
      if (ofItem(item, organisationId, 1)) throw new RefusedRequest(400, '已申请取消发布，正在等待审核');
      // Carries the info of the published record along, so that the reviewer sees where the item
      // stands. The answer stays 1 because it remains published until the request is accepted.
      add({ ...byRequest(request, item), type: 1, publish_info: published.publish_info });
      return { publish_status: 1 };
    }
    item.setStatus(0);
    return { publish_status: 0 };
  }
  server.post('/api/yqt/report/:id/publish/', (request) =>
    apply(request, reportOf(request.params.id, request.organisationId)),
  );
  server.post('/api/yqt/report/:id/cancel_publish/', (request) =>
    cancel(request, reportOf(request.params.id, request.organisationId)),
  );
  server.post('/api/yqt/form/:id/publish/', (request) => apply(request, formOf(request.params.id)));
  server.post('/api/yqt/form/:id/cancel_publish/', (request) => cancel(request, formOf(request.params.id)));

  // The item's id replaces that of the request, so the lists name what can be opened.
  const isPublic = (organisation: number, kinds: readonly Kind[]) =>
    publications
      .filter((one) => one.organisation === organisation && one.type === PUBLISHED && kinds.includes(one.instance_type))
      .map((one) => ({ ...one, id: one.instance_id, name: one.instance_name }));
  // A report deleted since stays in the list, without a type.
  server.get('/api/yqt/report/public_list/', ({ organisationId }) =>
    isPublic(organisationId, [1, 2]).map(({ id, name, user_name: user }) => ({
      ...{ id, name, user },
      type: areas.reports.find(id, organisationId)?.type,
    })),
  );
  server.get('/api/yqt/form/public_list/', ({ organisationId }) =>
    isPublic(organisationId, [3]).map(({ id, name, user_name: user }) => ({ id, name, user, type: 1 })),
  );

  const base = '/api/yqt/publish_request/';
  // Ids are searched within the organisation of the request. Denied requests and withdrawn
  // publications leave the list, so they end in this 404 too.
  const find = ({ params, organisationId }: SampleRequest) => {
    const found = publications.find(
      ({ id, organisation }) => String(id) === params.id && organisation === organisationId,
    );
    if (!found) throw new RefusedRequest(404, '申请不存在，可能已由他人处理');
    return found;
  };
  const shown = ({ organisation: _organisation, entries: _entries, undo: _undo, ...publication }: Publication) =>
    publication;
  // Status compares two booleans: pending keeps types 0 and 1, and any other value keeps type 2.
  server.get(base, ({ organisationId, query }) => {
    const { status = 'pending', search = '', instance_type, user, ordering = '-create_time' } = query;
    const found = publications.filter(
      (one) =>
        one.organisation === organisationId &&
        WAITING.includes(one.type) === (status === 'pending') &&
        one.instance_name.includes(search) &&
        (!instance_type || String(one.instance_type) === instance_type) &&
        (!user || String(one.user) === user),
    );
    // Sorts before paging, so that all pages are cut from the same order.
    const { results, count } = page(inOrder(found.map(shown), ordering.split(',')), query);
    return { results, total: count };
  });
  server.get(`${base}:id/`, (request) => shown(find(request)));
  server.post(`${base}:id/read/`, (request) => {
    find(request).is_read = true;
    return {};
  });

  /** Puts an entry with the item into each folder, or a data sheet into the data centre. */
  function publish(publication: Publication): void {
    const { instance_id, instance_type, instance_name, organisation, publish_info = {} } = publication;
    const targets = recordsIn(publish_info.targets);
    // One target without a folder refuses the whole request, before anything has been changed.
    if (!targets.length || targets.some(({ folder_id }) => !folder_id)) {
      throw new RefusedRequest(400, '请选择发布位置');
    }
    if (instance_type === 0) {
      const sheet = areas.dataAssets.all(organisation).find(({ id }) => String(id) === String(instance_id));
      if (!sheet) throw new RefusedRequest(404, '数据表不存在');
      // The old values must be read before the assignment below; undo puts them back on
      // withdrawal.
      const { folder, owner, public: isShared } = sheet;
      publication.undo = () => Object.assign(sheet, { folder, owner, public: isShared });
      // A sheet has one place, so only the first target counts, and a folder id that gives no
      // number falls back to DATA_CENTRE. The sheet loses its owner, and the public flag is also
      // what publicApis.ts selects by.
      Object.assign(sheet, { folder: Number(targets[0]?.folder_id) || DATA_CENTRE, owner: undefined, public: true });
      return;
    }
    const catalogue = areas.portal.of(organisation);
    for (const { folder_id } of targets) catalogue.folder(folder_id); // all or none
    const { ad_hoc_page_id: page_id, pc_show, mobile_show, note } = publish_info;
    // A request for a single page becomes a fixed link parameter on every entry. Without a page,
    // the list is empty and parameter passing stays off.
    const parameters = page_id ? [{ name: 'ad_hoc_page_id', source: 'fixed', value: String(page_id) }] : [];
    // Remembers the new ids, since withdraw finds the entries by them and not by their name or
    // source.
    publication.entries = targets.map(({ folder_id, report_name }) => {
      // The kinds 1 to 3 serve as portal types unchanged; kind 0 has returned above. An absent
      // pc_show counts as shown, an absent mobile_show as hidden.
      const { id } = catalogue.addEntry({
        name: String(report_name || instance_name),
        ...{ type: instance_type as PortalEntry['type'], folder: Number(folder_id), note: String(note ?? '') },
        ...{
          pc_src: instance_id,
          pc_name: instance_name,
          pc_show: pc_show !== false,
          mobile_show: mobile_show === true,
        },
        ...{ parameter_passing_enabled: parameters.length > 0, link_parameters: parameters },
      });
      return id;
    });
  }
  // Filters instead of looking entries up, so one that was already deleted in the portal does no
  // harm. The undo exists for data sheets only.
  function withdraw(publication: Publication): void {
    const catalogue = areas.portal.of(publication.organisation);
    catalogue.entries = catalogue.entries.filter(({ id }) => !publication.entries.includes(id));
    publication.undo?.();
    setStatus(publication, 0);
    remove(publication);
  }

  // Compares the exact kind, so unlike ofItem it can also find a data sheet.
  const publishedOf = ({ instance_id, instance_type, organisation }: Publication) =>
    publications.find(
      (one) =>
        one.type === PUBLISHED &&
        one.organisation === organisation &&
        one.instance_type === instance_type &&
        String(one.instance_id) === String(instance_id),
    );
  // Guards accept and deny: once a request has become a publication, a second decision is refused.
  const waiting = (request: SampleRequest) => {
    const found = find(request);
    if (found.type === PUBLISHED) throw new RefusedRequest(400, '申请已由他人处理');
    return found;
  };
  server.post(`${base}:id/accept/`, (request) => {
    const publication = waiting(request);
    // Accepting a withdrawal removes both records. If the publication has gone meanwhile, just the
    // request is dropped.
    if (publication.type === 1) {
      const published = publishedOf(publication);
      remove(publication);
      if (published) withdraw(published);
      return {};
    }
    const { publish_info } = request.body;
    // Info sent by the reviewer replaces the applicant's as a whole; otherwise Object.assign gets
    // false and changes nothing. If publish throws, the type is not yet changed and the request
    // goes on waiting.
    publish(Object.assign(publication, isRecord(publish_info) && { publish_info }));
    publication.type = PUBLISHED;
    return {};
  });
  server.post(`${base}:id/deny/`, (request) => {
    const note = String(request.body.note ?? '').trim();
    if (!note) return reply(400, { detail: '请填写驳回原因' });
    const publication = waiting(request);
    remove(publication);
    // After a denied withdrawal the item is still published, so its status must stay at 1.
    if (publication.type === 0) setStatus(publication, 0);
    const applicant = areas.accounts.everybody.find(({ id }) => id === publication.user);
    const name = publication.instance_name;
    const title = publication.type === 0 ? `「${name}」的发布申请未通过` : `「${name}」没有取消发布`;
    if (applicant) {
      areas.shellFrame.send(applicant, { type: 'publish', sender: request.account.name, title, content: note });
    }
    return {};
  });
  // Withdraws a publication directly, without a request of type 1.
  server.route('DELETE', `${base}:id/`, (request) => {
    const publication = find(request);
    if (publication.type !== PUBLISHED) return reply(400, { detail: '尚未发布' });
    withdraw(publication);
    return reply(204);
  });

  // Stands below the constants that the samples use, such as add and minutesAgo; called earlier,
  // it would fail on them.
  if (server.seed === 'demo') addSamples();

  // The samples pick people by position, up to 4, so organisation 1 needs at least five.
  function addSamples(): void {
    const people = areas.accounts.peopleOf(1);
    const record = (person: number, minutes: number) => ({
      ...{
        organisation: 1,
        user: people[person]!.id,
        user_name: people[person]!.name,
        create_time: minutesAgo(minutes),
      },
    });
    const published = (id: number, entries: number[], item = reportOf(id, 1)) => {
      item.setStatus(1);
      const catalogue = areas.portal.of(1);
      const targets = entries.flatMap((entry) => {
        const { name, folder } = catalogue.entry(entry);
        // Homepages have no folder and give no target: 9001 gets one for entry 311 and none for
        // 301. Both ids still go into entries, so a withdrawal removes both.
        return folder ? [{ report_name: name, folder_id: folder, folder_name: catalogue.folder(folder).name }] : [];
      });
      const kept = { instance_id: item.id, instance_name: item.name, instance_type: item.kind };
      const publish_info = { targets, pc_show: true, mobile_show: true, note: '' };
      // Person and age follow from the id: 9067 belongs to person 1 and is 67 hours old.
      add({ ...record(id % 3, 60 * (id % 100)), ...kept, type: 2, publish_info, entries, is_read: true });
    };
    published(9001, [311, 301]);
    published(9002, [302]);
    published(9003, [321]);
    published(9064, [341]);
    published(9066, [322]);
    published(9067, [312]);
    published(701, [331], formOf(701));

    const to = (report_name: string, folder_id: Id, folder_name: string) => ({ report_name, folder_id, folder_name });
    const shownOn = { pc_show: true, mobile_show: true };
    const asks = (
      person: number,
      [instance_type, instance_id, instance_name]: [Kind, Id, string],
      publish_info?: Json,
      type: 0 | 1 = 0,
    ) => {
      // Seven publications come first, so lastId is 7 at the first request, which is 180 minutes
      // old. Each further one is 90 minutes older.
      add({ ...record(person, 90 * (lastId - 5)), instance_type, instance_id, instance_name, type, publish_info });
      if (instance_type !== 0) setStatus(publications.at(-1)!, 1);
    };
    asks(2, [2, 9063, '订单汇总'], {
      targets: [to('订单汇总', 32, '销售')],
      ...shownOn,
      note: '每周一更新，供大区经理查看',
    });
    asks(3, [1, 9031, '客户临时分析'], {
      ...{ targets: [to('大区订单数', 32, '销售')], pc_show: true, mobile_show: false, note: '只发布大区一页' },
      ad_hoc_page_id: 'regions',
    });
    asks(1, [3, 702, '设备点检表'], { targets: [to('设备点检', 33, '办公')], ...shownOn, note: '' });
    // For a data sheet the folder is one of the data centre, not of the portal.
    asks(1, [0, 118, '订单'], { targets: [to('订单', 11, '销售')], ...shownOn, note: '供其他部门做分析' });
    // Has no targets, so it can be accepted only if the reviewer sends some along.
    asks(2, [1, 9021, '销售表格']);
    // Asks to withdraw the report that was published above for entry 302.
    asks(4, [1, 9002, '车间大屏'], { targets: [], ...shownOn, note: '看板已停用' }, 1);
  }
}

/** "-create_time,name" */
function inOrder<Row extends object>(rows: Row[], terms: string[]): Row[] {
  // A missing field sorts as an empty string.
  const fieldOf = (row: Row, name: string) => (row as Record<string, unknown>)[name] ?? '';
  return rows.toSorted((one, other) => {
    for (const term of terms) {
      const [left, right] = [one, other].map((row) => fieldOf(row, term.replace(/^-/, '')));
      // The type of the left value decides. Text is compared with its digits as numbers, so A2
      // comes before A10.
      const result =
        typeof left === 'number'
          ? left - Number(right)
          : String(left).localeCompare(String(right), 'zh', { numeric: true });
      // Zero means a tie, and the next term decides.
      if (result) return term.startsWith('-') ? -result : result;
    }
    return 0;
  });
}
