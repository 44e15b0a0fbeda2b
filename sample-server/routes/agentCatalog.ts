import { seedConversationId } from '../agent/seed';
import { starterTemplates } from '../agent/starters';
import {
  agents,
  automationSeeds,
  channels,
  connectorBackends,
  connectorGroups,
  digitalEmployees,
  knowledgeBases,
  knowledgeFolders,
  memories,
  models,
  promptTemplates,
  skills,
  tools,
} from '../data/agentCatalog';
import { findDocument } from '../data/agentDocuments';
import { notFound, readsEnglish, reply, type SampleRequest } from '../http';
import { pdfOf } from '../pdf';
import type { SampleServer } from '../server';

type Item = { id: string; [field: string]: unknown };

export interface AgentCatalogControl {
  /** Records by collection, such as "skill-configs". */
  collections: Map<string, Map<string, Item>>;
}

const DAY = 24 * 3600_000;

/** What agents work with. A collection "x" answers at /x/ and /x/<id>/. */
export function agentCatalogRoutes(server: SampleServer): AgentCatalogControl {
  const collections: AgentCatalogControl['collections'] = new Map();
  const path = (rest: string) => `/api/agents/${rest}`;

  const collection = (name: string, seeds: readonly { id: string }[]): Map<string, Item> => {
    const items = new Map((server.seed === 'demo' ? seeds : []).map((seed) => [seed.id, { ...seed } as Item]));
    collections.set(name, items);
    server.get(path(`${name}/`), ({ query }) => pageOf([...items.values()], query));
    server.post(path(`${name}/`), ({ body }) => add(items, name, body));
    server.get(path(`${name}/:id/`), ({ params }) => items.get(params.id ?? '') ?? notFound());
    const change = ({ params, body }: SampleRequest) => {
      const item = items.get(params.id ?? '');
      return item ? Object.assign(item, body, { id: item.id }) : notFound();
    };
    server.route('PATCH', path(`${name}/:id/`), change);
    server.route('PUT', path(`${name}/:id/`), change);
    server.route('DELETE', path(`${name}/:id/`), ({ params }) => {
      return items.delete(params.id ?? '') ? reply(204) : notFound();
    });
    return items;
  };
  /** An action on one record: `act` gives the fields that it changes. */
  const action = (name: string, verb: string, act: (item: Item, request: SampleRequest) => Partial<Item>) =>
    server.post(path(`${name}/:id/${verb}/`), (request) => {
      const item = collections.get(name)?.get(request.params.id ?? '');
      return item ? Object.assign(item, act(item, request)) : notFound();
    });

  const providers = collection('llm-providers', models);
  server.get(path('llm-models/tree/'), () =>
    [...providers.values()].map((provider) => ({
      title: provider.name,
      value: provider.id,
      selectable: false,
      children: (provider.models as (typeof models)[number]['models']).map((model) => ({
        title: model.display_name,
        value: model.id,
        isDefault: model.is_default,
        supports_vision: model.supports_vision,
        context_size: model.context_size,
      })),
    })),
  );
  server.get(path('llm-providers/effective/'), () => [...providers.values()].filter((provider) => provider.is_active));
  server.post(path('llm-providers/:id/test/'), () => ({ message: '连接成功' }));
  server.post(path('llm-providers/fetch-models/'), () => ({
    models: models
      .flatMap((provider) => provider.models)
      .map(({ model_name, display_name, context_size }) => ({ name: model_name, display_name, context_size })),
  }));
  server.get(path('token-usage/'), () => ({ results: [], trend: [] }));
  server.get(path('org-settings/effective/'), () => ({ local_tools_enabled: true, allow_conversation_grants: true }));

  server.get(path('agent-configs/selectable/'), () => agents);
  server.get(path('agent-configs/by-scope/:scope/'), ({ params }) => ({ ...agents[0], scope: params.scope }));
  server.get(path('tools/'), () => tools);

  const skillItems = collection('skill-configs', skills);
  const told = ({ skill_md: _markdown, ...skill }: Item) => skill;
  const activeSkills = () => [...skillItems.values()].filter((skill) => skill.is_active).map(told);
  server.get(path('skill-configs/available/'), activeSkills);
  server.get(path('skill-configs/workspace/'), ({ query }) => pageOf(activeSkills(), query));
  server.get(path('skill-configs/by-scope/:scope/'), ({ params }) =>
    activeSkills().filter((skill) => skill.scope === params.scope),
  );
  server.post(path('skill-configs/create-with-files/'), ({ body, files }) => {
    const texts = Object.fromEntries(
      Object.entries(body).map(([name, value]) => [name, readText(name, String(value))]),
    );
    const markdown = files.find((file) => file.field === 'skill_md');
    if (!markdown) return reply(400, { error: '缺少 SKILL.md' });
    return add(skillItems, 'skill', {
      ...texts,
      skill_md: markdown.content.toString(),
      files: files.map((file) => file.name),
    });
  });
  server.post(path('skill-configs/install-from-zip/'), ({ body, files: [zip] }) => {
    if (!zip) return reply(400, { error: '缺少压缩包' });
    const name = String(body.name || zip.name.replace(/\.zip$/i, ''));
    return add(skillItems, 'skill', {
      name,
      display_name: name,
      is_active: true,
      source_ns: body.source_ns,
      skill_md: `# ${name}`,
    });
  });
  server.post(path('skill-configs/generation-context/'), ({ body }) => ({
    ...body,
    tool_candidates: tools.slice(0, 4).map(({ name }) => ({ name })),
    connector_requirements: [],
  }));
  server.post(path('skill-configs/:id/upload-asset/'), ({ body, files: [file] }) => ({
    path: `${body.target_dir}/${file?.name}`,
  }));
  action('skill-configs', 'toggle', (_skill, { body }) => ({ user_active: body.is_active }));
  server.get(path('skill-configs/:id/files/'), ({ params }) => {
    const skill = skillItems.get(params.id ?? '');
    return skill
      ? reply(200, String(skill.skill_md ?? ''), { 'content-type': 'text/markdown; charset=utf-8' })
      : notFound();
  });
  server.get(path('skill-configs/:id/scenario-templates/'), ({ params }) =>
    promptTemplates
      .filter((template) => template.skill_id === params.id)
      .map(({ id, title }) => ({ path: `${id}.md`, title })),
  );
  server.get(path('skill-configs/:id/scenario-templates/content/'), ({ query }) => {
    return promptTemplates.find((template) => `${template.id}.md` === query.path) ?? notFound();
  });

  const templates = collection('prompt-templates', [...starterTemplates, ...promptTemplates]);
  /** A new conversation offers those that are there in both languages, in that of the reader. */
  server.get(path('prompt-templates/chat/'), (request) => {
    const isEnglish = readsEnglish(request);
    return [...templates.values()]
      .filter(({ english }) => english)
      .sort((one, other) => Number(other.is_pinned) - Number(one.is_pinned))
      .map(({ english, ...template }) => ({ ...template, ...(isEnglish ? (english as object) : {}) }));
  });
  action('prompt-templates', 'toggle-pin', ({ is_pinned }) => ({ is_pinned: !is_pinned }));

  server.get(path('connectors/available/'), () => connectorGroups);
  server.get(path('connectors/available-backends/'), () => connectorBackends);
  server.get(path('connectors/catalog/'), () => []);
  server.get(path('connectors/:id/tools/'), () => ({
    tools: [{ name: 'query_logistics', display_name: '查询物流' }],
    dynamic: false,
  }));

  const employees = collection('digital-employees', digitalEmployees);
  server.get(path('digital-employees/workbench/'), () =>
    [...employees.values()].filter((employee) => employee.status === 'enabled'),
  );
  action('digital-employees', 'enable', () => ({ status: 'enabled' }));
  action('digital-employees', 'disable', () => ({ status: 'disabled' }));

  const memoryItems = collection('memories', memories);
  server.post(path('memories/clear/'), () => {
    const cleared = memoryItems.size;
    memoryItems.clear();
    return { cleared };
  });

  // Before the collection's own delete: the first route of an address answers.
  server.route('DELETE', path('channels/:id/'), ({ params, query }) => {
    const channel = collections.get('channels')?.get(params.id ?? '');
    if (!channel) return notFound();
    if (channel.enabled && !query.force) {
      return reply(409, { code: 'CONFIRMATION_REQUIRED', message: '该通道正在使用，删除后机器人将停止回复' });
    }
    collections.get('channels')?.delete(channel.id);
    return reply(204);
  });
  collection('channels', channels);
  action('channels', 'enable', () => ({ enabled: true }));
  action('channels', 'disable', () => ({ enabled: false }));

  const bases = collection('knowledge-bases', knowledgeBases);
  const folders = collection('knowledge-base-folders', knowledgeFolders);
  server.get(path('knowledge-bases/usable/'), () => [...bases.values()].filter((base) => base.enabled));
  server.get(path('knowledge-bases/tree/'), ({ query }) => {
    const inScope = (item: Item) => !query.scope || item.scope === query.scope;
    const basesIn = (folder: string | null) =>
      [...bases.values()]
        .filter((base) => inScope(base) && (base.folder ?? null) === folder)
        .map(({ id, name, icon, color }) => ({ id, name, icon, color, type: 'knowledge_base' }));
    const tree = [...folders.values()]
      .filter(inScope)
      .map(({ id, name }) => ({ id, name, type: 'folder', children: basesIn(id) }));
    return [...tree, ...basesIn(null)];
  });

  server.get(path('documents/:id/content/'), ({ params }) => {
    const found = findDocument(params.id);
    if (!found) return notFound('文档不存在');
    return reply(200, pdfOf(found.pages), { 'content-type': 'application/pdf' });
  });

  automation(server);
  return { collections };
}

function automation(server: SampleServer): void {
  const base = '/api/agents/automation/';
  const tasks = new Map<string, Item>();
  const runs: Item[] = [];
  if (server.seed === 'demo') {
    automationSeeds.forEach(({ runs: statuses, conversation, ...seed }, index) => {
      const id = `task-${index + 1}`;
      const isRunning = statuses.at(-1) === 'running';
      tasks.set(id, {
        ...seed,
        id,
        execution_target: 'server',
        is_enabled: true,
        is_running: isRunning,
        run_status: isRunning ? 'running' : '',
      });
      statuses.forEach((status, turn) => {
        const started_at = new Date(server.now.getTime() - (statuses.length - turn) * DAY).toISOString();
        const isLast = turn === statuses.length - 1;
        const conversation_id = isLast && conversation ? seedConversationId(conversation) : null;
        const run = {
          id: `run-${id}-${turn + 1}`,
          task: id,
          task_name: seed.name,
          status,
          started_at,
          conversation_id,
        };
        runs.unshift(run);
      });
    });
  }
  const runsOf = (task: string | undefined, query: Record<string, string>) =>
    pageOf(
      runs.filter((run) => (!task || run.task === task) && (!query.status || run.status === query.status)),
      { count: '20', ...query },
    );
  const save = (item: Item) => {
    tasks.set(item.id, item);
    // Devices learn of it with their next synchronisation, also that a task is theirs no longer.
    server.areas.automation.tasks.set(item.id, { ...item, updated_at: new Date().toISOString() } as never);
    return item;
  };

  server.get(`${base}sidebar/`, ({ query }) => {
    const shown = [...tasks.values()].filter((task) => query.enabled_only !== '1' || task.is_enabled);
    return {
      count: shown.length,
      results: shown.slice(0, Number(query.limit ?? 50)).map((task) => {
        const own = runs.filter((run) => run.task === task.id);
        return { ...task, run_count: own.length, recent_runs: own.slice(0, Number(query.recent ?? 5)) };
      }),
    };
  });
  server.get(`${base}runs/`, ({ query }) => runsOf(undefined, query));
  server.get(`${base}:id/runs/`, ({ params, query }) => runsOf(params.id, query));
  server.get(`${base}online-devices/`, ({ account }) => ({
    devices: [...server.areas.localTools.devices.values()]
      .filter((device) => device.accountId === account.id && device.stream)
      .map(({ id, registration }) => ({ device_id: id, device_name: registration.device_name })),
  }));
  server.get(`${base}tasks/`, () => [...tasks.values()]);
  server.post(`${base}tasks/`, ({ body }) => save({ is_enabled: true, ...body, id: `task-${Date.now()}` }));
  server.route('PUT', `${base}:id/`, ({ params, body }) => {
    const task = tasks.get(params.id ?? '');
    return task ? save({ ...task, ...body, id: task.id }) : notFound();
  });
  server.route('DELETE', `${base}:id/`, ({ params }) => {
    server.areas.automation.tasks.delete(params.id ?? '');
    return tasks.delete(params.id ?? '') ? reply(204) : notFound();
  });
  server.post(`${base}:id/toggle/`, ({ params }) => {
    const task = tasks.get(params.id ?? '');
    return task ? save({ ...task, is_enabled: !task.is_enabled }) : notFound();
  });
  server.post(`${base}:id/run/`, ({ params }) => {
    const task = tasks.get(params.id ?? '');
    if (!task) return notFound();
    if (task.is_running) return reply(409, { error: '任务正在执行' });
    const run = {
      id: `run-${Date.now()}`,
      task: task.id,
      task_name: task.name,
      status: 'success',
      started_at: new Date().toISOString(),
    };
    runs.unshift(run);
    return run;
  });
}

function add(items: Map<string, Item>, name: string, body: Record<string, unknown>): Item {
  const item = { ...body, id: `${name}-${Date.now()}` };
  items.set(item.id, item);
  return item;
}

/** A list, or a page of it when the query asks for one. */
function pageOf(items: Item[], query: Record<string, string>) {
  if (!query.p && !query.count) return items;
  const page = Number(query.p ?? 1);
  const size = Number(query.count ?? 20);
  const next_page = page * size < items.length ? page + 1 : null;
  return { count: items.length, results: items.slice((page - 1) * size, page * size), next_page };
}

const JSON_PARTS = ['metadata', 'connector_requirements', 'artifact_refs'];

function readText(name: string, text: string): unknown {
  if (JSON_PARTS.includes(name)) return JSON.parse(text);
  if (name === 'is_active') return text === 'true';
  return name.endsWith('_tools') ? text.split(',').filter(Boolean) : text;
}
