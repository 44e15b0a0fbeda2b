/*
 * Keeps the conversations of the sample server in memory, with their groups, uploaded files, tool
 * grants and embed tokens, and serves them over HTTP. The returned control shares the same maps
 * with other areas: the chat routes create conversations, record grants and resolve embed tokens
 * through it. Requests for one conversation mostly pass through forOwn(), which answers "not
 * found" unless the account owns it. What a client sees of a conversation is cut down by
 * describe(), so internal fields stay on the server. Deleting also reaches back into the chat area
 * to cancel runs.
 */
import { randomUUID } from 'node:crypto';
import { isOthers } from '../agent/Catalog';
import { figuresFor } from '../agent/figures';
import type { SampleConversation, ToolGrant } from '../agent/records';
import { seedConversations } from '../agent/seed';
import { connectorGroups } from '../data/agentCatalog';
import { conversationGroups } from '../data/agentConversations';
import { type Account, administrator } from '../data/company';
import { notFound, reply, type SampleRequest, type UploadedFile } from '../http';
import type { SampleServer } from '../server';

/**
 * What other areas may use of this one. The maps are the live ones, so a change made through them
 * shows in the routes at once.
 */
export interface AgentServiceControl {
  conversations: Map<string, SampleConversation>;
  /** The tools that the user has allowed for all of a conversation. */
  grantsOf(conversationId: string): ToolGrant[];
  grant(conversationId: string, toolName: string): void;
  uploads: Map<string, UploadedFile & { id: string; owner: number }>;
  create(owner: number, title: string, body: Record<string, unknown>): SampleConversation;
  /** A page that an agent has built in one of the account's conversations, with all that belongs to it. */
  artifactOf(id: string, account: Pick<Account, 'id'>): Record<string, unknown> | undefined;
  /** What the user chose beside the text, as it stays with the message. */
  selection(request: SampleRequest): Record<string, unknown>;
  /** Access tokens of embedded chats, with the employee who answers there. */
  embedTokens: Map<string, EmbedAccess>;
  /**
   * conversation is a function because the lookup should happen when it is called: a conversation
   * may have begun since the token was read.
   */
  embedAccess(request: SampleRequest): (EmbedAccess & { conversation(): SampleConversation | undefined }) | undefined;
}

interface EmbedAccess {
  employeeId: string;
  /** The account under which the employee works. */
  owner: number;
  output_mode: string;
  /** Of a public link: the other visitors have conversations of their own. */
  visitor?: string;
}

/**
 * Request bodies are not checked beforehand; anything that is not an array counts as an empty
 * list.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
/**
 * Missing, unreadable and zero values all give the fallback, so page "0" becomes page 1.
 */
const number = (text: string | undefined, otherwise: number) => Number(text) || otherwise;

/** Conversations with their groups, files and rights. */
export function agentServiceRoutes(server: SampleServer): AgentServiceControl {
  const isDemo = server.seed === 'demo';
  const conversations = new Map((isDemo ? seedConversations(server.now) : []).map((entry) => [entry.id, entry]));
  // Each group is copied, because renaming and reordering change the objects in place and would
  // otherwise alter the imported data.
  const groups = new Map(
    (isDemo ? conversationGroups : []).map((group) => [group.id, { ...group, owner: 101 as number }] as const),
  );
  const grants = new Map<string, ToolGrant[]>();
  // Looks the collection up at each call, so later changes to the catalog count; an unknown
  // collection gives an empty list.
  const itemsOf = (collection: string) => [...(server.areas.agentCatalog.collections.get(collection)?.values() ?? [])];
  /** A conversation never gets the id of a deleted one, whose rights on a device may still stand. */
  let begun = 0;
  const control: AgentServiceControl = {
    conversations,
    uploads: new Map(),
    embedTokens: new Map([['embed-demo', { employeeId: 'de-2', owner: administrator.id, output_mode: 'full' }]]),
    embedAccess({ headers }) {
      const access = control.embedTokens.get(/^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '');
      // Owner, employee and visitor must all agree. A token without a visitor matches only
      // conversations without one, so visitors of a public link do not get into each other's
      // chats.
      const isTheirs = ({ owner, digital_employee_info, visitor }: SampleConversation) =>
        owner === access?.owner && digital_employee_info?.id === access.employeeId && visitor === access.visitor;
      return access && { ...access, conversation: () => [...conversations.values()].find(isTheirs) };
    },
    // Hands out the stored array itself and stores a new one when there is none. grant() pushes
    // into it and the delete route splices it, so a copy would lose their changes.
    grantsOf(conversationId) {
      const granted = grants.get(conversationId) ?? [];
      grants.set(conversationId, granted);
      return granted;
    },
    grant(conversationId, tool_name) {
      const granted = control.grantsOf(conversationId);
      // A tool is granted once per conversation; a second grant changes nothing and keeps the
      // first id.
      if (granted.some((grant) => grant.tool_name === tool_name)) return;
      granted.push({ id: randomUUID(), tool_name, created_at: new Date().toISOString() });
    },
    create(owner, title, body) {
      // The counter only grows and skips ids that are taken. With c-1 and c-2 present the first
      // new id is c-3, and after c-3 is deleted the next is still c-4.
      do begun += 1;
      while (conversations.has(`c-${begun}`));
      const now = new Date().toISOString();
      const employee = itemsOf('digital-employees').find(
        ({ id }) => id === String(body.digital_employee_id ?? body.agent_id ?? ''),
      );
      // Scope, visitor and employee are left out when not given. The list route depends on this,
      // as it shows only conversations without scope and visitor.
      const conversation: SampleConversation = {
        id: `c-${begun}`,
        owner,
        title,
        create_time: now,
        update_time: now,
        group: null,
        is_pinned: false,
        client_source: String(body.client_source ?? 'server'),
        client_name: String(body.client_name ?? ''),
        ...(body.scope ? { scope: String(body.scope) } : {}),
        ...(body.visitor ? { visitor: String(body.visitor) } : {}),
        ...(employee ? { digital_employee_info: employee } : {}),
        messages: [],
        artifacts: [],
        authorization: { mode: 'default', version: 1 },
      };
      conversations.set(conversation.id, conversation);
      return conversation;
    },
    // Searches only the account's own conversations, so another user's artifact looks like a
    // missing one.
    artifactOf(id, account) {
      const owned = [...conversations.values()].filter((conversation) => conversation.owner === account.id);
      return owned.flatMap(({ artifacts }) => artifacts).find((entry) => entry.artifact_id === id);
    },
    selection({ body, account }) {
      // Unknown file ids vanish here, because flatMap drops the empty arrays.
      const files = listOf(body.file_ids).flatMap((id) => control.uploads.get(String(id)) ?? []);
      // The result follows the order of the items, not of the ids, and leaves out unknown ids and
      // items that isOthers() assigns to somebody else.
      const chosen = <Item extends { id: string }>(items: readonly Item[], ids: unknown) =>
        items.filter((item) => listOf(ids).map(String).includes(item.id) && !isOthers(item, account));
      const metadata: Record<string, unknown> = {};
      if (files.length) {
        // The type is what follows the last dot, in lower case: "Report.XLSX" gives "xlsx". A name
        // without a dot gives the whole name.
        metadata.attachments = files.map(({ id, name }) => ({ id, name, type: name.split('.').pop()?.toLowerCase() }));
      }
      if (body.resources) metadata.resource_refs = body.resources;
      // The ids stay as they were sent, while the list beside them names only the bases that were
      // found. Skills and connectors below work the same way.
      if (body.knowledge_base_ids) {
        metadata.knowledge_base_ids = body.knowledge_base_ids;
        metadata.knowledge_bases = chosen(itemsOf('knowledge-bases'), body.knowledge_base_ids).map(({ id, name }) => ({
          id,
          name,
        }));
      }
      if (body.skill_ids) {
        metadata.skill_ids = body.skill_ids;
        metadata.skills = chosen(itemsOf('skill-configs'), body.skill_ids).map(({ id, name, display_name }) => ({
          id,
          name,
          display_name,
        }));
      }
      if (body.connector_ids) {
        metadata.connector_ids = body.connector_ids;
        const connectors = connectorGroups.flatMap((group) => group.connectors);
        metadata.connectors = chosen(connectors, body.connector_ids).map(({ id, name, connector_type }) => ({
          id,
          name,
          connector_type,
        }));
      }
      return metadata;
    },
  };

  // Drops the named fields and passes on the rest. A new internal field of a conversation has to
  // be added to this list, or clients will receive it. The agent shrinks to its id, or null.
  const describe = ({
    messages: _messages,
    artifacts: _artifacts,
    files: _files,
    plan: _plan,
    owner: _owner,
    asked: _asked,
    addFigures: _addFigures,
    agent,
    ...told
  }: SampleConversation) => ({ ...told, agent: agent?.id ?? null });
  const own = (request: SampleRequest) => {
    const conversation = conversations.get(request.params.id ?? '');
    return conversation?.owner === request.account.id ? conversation : undefined;
  };
  /** Only the owner's conversations exist for a user. */
  const forOwn =
    (handler: (conversation: SampleConversation, request: SampleRequest) => unknown) => (request: SampleRequest) => {
      const conversation = own(request);
      return conversation ? handler(conversation, request) : notFound('会话不存在');
    };
  const path = (rest = '') => `/api/agents/conversations/${rest}`;
  // Does nothing for unknown or foreign ids, so the bulk route can pass ids on unchecked. Runs are
  // cancelled first, since they would otherwise go on writing for a conversation that is gone.
  // Grants are left in their map, which is why create() must not reuse ids.
  const remove = (id: string, owner: number) => {
    if (conversations.get(id)?.owner !== owner) return;
    for (const run of server.areas.agentChat.runs.values()) if (run.conversation.id === id) run.cancel();
    conversations.delete(id);
  };

  server.get(path(), ({ query, account }) => {
    // Without a group parameter all groups are shown; "none" or an empty value selects ungrouped
    // conversations. Pinned ones come first, then the latest update, where comparing the texts is
    // enough because ISO times sort like dates.
    const found = [...conversations.values()]
      .filter(({ owner, scope, visitor }) => owner === account.id && !scope && !visitor)
      .filter(
        ({ group }) => !('group' in query) || (query.group === 'none' || !query.group ? !group : group === query.group),
      )
      .filter(({ client_source }) => !query.client_source || client_source === query.client_source)
      .filter(({ client_source }) => client_source !== query.exclude_client_source)
      .sort(
        (one, other) =>
          Number(other.is_pinned) - Number(one.is_pinned) || other.update_time.localeCompare(one.update_time),
      );
    const page = number(query.p, 1);
    const size = number(query.count, 20);
    // With 45 found and 20 to a page, page 2 takes entries 20 to 39 and names 3 as the next page.
    // On page 3, 60 is not below 45, so next_page is null.
    const results = found.slice((page - 1) * size, page * size).map(describe);
    return { count: found.length, results, next_page: page * size < found.length ? page + 1 : null };
  });
  server.get(
    path(':id/'),
    forOwn(async (conversation, request) => {
      // Figures are added when the conversation is first opened, as they depend on the request.
      // The function is cleared only afterwards, so a failure leaves it for the next opening.
      await conversation.addFigures?.(figuresFor(server, request));
      conversation.addFigures = undefined;
      return { ...describe(conversation), messages: conversation.messages };
    }),
  );
  server.route(
    'PATCH',
    path(':id/'),
    forOwn((conversation, { body }) => {
      // The body overrides the stored values, and only these three fields are written back, so a
      // client cannot change the owner or messages this way.
      const { title, group, is_pinned } = { ...conversation, ...body };
      return describe(Object.assign(conversation, { title, group, is_pinned }));
    }),
  );
  server.route(
    'DELETE',
    path(':id/'),
    forOwn((conversation) => {
      remove(conversation.id, conversation.owner);
      return reply(204);
    }),
  );
  server.post(path('bulk-move/'), ({ body, account }) => {
    for (const id of listOf(body.ids)) {
      const conversation = conversations.get(String(id));
      // An empty or missing group becomes null, which takes the conversation out of its group.
      if (conversation?.owner === account.id) conversation.group = (body.group as string | null) || null;
    }
    return {};
  });
  server.post(path('bulk-delete/'), ({ body, account }) => {
    for (const id of listOf(body.ids)) remove(String(id), account.id);
    return {};
  });

  server.post(
    path(':id/history/edit/'),
    forOwn((conversation, { body }) => {
      const turn = Number(body.turn_id);
      if (!conversation.messages.some((message) => message.turn_id === turn))
        return reply(400, { detail: '该轮对话不存在' });
      // With turns 1, 2 and 3 and turn_id 2, "truncate" keeps turn 1, while other modes keep 1 and
      // 3. The remaining turns are not renumbered.
      const isKept = body.mode === 'truncate' ? (id: number) => id < turn : (id: number) => id !== turn;
      conversation.messages = conversation.messages.filter((message) => isKept(message.turn_id));
      return {};
    }),
  );
  // Only the reply is reduced to 0.3 of the history; the messages stay, so a later context-usage
  // request counts them in full again.
  server.post(
    path(':id/compress-context/'),
    forOwn((conversation) => ({ ...usageOf(conversation, 0.3), compressed: true })),
  );
  server.get(
    path(':id/context-usage/'),
    forOwn((conversation) => usageOf(conversation)),
  );

  server.get(
    path(':id/authorization/'),
    forOwn(({ authorization }) => authorization),
  );
  server.route(
    'PUT',
    path(':id/authorization/'),
    forOwn((conversation, { body }) => {
      const { authorization } = conversation;
      // Guards against two windows overwriting each other. If both read version 1, the first
      // change makes it 2, and the second gets 409 with the current state to start from.
      if (body.version !== authorization.version) {
        return reply(409, { error: '会话权限已在其他窗口更改', current: authorization });
      }
      // Any mode but "full" becomes "default". Device calls read the mode when they start, so a
      // change also counts for the later calls of a running run.
      conversation.authorization = {
        mode: body.mode === 'full' ? 'full' : 'default',
        version: authorization.version + 1,
      };
      return conversation.authorization;
    }),
  );
  server.get(
    path(':id/tool-grants/'),
    forOwn(({ id }) => control.grantsOf(id)),
  );
  server.route(
    'DELETE',
    path(':id/tool-grants/:grant/'),
    forOwn(({ id }, { params }) => {
      const granted = control.grantsOf(id);
      const place = granted.findIndex((grant) => grant.id === params.grant);
      // Removes from the stored array itself. An unknown grant is answered with 204 as well, so
      // repeating the request does no harm.
      if (place >= 0) granted.splice(place, 1);
      return reply(204);
    }),
  );

  server.get(
    path(':id/artifacts/'),
    forOwn(({ artifacts }) =>
      artifacts.map(
        ({ html_template: _html, chart_configs: _charts, data_bindings: _bindings, ...summary }) => summary,
      ),
    ),
  );
  server.get(
    '/api/agents/artifacts/:id/',
    ({ params, account }) => control.artifactOf(String(params.id), account) ?? notFound(),
  );

  server.get(
    path(':id/files/'),
    forOwn(({ files = {} }, { query }) => {
      // Object.hasOwn keeps a path such as "constructor" from finding something inherited. An
      // empty file is still served, because only undefined counts as missing.
      const content = Object.hasOwn(files, query.path ?? '') ? files[query.path!] : undefined;
      if (content === undefined) return notFound('文件不存在');
      return reply(200, content, { 'content-type': 'text/csv; charset=utf-8' });
    }),
  );

  const groupPath = '/api/agents/conversation-groups/';
  server.get(groupPath, ({ account }) =>
    [...groups.values()]
      .filter((group) => group.owner === account.id)
      .sort((one, other) => Number(other.is_pinned) - Number(one.is_pinned) || one.sort_order - other.sort_order),
  );
  server.post(groupPath, ({ body, account }) => {
    const name = String(body.name ?? '').trim();
    if (!name) return reply(400, { error: '分组名称不能为空' });
    const group = { id: `g-${Date.now()}`, name, is_pinned: false, sort_order: groups.size, owner: account.id };
    groups.set(group.id, group);
    return group;
  });
  server.post(`${groupPath}reorder/`, (request) => {
    // The body itself is the list here. Entries for unknown groups or those of other accounts are
    // skipped without an error.
    for (const entry of listOf(request.body) as { id: string; sort_order: number; is_pinned: boolean }[]) {
      const group = groups.get(String(entry.id));
      if (group?.owner === request.account.id)
        Object.assign(group, { sort_order: entry.sort_order, is_pinned: entry.is_pinned });
    }
    return {};
  });
  server.route('PATCH', `${groupPath}:id/`, ({ params, body, account }) => {
    const group = groups.get(params.id ?? '');
    if (group?.owner !== account.id) return notFound();
    // Fields that are missing or null keep their values; the name and the pin are all that can
    // change here.
    return Object.assign(group, {
      name: String(body.name ?? group.name),
      is_pinned: Boolean(body.is_pinned ?? group.is_pinned),
    });
  });
  server.route('DELETE', `${groupPath}:id/`, ({ params, account }) => {
    if (groups.get(params.id ?? '')?.owner !== account.id) return notFound();
    groups.delete(params.id ?? '');
    // The conversations survive their group. Without this step they would point to a group that no
    // longer exists and show up under neither it nor "none".
    for (const conversation of conversations.values()) if (conversation.group === params.id) conversation.group = null;
    return reply(204);
  });

  server.post('/api/agents/upload/', ({ body, files: [file], account }) => {
    if (!file) return reply(400, { error: '没有收到文件' });
    // Relies on uploads never being removed: with two files stored the next is f-3.
    const id = `f-${control.uploads.size + 1}`;
    control.uploads.set(id, { ...file, id, owner: account.id });
    const known = body.conversation_id ? String(body.conversation_id) : undefined;
    // A file sent before the first message begins a conversation named after it. send() replaces
    // that title once a message comes, and the client needs the id to continue there.
    const conversation_id = known ?? control.create(account.id, file.name, body).id;
    return { id, name: `${id}-${file.name}`, original_name: file.name, conversation_id };
  });
  // Makes the handlers for saving and for showing a file, which differ only in the disposition.
  // The name is percent-encoded as UTF-8, since a header cannot carry Chinese characters as they
  // are.
  const download =
    (disposition: string) =>
    ({ query, account }: SampleRequest) => {
      const file = control.uploads.get(query.id ?? '');
      if (file?.owner !== account.id) return notFound('文件不存在');
      return reply(200, file.content, {
        'content-type': file.type || 'application/octet-stream',
        'content-disposition': `${disposition}; filename*=UTF-8''${encodeURIComponent(file.name)}`,
      });
    };
  server.get('/api/agents/uploaded-files/download/', download('attachment'));
  server.get('/api/agents/uploaded-files/preview/', download('inline'));

  // Any recording that is not empty gives the same sentence; the sound is not examined.
  server.post('/api/agents/audio/transcribe/', ({ files: [audio] }) =>
    audio?.content.length ? { text: '本月华东大区的销售额是多少？' } : reply(400, { detail: '没有收到录音' }),
  );

  server.get(
    '/api/agents/embed/history/',
    (request) => {
      const access = control.embedAccess(request);
      if (!access) return reply(401, { error: '访问凭证无效或已过期' });
      const conversation = access.conversation();
      // A visitor who has not written yet gets an empty id and empty lists instead of an error, so
      // the page can open before the first message.
      return {
        conversation_id: conversation?.id ?? '',
        messages: conversation?.messages ?? [],
        html_bi_artifacts: conversation?.artifacts ?? [],
        output_mode: access.output_mode,
      };
    },
    { open: true },
  );

  return control;
}

/**
 * Estimates tokens from the length of the messages. 1000 characters give 400 + 1400 = 1800 for the
 * history and 2700 in total; with factor 0.3 the history is 540 and the total 1440. The 900 for
 * tools is not scaled.
 */
function usageOf({ messages }: SampleConversation, factor = 1) {
  const written = messages.reduce((sum, message) => sum + message.content.length, 0);
  const history = Math.round((400 + written * 1.4) * factor);
  return { total_tokens: history + 900, context_size: 128000, detail: { history, tools: 900 } };
}
