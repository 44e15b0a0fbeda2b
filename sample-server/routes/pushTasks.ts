/*
 * Keeps push tasks in a JobBook, which calls send for a run, and offers routes to list, edit, run
 * and switch them. The send function reads the first row of the task's data sheet, fills title and
 * text from it and puts the message into control.sent. It throws when a message cannot be made.
 * The log of runs serves the history and the recall route.
 */
import { reply } from '../http';
import { JobBook, ordered } from '../jobs/JobBook';
import { finished, messages, type StoredMessage } from '../jobs/messages';
import { page } from '../paging';
import type { SampleServer } from '../server';

/** Messages with the values of data sheets. What was sent lies in `control.sent`. */
export function pushTaskRoutes(server: SampleServer): { tasks: JobBook<StoredMessage> } {
  const { store, control } = server;
  const base = '/api/yqt/push_task';
  const tasks: JobBook<StoredMessage> = new JobBook(4200, send);
  // Ids of runs in the log that were recalled, so that a second recall is refused.
  const recalled = new Set<number>();

  async function send(task: StoredMessage) {
    const { organisation, data_sheet, params = [], title = '', content = '', type, receivers, email_to = [] } = task;
    const row: Record<string, unknown> = {};
    if (data_sheet) {
      const author = server.areas.accounts.everybody.find(({ id }) => id === task.author);
      // The sheet is read as the task's author, so a task with a sheet cannot run once that
      // account is gone.
      if (!author) throw new Error('创建人已不在组织中');
      const select = store.sheet(data_sheet, author, params);
      const { columns, data } = await store.run(organisation, select, { rows: 1 });
      // Texts name columns as the source does: people may have given them other names since.
      const sources = new Map(store.columns(data_sheet, author).map(({ name, o_name }) => [name, o_name]));
      // If 大区 is now shown as 区域, its value is still stored under 大区, which the text uses. A
      // column without a source name keeps its own, and without any row the record stays empty.
      for (const [place, cell] of data[0]?.entries() ?? []) row[sources.get(columns[place]!) ?? columns[place]!] = cell;
    }
    const people = type === 1 ? email_to : (receivers?.users ?? []).map(({ name }) => name);
    // Departments alone are enough to send, but the count returned covers just the people named.
    if (!people.length && !receivers?.departments.length) throw new Error('没有接收人');
    const now = new Date();
    // Both texts are finished before push is called, so if either throws, nothing is sent.
    control.sent.push({
      task: task.id,
      type,
      receivers: people,
      title: finished(title, row, now),
      content: finished(content, row, now),
    });
    return { count: people.length, note: '' };
  }

  if (server.seed === 'demo') {
    for (const task of messages(server.now).toReversed()) tasks.add(task, 1);
    for (let place = 0; place < 60; place++) {
      const task = tasks.jobs[place % tasks.jobs.length]!;
      // Steps back 2.5 hours for each entry, so the sample log runs from newest to oldest and
      // spans 150 hours.
      const start = new Date(server.now.getTime() - (place + 1) * 9_000_000);
      const isFailed = task.last_result === '-1';
      tasks.log.push({
        id: tasks.newId(),
        organisation: 1,
        task: task.id,
        task_name: task.name,
        task_type: task.type,
        start_time: start.toISOString(),
        end_time: new Date(start.getTime() + 4000).toISOString(),
        duration: 4,
        count: isFailed ? 0 : 2,
        type: place % 9 === 0 ? 1 : 0,
        status: isFailed ? -1 : 0,
        note: isFailed ? '应用没有应答' : '',
      });
    }
  }

  server.get(`${base}/`, ({ query, organisationId }) => {
    const { type, search, activate } = query;
    const found = tasks
      .of(organisationId)
      .filter(
        (task) =>
          (!type || String(task.type) === type) &&
          (!search || task.name.includes(search)) &&
          (!activate || String(Boolean(task.activate)) === activate),
      );
    return page(ordered(found, query.ordering), query);
  });
  const shown = ({ organisation: _own, author: _author, ...task }: StoredMessage) => task;
  server.get(`${base}/:id/`, (request) => shown(tasks.find(request, request.params.id)));
  // The body may override activate, but not user and author, which come after it.
  server.post(`${base}/`, ({ body, organisationId, account }) => ({
    data: { id: tasks.add({ activate: true, ...body, user: account.name, author: account.id }, organisationId).id },
  }));
  server.route('PATCH', `${base}/:id/`, (request) => {
    const task = tasks.find(request, request.params.id);
    const { id, organisation } = task;
    // The id and organisation are put back after the body. Whoever edits becomes the author, so
    // later runs read the sheet as that person.
    return shown(Object.assign(task, request.body, { id, organisation, author: request.account.id }));
  });
  server.post(`${base}/deletemany/`, (request) => {
    tasks.remove(tasks.named(request));
    return {};
  });
  server.post(`${base}/batch_run/`, (request) => {
    // Not awaited: the answer comes at once, and clients can follow the runs through batch_status.
    for (const task of tasks.named(request)) void tasks.run(task);
    return {};
  });
  server.post(`${base}/batch_status/`, (request) => tasks.named(request).map(({ id, status = 0 }) => ({ id, status })));
  for (const [path, activate] of [
    ['batch_enable', true],
    ['batch_disable', false],
  ] as const) {
    server.post(`${base}/${path}/`, (request) => {
      for (const task of tasks.named(request)) task.activate = activate;
      return {};
    });
  }

  server.get('/api/yqt/push_task_log/', (request) => tasks.runs(request));
  server.post('/api/yqt/push_task_log/:id/recall/', ({ params, organisationId }) => {
    const entry = tasks.log.find(({ id, organisation }) => String(id) === params.id && organisation === organisationId);
    // Covers an unknown run as well as a failed one, since undefined is not 0 either.
    if (entry?.status !== 0) return reply(400, { detail: '这次推送不能撤回' });
    if (recalled.has(Number(entry.id))) return reply(400, { detail: '消息已经撤回' });
    recalled.add(Number(entry.id));
    entry.note = '已撤回';
    return {};
  });
  return { tasks };
}
