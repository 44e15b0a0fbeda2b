/*
 * Registers the routes for the tools, prompt templates, memories and connectors of agents, and
 * passes one shared Catalog on to the modules for models, skills, digital employees, knowledge
 * bases and tasks. Records live in the catalog's collections, and the options given with a
 * collection decide what is stored and what deleting means. Because the modules share the catalog,
 * a rule here can look into a collection of another one when a request comes. The returned control
 * gives the other areas those same live collections.
 */
import { Catalog, isOthers, path } from '../agent/Catalog';
import { nameIn } from '../agent/figures';
import { starterTemplates } from '../agent/starters';
import {
  agents,
  connectorBackends,
  connectorCatalog,
  connectorGroups,
  connectorTools,
  memories,
  promptTemplates,
  serviceTools,
  tools,
} from '../data/agentCatalog';
import { accounts } from '../data/company';
import { notFound, readsEnglish, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import { agentModels } from './agentModels';
import { skillRoutes } from './agentSkills';
import { type AgentTasksControl, agentTaskRoutes } from './agentTasks';
import { digitalEmployeeRoutes } from './digitalEmployees';
import { type Knowledge, knowledgeRoutes } from './knowledgeBases';

export interface AgentCatalogControl {
  /** Records by collection, such as "skill-configs". */
  collections: Catalog['collections'];
  knowledge: Knowledge;
  /** The ids of the knowledge bases that somebody may use. */
  usableBases(request: SampleRequest): string[];
  tasks: AgentTasksControl;
}

/** What agents work with, and what they do by themselves. */
export function agentCatalogRoutes(server: SampleServer): AgentCatalogControl {
  const catalog = new Catalog(server);
  server.get(path('org-settings/effective/'), () => ({ local_tools_enabled: true, allow_conversation_grants: true }));
  // The list is read at each request, so an agent that is switched off disappears at once. For
  // English readers only the description is translated; the name stays.
  server.get(path('agent-configs/selectable/'), (request) =>
    server.areas.serverConsole.agents
      .filter(({ is_active }) => is_active)
      .map(({ id, name, agent_mode, is_system = false, description }) => {
        const told = readsEnglish(request) ? nameIn('en', String(description ?? '')) : description;
        return { id, name, agent_mode, is_system, description: told };
      }),
  );
  // Answers for whatever scope is asked: it is the first agent each time, with the scope from the
  // path written over its own.
  server.get(path('agent-configs/by-scope/:scope/'), ({ params }) => ({ ...agents[0], scope: params.scope }));
  server.get(path('tools/'), () => tools);

  const templates = catalog.collection('prompt-templates', [...starterTemplates, ...promptTemplates], {
    // Those of somebody's own skill are his own.
    take: (body, before) => {
      // If there is a record already, its skill decides and not the one in the body, so an edit
      // that names another skill does not change whose template it is.
      const skill = catalog.collections.get('skill-configs')?.get(String((before ?? body).skill_id));
      return skill?.source_ns === 'user' ? { ...body, scope: 'user' } : body;
    },
  });
  /** A new conversation offers those that are there in both languages, in that of the reader. */
  server.get(path('prompt-templates/chat/'), (request) => {
    // Pinned templates come first and the rest keep their order, as the sort is stable. The
    // English fields are laid over the template, and the part that holds them is not sent.
    const isEnglish = readsEnglish(request);
    return [...templates.values()]
      .filter(({ english }) => english)
      .sort((one, other) => Number(other.is_pinned) - Number(one.is_pinned))
      .map(({ english, ...template }) => ({ ...template, ...(isEnglish ? (english as object) : {}) }));
  });
  catalog.action('prompt-templates', 'toggle-pin', ({ is_pinned }) => ({ is_pinned: !is_pinned }));

  // A deleted memory can be restored until it is purged.
  const known = memories.map((memory) => ({ ...memory, scope: 'user', owner: accounts[0]!.id }));
  const memoryItems = catalog.collection('memories', known, {
    // Written over whatever scope was sent, so a memory cannot be shared with others.
    take: (body) => ({ ...body, scope: 'user' }),
    // Only marks the record; it stays in the collection, where restore sets the mark back to null.
    remove: (memory) => void Object.assign(memory, { deleted_at: new Date().toISOString() }),
  });
  catalog.action('memories', 'restore', () => ({ deleted_at: null }));
  // Somebody else's memory gets the same answer as one that does not exist.
  server.route('DELETE', path('memories/:id/purge/'), ({ params: { id = '' }, account }) =>
    !isOthers(memoryItems.get(id), account) && memoryItems.delete(id) ? reply(204) : notFound(),
  );
  server.post(path('memories/clear/'), (request) => {
    // Collected before anything is deleted, so the count is right. Unlike a single deletion this
    // removes the records themselves, and restore cannot bring them back.
    const own = catalog.usable(request, 'memories');
    for (const { id } of own) memoryItems.delete(id);
    return { cleared: own.length };
  });

  connectorRoutes(catalog);
  agentModels(catalog);
  skillRoutes(catalog);
  digitalEmployeeRoutes(catalog);
  return {
    collections: catalog.collections,
    knowledge: knowledgeRoutes(catalog),
    usableBases: (request) => catalog.usable(request, 'knowledge-bases').map(({ id }) => id),
    tasks: agentTaskRoutes(catalog),
  };
}

function connectorRoutes({ server }: Catalog): void {
  // Copied because activation writes to the entries.
  const entries = connectorCatalog.map((entry) => ({ ...entry }));
  /** What each user has set, by his id and that of the connector. */
  const settings = new Map<string, object>();
  // Only an explicit false hides a connector: one that the catalog does not list, or that has no
  // such field, is offered.
  const isOffered = (id: string) => entries.find(({ connector_id }) => connector_id === id)?.ai_enabled !== false;
  const offered = (request: SampleRequest) => {
    // Both have to agree: the connector is switched on for all, and this user may use it. A group
    // whose connectors all drop out still goes out, with an empty list.
    const isUsable = (id: string) => isOffered(id) && server.areas.permissions.mayUse(request, 'connector', id);
    return connectorGroups.map((group) => ({
      ...group,
      connectors: group.connectors.filter(({ id }) => isUsable(id)),
    }));
  };

  server.get(path('connectors/available/'), offered);
  server.get(path('connectors/available-backends/'), () => connectorBackends);
  server.get(path('connectors/catalog/'), () => entries);
  // What the user has set is laid over the defaults: after a change of auto_approve alone,
  // is_enabled still reads true.
  server.get(path('connectors/mine/'), (request) =>
    offered(request).map(({ type, connectors }) => ({
      type,
      connectors: connectors.map((connector) => ({
        ...connector,
        user_setting: {
          is_enabled: true,
          auto_approve: false,
          ...settings.get(`${request.account.id} ${connector.id}`),
        },
      })),
    })),
  );
  server.route('PATCH', path('connectors/:id/user-setting/'), ({ params, account, body }) => {
    const key = `${account.id} ${params.id}`;
    // Merged with the earlier settings, so sending one field leaves the others as they were.
    settings.set(key, { ...settings.get(key), ...body });
    return {};
  });
  server.post(path('connectors/activation/'), ({ body }) => {
    const entry = entries.find(
      ({ resource_kind, resource }) => resource_kind === body.resource_kind && resource.id === body.resource_id,
    );
    if (!entry) return notFound();
    entry.ai_enabled = Boolean(body.is_active);
    // Given once and then kept, so switching off and on again does not change the id. A resource 7
    // of kind "sheet" would get "connector-sheet-7".
    entry.connector_id ??= `connector-${entry.resource_kind}-${entry.resource.id}`;
    return entry;
  });
  server.get(path('connectors/types/:type/tools/'), ({ params }) => connectorTools[params.type ?? ''] ?? notFound());
  server.get(path('connectors/:id/tools/'), ({ params }) => {
    const connector = connectorGroups.flatMap(({ connectors }) => connectors).find(({ id }) => id === params.id);
    const type = connectorTools[connector?.connector_type ?? ''];
    // An unknown connector and one whose type has no tools are answered alike.
    if (!connector || !type) return reply(502, { error: '工具服务没有响应' });
    // A connector's own list of tools wins over that of its type.
    return { ...type, tools: serviceTools[connector.id] ?? type.tools };
  });
}
