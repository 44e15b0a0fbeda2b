/*
 * Plays the server's side for devices that run automation tasks: they fetch tasks, report
 * triggers, announce conversations and call tools that need the server's data. Tasks, runs and
 * announcements live in one `control` object in memory, which the routes share with whoever called
 * `automationRoutes`. A task must be put there before a device can fetch it or report a run of it.
 * The tools work with the account of the request, so a device gets what its user may see.
 */
import type { AutomationTask } from '../../bridge/records';
import type { Json } from '../../renderer/contracts/widget';
import { listOf, recordOf } from '../../renderer/kernel/records';
import { reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

export interface ClientRun {
  task_id: string | number;
  device_id: string;
  client_run_log_id: string;
  idempotency_key: string;
  client_event: { trigger_type: string; files: { name: string; relative_path: string }[]; file_count: number };
}

export interface AutomationControl {
  /** Tasks by id; a changed one needs a new `updated_at` to reach devices that read only changes. */
  tasks: Map<string | number, AutomationTask>;
  /** Triggers taken from devices, each once, however often it was sent. */
  runs: ClientRun[];
  /** When logins end for good; devices warn of it. */
  expiresAt?: string;
  /** Conversations that devices announced. */
  announced: Record<string, unknown>[];
}

/** What a device asks besides its invocations: its automation tasks, their triggers, and the server's own tools. */
export function automationRoutes(server: SampleServer): AutomationControl {
  const control: AutomationControl = { tasks: new Map(), runs: [], announced: [] };

  server.get('/api/agents/automation/device-sync/', ({ query, account }) => {
    // Times are compared as text, which works while they share one ISO format. A task without
    // `updated_at` comes only when the device asks without `updated_after`, and a task without an
    // owner goes to whoever asks.
    const changed = [...control.tasks.values()].filter(
      (task: AutomationTask & { owner?: number }) =>
        (task.owner ?? account.id) === account.id && // a colleague may name this device, too
        (!query.updated_after || (task.updated_at ?? '') > query.updated_after),
    );
    return {
      tasks: changed,
      server_time: new Date().toISOString(),
      session: control.expiresAt ? { absolute_expires_at: control.expiresAt } : {},
    };
  });

  server.post('/api/agents/automation/client-runs/', ({ body, account }) => {
    const run = body as unknown as ClientRun;
    // A Map tells 7 from '7', so the id must have the type of the key. An unknown task is refused
    // before anything is recorded.
    if (!control.tasks.has(run.task_id)) return reply(404, { error: '任务不存在' });
    // A device may send a trigger again when it got no answer. The second one with the same key is
    // answered as a duplicate, and neither recorded nor started again.
    const known = control.runs.some((other) => other.idempotency_key === run.idempotency_key);
    if (!known) {
      control.runs.push(run);
      server.areas.agentCatalog.tasks.start(String(run.task_id), account.id);
    }
    return { status: known ? 'duplicate' : 'accepted' };
  });

  server.post('/api/agents/persist-session/', ({ body }) => {
    control.announced.push(body.conversation as Record<string, unknown>);
    return {};
  });

  /** Tools of the server that a device calls for one of its own: the data that its user may see. */
  const proxyTools: Record<string, (input: Json, request: SampleRequest) => unknown> = {
    // Limit and offset count for each table by itself. Sheets are read side by side, and if one of
    // them fails, the whole call fails.
    fetch_table_data: ({ table_ids, limit, offset }, request) =>
      Promise.all(
        listOf(table_ids).map(async (table_id) => {
          const { id, name, note } = server.areas.datasheets.find(request, table_id);
          const { columns, data } = await server.store.run(
            request.organisationId,
            server.store.sheet(id, request.account),
          );
          // The sheet is read whole and cut afterwards, so `total_rows` tells the size before the
          // cut: of 12 rows, offset 10 and limit 5 give 2 records and a total of 12. A limit of 0
          // or none gives the rest.
          const start = Number(offset) || 0;
          const rows = data.slice(start, start + (Number(limit) || data.length));
          // Types are found by the shown name; a column that the store does not list counts as
          // text, type 3.
          const types = new Map(server.store.columns(id, request.account).map((one) => [one.name, one.data_type]));
          return {
            ...{ table_id, name, note, total_rows: data.length },
            columns: Object.fromEntries(
              columns.map((column) => [column, { name: column, data_type: TYPES[types.get(column) ?? 3] }]),
            ),
            records: rows.map((row) => Object.fromEntries(row.map((value, place) => [columns[place], value]))),
          };
        }),
      ),
    // Without `form_ids` this means the forms that the account may see; a form that was named but
    // may not be seen is left out without an error. Ids are compared as text.
    fetch_form_data: ({ form_ids, limit }, { account, ...request }) =>
      server.areas.forms.all
        .filter(({ form }) => !form_ids || listOf(form_ids).map(String).includes(String(form.id)))
        .filter((form) => form.rightsOf(account).operations.includes('see'))
        .map((form) => {
          // The query is emptied, because the one of this request belongs to the proxy call and
          // must not filter records.
          const all = form.select({ ...request, account, query: {} });
          // There is no offset here: of 20 records, limit 5 gives the first 5, with `total_rows`
          // 20 and `returned_rows` 5.
          const records = all.slice(0, Number(limit) || all.length).map(({ id, data }) => ({ id, ...data }));
          const fields = form.plainFields;
          return {
            ...{ form_id: form.form.id, name: form.form.name, total_rows: all.length, returned_rows: records.length },
            ...{ columns: fields.map(({ key }) => key), records, schema_summary: { fields } },
          };
        }),
  };
  server.post('/api/agents/tool-proxy/', async (request) => {
    const { tool_name, args } = request.body;
    const tool = proxyTools[String(tool_name)];
    if (!tool) return reply(404, { error: `未知工具: ${tool_name}` });
    // Awaiting suits both kinds of tools, those that give a promise and those that answer at once.
    return { result: await tool(recordOf(args), request) };
  });
  return control;
}

const TYPES = { 1: 'date', 2: 'number', 3: 'string' };
