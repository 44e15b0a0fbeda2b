/*
 * Sets up the HTTP routes for forms, their folders, records, approvals, view settings and attached
 * files, and returns the lookups that other areas of the server use. Most handlers find the form,
 * check a right, and leave the work on records to FormRecords and the work on the tree to
 * FormFolders. Forms in use are kept in all, while ever also keeps the deleted ones, whose data
 * sheets can still be read. Deleting hands the recycle bin a function that puts things back.
 * Forms, settings and files live in memory for as long as the server does.
 */
import { randomUUID } from 'node:crypto';
import type { FormSchema } from '../../renderer/contracts/form';
import type { FormOperation } from '../../renderer/contracts/grants';
import type { ActionId } from '../../renderer/contracts/permissions';
import type { Id } from '../../renderer/contracts/widget';
import { listOf } from '../../renderer/kernel/records';
import type { Account } from '../data/company';
import { FormFolders } from '../data/formFolders';
import { FormRecords, referencesTo } from '../data/formRecords';
import { sampleForms } from '../data/forms';
import { ledgerWorkbook } from '../data/forms/ledgerWorkbook';
import { notFound, RefusedRequest, reply, type SampleRequest, sendUpload, type UploadedFile } from '../http';
import { checkOwnIds } from '../ownIds';
import type { SampleServer } from '../server';
import { quoted } from '../store';

const WORKBOOK = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * The lookups differ when nothing is found: find throws a 404 refusal, ofSheet gives undefined,
 * and sheetOf gives back the id that it was asked for.
 */
export interface FormsControl {
  /**
   * The same array for the whole life of the server. Deleting and restoring change it in place, so
   * whoever holds it sees the forms in use.
   */
  all: FormRecords[];
  find(id: unknown): FormRecords;
  /** The form of a data sheet, also a deleted one: its sheet stays, and is open to nobody else than before. */
  ofSheet(sheet: Id): FormRecords | undefined;
  /** The data sheet that an id means: readers ask for the records of a form by the form's own id. */
  sheetOf(id: string): string;
}

/** Forms with the records that people enter, approve and refer to, and the files that they attach. */
export function formRoutes(server: SampleServer): FormsControl {
  const isDemo = server.seed === 'demo';
  checkOwnIds('forms', sampleForms);
  // Other seeds start without any form. The spread comes second, so a sample that sets isPublished
  // itself overrides the default.
  const all = isDemo ? sampleForms.map((form) => new FormRecords(server, { isPublished: true, ...form })) : [];
  // A copy, because forms are taken out of all in place and have to stay here.
  const ever = [...all];
  // Passed as a function, so the time is read when a folder needs it and not while the routes are
  // set up.
  const folders = new FormFolders(() => server.areas.dataAssets.hoursAgo(0));
  if (isDemo) {
    const [office, workshop] = ['行政', '设备'].map((name) => folders.add(name, 'all').id);
    const places: Record<number, number | undefined> = { 701: office, 702: workshop, 703: workshop };
    for (const [age, { form }] of all.entries()) {
      // Spreads the samples over time: the first form dates from 700 hours ago, the second from
      // 600, and so on. A form without a place of its own goes to the top folder, 'all'.
      folders.put(form.id, places[form.id] ?? 'all', server.areas.dataAssets.hoursAgo(700 - age * 100));
    }
  }
  const find = (id: unknown) => {
    // Ids are compared as text, because they come as strings from an address and as numbers from
    // code or JSON.
    const found = all.find(({ form }) => String(form.id) === String(id));
    if (!found) throw new RefusedRequest(404, '表单不存在');
    return found;
  };
  const formOf = ({ params }: SampleRequest) => find(params.id);
  /** The form of a request for which the account needs a right. */
  const formFor = (operation: FormOperation, request: SampleRequest) => {
    const form = formOf(request);
    // The result is not used: demand has to throw to keep an account out.
    form.demand(operation, request.account);
    return form;
  };
  /** Approvers hear of a new record, and who made it when it is approved. */
  const tell = ({ account }: SampleRequest, isReceiver: (one: Account) => boolean, title: string, content: string) => {
    // Whoever acts is left out, so an approver who enters a record himself gets no message about
    // it.
    const receivers = server.areas.accounts.peopleOf(1).filter((one) => one.id !== account.id && isReceiver(one));
    for (const one of receivers)
      server.areas.shellFrame.send(one, { type: 'approval', sender: account.name, title, content });
  };
  const forms = '/api/yqt/form/';
  const records = `${forms}:id/data/`;

  const summaries = ({ query }: SampleRequest) => ({
    results: all
      // Those that can be filled in: also a form that was designed a moment ago.
      .filter(({ fields }) => query.published !== 'true' || fields.length > 0)
      .map(({ form }) => folders.summaryOf(form)),
  });
  server.get(`${forms}my_list/`, summaries);
  server.get(`${forms}all_list/`, summaries);

  // Trims the name first, so a missing name and one of spaces only are refused alike.
  const nameOf = ({ body }: SampleRequest) => {
    const name = String(body.name ?? '').trim();
    if (!name) throw new RefusedRequest(400, '名称不能为空');
    return name;
  };
  // Both move routes may send the new order of the target folder along. Without a list the order
  // stays as it is.
  const sort = (folder: unknown, { subs_sort }: SampleRequest['body']) => {
    if (Array.isArray(subs_sort)) folders.find(folder).subs_sort = subs_sort;
  };
  let lastId = Math.max(710, ...all.map(({ form }) => form.id)); // one in the recycle bin keeps its own
  const addForm = (name: string, folder: unknown, schema: FormSchema) => {
    // The counter only goes up, so no id is given out twice. Without sample forms the first new
    // form gets 711, and its sheet 1711.
    lastId += 1;
    const id = lastId;
    // Looked up before the form joins the lists, so a lookup that fails leaves no form behind.
    const place = folders.find(folder).id;
    const form = new FormRecords(server, { id, name, sheet: 1000 + id, schema, records: () => [] });
    all.push(form);
    ever.push(form);
    folders.put(id, place);
    return { id, name, publish_status: 0, config: schema };
  };
  server.get(`${forms}tree/`, () => folders.tree(all));
  const check = (request: SampleRequest, right: ActionId) => server.areas.permissions.check(request, right);
  server.post(forms, (request) => {
    check(request, 'f_form_add');
    return addForm(nameOf(request), request.body.folder, { type: 'object', displayType: 'column', properties: {} });
  });
  server.post(`${forms}folder/`, (request) => folders.add(nameOf(request), request.body.parent));
  server.route('PATCH', `${forms}folder/:id/`, (request) =>
    Object.assign(folders.find(request.params.id), { name: nameOf(request) }),
  );
  server.route('DELETE', `${forms}folder/:id/`, (request) => {
    check(request, 'f_form_del');
    const folder = folders.find(request.params.id);
    // Covers the folders inside this one as well, so forms further down go with it.
    const ids = folders.inside(folder.id);
    const gone = all.filter(({ form }) => ids.includes(folders.folderOf(form.id)));
    // Checked before anything is removed: a single published form keeps the whole folder with its
    // contents in place.
    if (gone.some(({ form }) => form.isPublished)) {
      throw new RefusedRequest(400, '文件夹中有已申请发布的表单，不可删除');
    }
    // remove returns the function that puts the folders back, which the recycle bin needs later.
    const restoreFolders = folders.remove(ids);
    // Refills the same array instead of replacing it, because the returned control and the other
    // routes hold on to it.
    all.splice(0, all.length, ...all.filter((form) => !gone.includes(form)));
    const restore = () => {
      // Folders come back before the forms that belong in them.
      restoreFolders();
      all.push(...gone);
    };
    server.areas.recycleBin.put(request, { name: folder.name, type: 'form_folder', restore });
    return reply(204);
  });
  server.post(`${forms}folder/:id/move/`, ({ params, body }) => {
    const folder = folders.move(params.id, body.parent);
    sort(body.parent, body);
    return folder;
  });
  server.post(`${forms}:id/move/`, (request) => {
    const { form } = formOf(request);
    folders.put(form.id, request.body.folder);
    sort(request.body.folder, request.body);
    return folders.summaryOf(form);
  });
  server.post(`${forms}:id/copy/`, (request) => {
    check(request, 'f_form_add');
    const { form } = formOf(request);
    // Only the design is copied: the new form starts without records. The clone keeps later
    // changes of one schema away from the other. Without a target folder the copy lands beside its
    // original.
    return addForm(nameOf(request), request.body.folder ?? folders.folderOf(form.id), structuredClone(form.schema));
  });
  server.route('DELETE', `${forms}:id/`, (request) => {
    check(request, 'f_form_del');
    const form = formOf(request);
    if (form.form.isPublished) throw new RefusedRequest(400, '已申请发布，不可删除');
    // The form leaves only the list of those in use. Its place in the folders is not touched, so
    // restoring takes no more than a push.
    all.splice(all.indexOf(form), 1);
    server.areas.recycleBin.put(request, { name: form.form.name, type: 'form', restore: () => void all.push(form) });
    return reply(204);
  });
  server.get(`${forms}:id/`, (request) => {
    // Some forms send their schema as JSON text instead of an object, and the PATCH route accepts
    // both.
    const { id, name, schema, sentAsText, isPublished } = formOf(request).form;
    return { id, name, publish_status: isPublished ? 1 : 0, config: sentAsText ? JSON.stringify(schema) : schema };
  });
  server.route('PATCH', `${forms}:id/`, (request) => {
    check(request, 'f_form_edit');
    const records = formOf(request);
    const { form } = records;
    const { name, config } = request.body;
    // A name that is left out is no change, but an empty one is refused before anything is
    // written.
    if (name !== undefined && !String(name).trim()) return reply(400, { detail: '名称不能为空' });
    if (name !== undefined) form.name = String(name).trim();
    if (config !== undefined) form.schema = typeof config === 'string' ? JSON.parse(config) : config;
    // Comes after the new name and schema are set, because the columns of the data sheet follow
    // the fields.
    records.keepSheet();
    return { id: form.id, name: form.name, config: form.schema, publish_status: form.isPublished ? 1 : 0 };
  });

  server.get(records, (request) => formFor('see', request).pageOf(request));
  // Creates the record, starts the form's flows for it and then tells the approvers. The answer
  // holds only what the account may see.
  server.post(records, (request) => {
    const form = formFor('add', request);
    const made = form.shown(form.create(request.body.data, request.account), request.account);
    form.startFlows([Number(made.id)], request.account);
    // A form without an approval has no approvers, so nobody is told.
    const { approvers = [] } = form.approval ?? {};
    const { name } = form.form;
    tell(
      request,
      ({ id }) => approvers.includes(id),
      `「${name}」的填报记录等待审批`,
      '有新的填报记录提交，轮到您审批。',
    );
    return made;
  });
  server.post(`${records}batch/`, (request) => {
    const form = formFor('import', request);
    const list = request.body.data_list;
    if (!Array.isArray(list)) return reply(400, { detail: '缺少表单数据' });
    // Collects the ids as records are made, so that a failure takes back exactly these and no
    // others.
    const made: number[] = [];
    try {
      for (const data of list) made.push(form.create(data, request.account).id);
    } catch (error) {
      form.remove(made); // all or none
      throw error;
    }
    // Flows start only when the whole list is in, so a refused batch has set nothing off.
    form.startFlows(made, request.account);
    return { count: made.length };
  });
  server.post(`${records}batch_delete/`, (request) => {
    const { ids } = request.body;
    if (!Array.isArray(ids)) return reply(400, { detail: '请选择记录' });
    const form = formFor('delete', request);
    // Records outside the account's rights are passed over and stay, without refusing the rest.
    form.remove(ids.filter((id) => form.isFor(form.find(id), request.account)));
    return { count: ids.length };
  });

  const one = `${records}:record/`;
  // A record that the account may not see gives the same 404 text as a deleted one, so the answer
  // does not tell whether it exists.
  const recordOf = (request: SampleRequest) => {
    const form = formFor('see', request);
    const record = form.find(request.params.record);
    if (!form.isOpenTo(record, request.account)) throw new RefusedRequest(404, '记录不存在或已被删除');
    return record;
  };
  // Stricter than recordOf: some records are open to an account for reading although its right to
  // change does not reach them. That case is a 403, because the account sees the record anyway.
  const ownOf = (request: SampleRequest) => {
    const record = recordOf(request);
    if (!formOf(request).isFor(record, request.account)) throw new RefusedRequest(403, '您没有这个表单的相应权限');
    return record;
  };
  server.get(one, (request) => formOf(request).shown(recordOf(request), request.account));
  server.route('PATCH', one, (request) => {
    // Evaluated from left to right: the right to edit in this form comes first, then the right to
    // this record.
    const [form, record] = [formFor('edit', request), ownOf(request)];
    form.update(record, request.body.data, request.account);
    return form.shown(record, request.account);
  });
  server.route('DELETE', one, (request) => {
    formFor('delete', request).remove([ownOf(request).id]);
    return reply(204);
  });
  // Approving and taking it back share a handler. Being an approver counts here, not a right to
  // edit, but the record has to be visible to the account.
  for (const action of ['approve', 'unapprove'] as const) {
    server.post(`${one}${action}/`, (request) => {
      const { account } = request;
      const [form, record] = [formOf(request), recordOf(request)];
      if (!form.approval?.approvers.includes(account.id)) return reply(403, { detail: '您不是该表单的审核人' });
      // approve tells whether it changed anything, so a repeated approval, or taking back one that
      // was never given, ends as a 400.
      if (!form.approve(record, account, action)) {
        return reply(400, { detail: action === 'approve' ? '您已审核过该单据' : '您还没有审核该单据' });
      }
      const { approval_status, approval_progress } = form.shown(record, account);
      // With several approvers the status turns to audited only with the last one needed, so the
      // author hears once and not for every approval.
      if (action === 'approve' && approval_status === 'audited') {
        const title = `「${form.form.name}」的填报记录已通过审批`;
        // Compares the id of the author, as names can change. An author who gives the last
        // approval himself is not told.
        tell(request, ({ id }) => id === record.made_by, title, `${account.name}同意了您提交的记录。`);
      }
      return { approval_status, approval_progress };
    });
  }
  // One log holds both kinds of entries, and this splits it between the two routes below.
  const isApproval = (action: string) => action === 'approve' || action === 'unapprove';
  server.get(`${one}operation_logs/`, (request) => {
    const history = formOf(request).historyOf(recordOf(request), request.account);
    return history.filter(({ action }) => !isApproval(action));
  });
  server.get(`${one}approval_logs/`, (request) => recordOf(request).logs.filter(({ action }) => isApproval(action)));
  server.get(`${one}ai_source/`, (request) => listOf(recordOf(request).ai_source));
  server.get(`${one}references/`, (request) =>
    referencesTo(all, formOf(request), recordOf(request).id, request.account),
  );

  // Searches through the same select as the list of records, with the filter as JSON text just as
  // a query would bring it. When a record is being edited, exclude_id keeps it from counting as
  // its own duplicate. At most 20 matches are returned.
  server.post(`${forms}:id/check_duplicate/`, (request) => {
    const { field, value, exclude_id } = request.body;
    const path = String(field ?? '');
    const results = formOf(request)
      .select({ ...request, query: { filters: JSON.stringify([{ field: path, operator: 'eq', value }]) } })
      .filter(({ id }) => String(id) !== String(exclude_id ?? ''))
      .slice(0, 20)
      .map(({ id }) => ({ id, value }));
    return { duplicate: results.length > 0, results };
  });
  server.get('/api/yqt/permissions/form/:id/', (request) => ({ data: formOf(request).rightsOf(request.account) }));
  server.get(`${forms}:id/field_permissions/`, (request) => formOf(request).restrictedFields(request.account));

  // Settings are kept for each kind, form, account and scope. User 103 sorting form 701 without a
  // scope has the key "sort_config:701:103:".
  const settings = new Map<string, unknown>();
  for (const kind of ['sort_config', 'filter_config']) {
    const path = `${forms}:id/${kind}/`;
    // A GET brings the scope in its query and a PUT may bring it in its body, and both have to
    // lead to the same key.
    const keyOf = ({ params, query, body, account }: SampleRequest) =>
      [kind, params.id, account.id, query.scope ?? body.scope ?? ''].join(':');
    // Nothing saved yet is a normal answer of null, not a 404.
    server.get(path, (request) => reply(200, settings.get(keyOf(request)) ?? null));
    server.route('PUT', path, (request) => {
      // The scope is already part of the key, so it is not stored or returned with the settings.
      const { scope: _scope, ...kept } = request.body;
      settings.set(keyOf(request), kept);
      return kept;
    });
    server.route('DELETE', path, (request) => {
      settings.delete(keyOf(request));
      return reply(204);
    });
  }

  server.get(`${forms}data/option_values/`, ({ query, account }) => {
    const { form_id, value_field: value = '', label_field: label } = query;
    // Without a label field, or with an empty one, the values serve as their own labels.
    return { results: find(form_id).options(value, label || value, account) };
  });
  server.get('/api/yqt/datasheet/:id/option_fields/', ({ params, account }) =>
    server.store.columns(params.id ?? '', account).map(({ name, o_name }) => ({ id: o_name, o_name, name })),
  );
  server.post('/api/yqt/datasheet/:id/option_values/', async ({ params, body, account, organisationId }) => {
    const named = server.store.columns(params.id ?? '', account);
    // Takes the name shown or the original one, and puts only a name that the store itself listed
    // into the SQL. What the request sent is compared but not inserted, and an unknown column ends
    // as a 400.
    const column = (wanted: unknown) => {
      const found = named.find(({ name, o_name }) => name === wanted || o_name === wanted);
      if (!found) throw new RefusedRequest(400, `数据表没有“${wanted}”列`);
      return quoted(found.name);
    };
    const value = column(body.value_column);
    const { sql, values } = server.store.sheet(params.id ?? '', account);
    // Gives one row for each different value, in order and without nulls. When a value has several
    // labels, min picks one of them, so it does not appear twice.
    const choices = `select ${value}, min(${column(body.label_column ?? body.value_column)}) from (${sql})
      where ${value} is not null group by 1 order by 1`;
    const { data } = await server.store.run(organisationId, { sql: choices, values }, { rows: 5000 });
    return { data: data.map(([stored, label]) => ({ value: stored, label })) };
  });

  const files = new Map<string, UploadedFile>();
  // Takes only the first file of an upload.
  server.post('/api/yqt/attach/', ({ files: [file] }) => {
    if (!file) return reply(400, { detail: '没有文件' });
    const key = randomUUID();
    files.set(key, file);
    // The name is encoded because it may hold spaces, slashes or other signs that would break the
    // path.
    return { file: `/media/attach/${key}/${encodeURIComponent(file.name)}` };
  });
  // A picture in a page brings no login with it: whoever knows its address gets it, and nobody can guess that.
  const open = { open: true };
  // Only the key finds the file. The name in the address plays no part in the lookup.
  server.get(
    '/media/attach/:key/:name',
    ({ params }) => {
      const file = files.get(params.key ?? '');
      return file ? sendUpload(file) : notFound();
    },
    open,
  );
  // Apart from the workbook, any name gives a picture with that name written on it, so a sample
  // picture is never missing.
  server.get(
    '/media/samples/:name',
    ({ params: { name = '' } }) =>
      name === '台账导入.xlsx'
        ? reply(200, ledgerWorkbook(), { 'content-type': WORKBOOK })
        : reply(200, samplePicture(name.replace(/\.svg$/, '')), { 'content-type': 'image/svg+xml' }),
    open,
  );
  // Form 711 leads to its sheet "1711". An id that belongs to no form in use is taken for a sheet
  // id already and returned as it is.
  const sheetOf = (id: string) => String(all.find(({ form }) => String(form.id) === id)?.form.sheet ?? id);
  // Looks in ever, so that the sheet of a deleted form still finds the form whose rights apply to
  // it.
  const ofSheet = (sheet: Id) => ever.find(({ form }) => String(form.sheet) === String(sheet));
  return { all, find, ofSheet, sheetOf };
}

function samplePicture(title: string): string {
  // The title becomes text inside the SVG, where these three signs would be read as markup and
  // could break the picture.
  const safe = title.replace(/[<&>]/g, '');
  return `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="420" font-family="sans-serif"><rect width="640" height="420" fill="#e7f0fb"/><path d="M0 420V300l150-110 130 90 120-140 240 180v100z" fill="#9dbce0"/><circle cx="510" cy="90" r="40" fill="#ffd666"/><text x="32" y="60" font-size="30" fill="#1f3b5c">${safe}</text></svg>`;
}
