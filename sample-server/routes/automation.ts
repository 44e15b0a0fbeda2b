import type { AutomationTask } from '../../bridge/records';
import { reply } from '../http';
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
  /** Answers a server tool that a device calls for one of its own. */
  proxyTools: Map<string, (args: Record<string, unknown>) => unknown>;
  /** Conversations that devices announced. */
  announced: Record<string, unknown>[];
}

/** What a device asks besides its invocations: its automation tasks, their triggers, and the server's own tools. */
export function automationRoutes(server: SampleServer): AutomationControl {
  const control: AutomationControl = { tasks: new Map(), runs: [], proxyTools: new Map(), announced: [] };

  server.get('/api/agents/automation/device-sync/', ({ query }) => {
    const changed = [...control.tasks.values()].filter(
      (task) => !query.updated_after || (task.updated_at ?? '') > query.updated_after,
    );
    return {
      tasks: changed,
      server_time: new Date().toISOString(),
      session: control.expiresAt ? { absolute_expires_at: control.expiresAt } : {},
    };
  });

  server.post('/api/agents/automation/client-runs/', ({ body, account }) => {
    const run = body as unknown as ClientRun;
    if (!control.tasks.has(run.task_id)) return reply(404, { error: '任务不存在' });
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

  server.post('/api/agents/tool-proxy/', ({ body }) => {
    const tool = control.proxyTools.get(String(body.tool_name));
    if (!tool) return reply(404, { error: `未知工具: ${body.tool_name}` });
    return { result: tool(body.args as Record<string, unknown>) };
  });

  control.proxyTools.set('fetch_table_data', ({ table_ids }) =>
    (table_ids as string[]).map((table_id) => ({ ...salesTable, table_id })),
  );
  control.proxyTools.set('fetch_form_data', ({ form_ids }) =>
    ((form_ids as string[] | undefined) ?? ['expenses']).map((form_id) => ({ ...expenseForm, form_id })),
  );
  return control;
}

const months = ['1月', '2月', '3月', '4月', '5月', '6月'];
const regions = ['华东大区', '华南大区', '西南大区'];

const salesTable = {
  name: '区域销售月报',
  note: '各大区每月的销售额与目标，单位万元',
  total_rows: months.length * regions.length,
  columns: {
    month: { name: '月份', data_type: 'string' },
    region: { name: '大区', data_type: 'string' },
    amount: { name: '销售额', aliases: ['金额'], data_type: 'number', note: '万元' },
    target: { name: '目标', data_type: 'number', note: '万元' },
  },
  records: months.flatMap((month, index) =>
    regions.map((region, at) => ({
      month,
      region,
      amount: 120 + index * 9 - at * 14,
      target: 130 + index * 8 - at * 12,
    })),
  ),
};

const expenseForm = {
  name: '差旅报销单',
  total_rows: 2,
  returned_rows: 2,
  columns: ['applicant', 'amount'],
  records: [
    { applicant: '陈浩', amount: 1280 },
    { applicant: '吴霞', amount: 960.5 },
  ],
  schema_summary: {
    fields: [
      { key: 'applicant', title: '申请人' },
      { key: 'amount', title: '金额' },
    ],
  },
};
