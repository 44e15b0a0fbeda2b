/*
 * Builds the calls about conversations: finding and changing them, editing their history, and
 * handling their authorization, artifacts, groups and uploaded files. Each call makes its path
 * with `agentPath` and passes it to the given `http`; nothing is remembered here. What the server
 * needs to notice a conflict, such as a version or a content hash, therefore has to come from the
 * caller, who got it from an earlier answer. The artifact list is the one call that sends further
 * requests, depending on what the first one brings.
 */
import { type AgentHttp, agentPath, formOf, given, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface ConversationRecord {
  id: Id;
  title?: string;
  create_time?: string;
  update_time?: string;
  group?: Id | null;
  is_pinned?: boolean;
  client_source?: string;
  client_name?: string;
  digital_employee_info?: DigitalEmployeeInfo | null;
  /** Who answers, where it is no digital employee. */
  agent?: Id | null;
  llm_model?: Id | null;
  scope?: string | null;
}

/** A conversation with its stored messages, in the form that the caller reads them. */
export type ConversationDetail<Message> = ConversationRecord & { messages?: Message[] };

export interface DigitalEmployeeInfo {
  id?: Id;
  name?: string;
  nickname?: string;
  position?: string;
  avatar?: string;
  [field: string]: unknown;
}

export interface ConversationGroup {
  id: Id;
  name: string;
  is_pinned: boolean;
  sort_order: number;
}

/**
 * The id may stand in `artifact_id` or in `id`; `getConversationHtmlBiArtifacts` prefers the
 * first.
 */
export interface ArtifactRecord {
  id?: Id;
  artifact_id?: Id;
  status?: string;
  [field: string]: unknown;
}

export interface FreezeRequest {
  /** What its user has seen: the server refuses to save anything else ("content_conflict"). */
  expected_content_hash?: string;
  save_action: string;
  name: string;
  folder_id?: Id;
}

/** What came of saving a page: whether it was saved already, and where to go from here. */
export interface FreezeAnswer {
  idempotent?: boolean;
  routes?: Record<string, string>;
}

export interface UploadedFile {
  /** Sent later as a file id of a message. */
  id: Id;
  name: string;
  original_name?: string;
  /** Set when the upload began a conversation. */
  conversation_id?: Id;
}

/**
 * Keep `mode` and `version` together as they were read: a change has to send the version back, and
 * the answer to it brings the one for the next change.
 */
export interface Authorization {
  mode: 'default' | 'full';
  version: number;
}

export interface ToolGrant {
  id: Id;
  tool_name: string;
  created_at?: string;
}

/**
 * Passed with the file upload alone; the other calls here set no timeout of their own.
 */
const UPLOAD_TIMEOUT = 60_000;

export function conversationCalls(http: AgentHttp) {
  // Stands outside the returned object because the artifact list below calls it for its entries
  // too.
  const getArtifact = (id: Id) => http.get<ArtifactRecord>(agentPath('artifacts', id));

  return {
    getConversations: async (query: {
      group?: string;
      count?: number;
      page?: number;
      client_source?: string;
      exclude_client_source?: string;
    }): Promise<Page<ConversationRecord> | ConversationRecord[]> => {
      // The page number goes out as `p`: `{ group: 'none', count: 20, page: 2 }` is sent as group
      // "none", count 20 and p 2. `group` is set directly, while the other parameters pass through
      // `given`.
      const { group, count, page, client_source, exclude_client_source } = query;
      const params = { group, ...given({ count, p: page, client_source, exclude_client_source }) };
      return http.get(agentPath('conversations'), { params });
    },

    // The caller chooses `Message`, and nothing here verifies it against the stored messages.
    // Without a type argument they are typed as plain server records.
    getConversation: <Message = ServerRecord>(id: Id) =>
      http.get<ConversationDetail<Message>>(agentPath('conversations', id)),
    patchConversation: (id: Id, patch: Partial<ConversationRecord>) =>
      http.patch<ConversationRecord>(agentPath('conversations', id), patch),
    updateConversationTitle: (id: Id, title: string) =>
      http.patch<ConversationRecord>(agentPath('conversations', id), { title }),
    deleteConversation: (id: Id) => http.delete<void>(agentPath('conversations', id)),
    /** `group` null takes the conversations out of their groups. */
    bulkMoveConversations: (ids: Id[], group: Id | null) =>
      http.post<void>(agentPath('conversations', 'bulk-move'), { ids, group }),
    bulkDeleteConversations: (ids: Id[]) => http.post<void>(agentPath('conversations', 'bulk-delete'), { ids }),

    /** "truncate" drops a turn and all after it, "delete_turn" only that turn. */
    editConversationHistory: (id: Id, { turnId, mode }: { turnId: Id; mode: 'truncate' | 'delete_turn' }) =>
      http.post<void>(
        agentPath('conversations', id, 'history', 'edit'),
        { turn_id: turnId, mode },
        { skipErrorMessage: true },
      ),
    compressConversationContext: (id: Id) =>
      http.post<ServerRecord>(agentPath('conversations', id, 'compress-context')),
    // The draft is optional, so usage can be asked for before anything is typed. It travels in the
    // query, with its two parts renamed to what the server calls them.
    getConversationContextUsage: (id: Id, draft: { llmModelId?: Id; draftMessage?: string } = {}) =>
      http.get<ServerRecord>(agentPath('conversations', id, 'context-usage'), {
        params: given({ llm_model_id: draft.llmModelId, draft_message: draft.draftMessage }),
      }),

    getConversationAuthorization: (id: Id) => http.get<Authorization>(agentPath('conversations', id, 'authorization')),
    /** `version` is the one last read. A conflict answers with the `current` state. */
    updateConversationAuthorization: (id: Id, mode: Authorization['mode'], version: number) =>
      http.put<Authorization>(
        agentPath('conversations', id, 'authorization'),
        { mode, version },
        { skipErrorMessage: true },
      ),
    getConversationToolGrants: async (id: Id) =>
      unwrapList(await http.get<ToolGrant[] | Page<ToolGrant>>(agentPath('conversations', id, 'tool-grants'))),
    // Takes the `id` of a grant as `getConversationToolGrants` lists it, not the name of the tool.
    revokeConversationToolGrant: (id: Id, grantId: Id) =>
      http.delete<void>(agentPath('conversations', id, 'tool-grants', grantId)),

    getArtifact,
    /** Saves the present content of a page that an agent has built as a report. */
    freezeHtmlBiArtifact: (id: Id, request: FreezeRequest) =>
      http.post<FreezeAnswer>(agentPath('artifacts', id, 'freeze'), request, { skipErrorMessage: true }),

    /** The conversation's artifacts with their full records, in the server's order. */
    getConversationHtmlBiArtifacts: async (id: Id): Promise<ArtifactRecord[]> => {
      // The id becomes text and loses surrounding blanks before it enters the path, so " 42 " asks
      // for the artifacts of 42.
      const answer = await http.get<ArtifactRecord[] | Page<ArtifactRecord>>(
        agentPath('conversations', String(id).trim(), 'artifacts'),
      );
      const list = unwrapList(answer);
      // The records are requested side by side, yet `Promise.all` returns them in the order of the
      // list. It also rejects as soon as one request fails, so a single artifact that can't be
      // read fails the whole call.
      return Promise.all(
        (Array.isArray(list) ? list : []).map((entry) => {
          // `||` also passes over an empty `artifact_id`, not just a missing one, and then takes
          // `id`.
          const artifactId = entry.artifact_id || entry.id;
          // Discarded entries and those without an id stay as listed, with no request made for
          // them. From `[{ artifact_id: 5 }, { id: 6, status: 'discarded' }]` come the full record
          // of 5 and then the second entry unchanged.
          return artifactId && entry.status !== 'discarded' ? getArtifact(artifactId) : entry;
        }),
      );
    },

    getConversationGroups: async () =>
      unwrapList(await http.get<ConversationGroup[] | Page<ConversationGroup>>(agentPath('conversation-groups'))),
    createConversationGroup: (group: Pick<ConversationGroup, 'name'>) =>
      http.post<ConversationGroup>(agentPath('conversation-groups'), group, {
        listedAt: agentPath('conversation-groups'),
      }),
    updateConversationGroup: (id: Id, patch: Partial<ConversationGroup>) =>
      http.patch<ConversationGroup>(agentPath('conversation-groups', id), patch),
    deleteConversationGroup: (id: Id) => http.delete<void>(agentPath('conversation-groups', id)),
    // The body is the bare array. A group's place is told by its `sort_order`, and `is_pinned`
    // goes along, so one request can both move and pin groups.
    reorderConversationGroups: (order: Pick<ConversationGroup, 'id' | 'sort_order' | 'is_pinned'>[]) =>
      http.post<void>(agentPath('conversation-groups', 'reorder'), order),

    // Sends the file as form data together with where it belongs. Without a `conversationId` the
    // answer may name a new conversation, and the caller has to pass that id on with the next file
    // if both are to end up in the same one. Null and empty options are turned into undefined
    // first, so that `formOf` meets a single form of "not given".
    uploadFile: (
      file: File,
      conversationId?: Id | null,
      options: {
        llmModelId?: Id | null;
        digitalEmployeeId?: Id | null;
        scope?: string;
        clientSource?: string;
        clientName?: string;
      } = {},
    ) =>
      http.post<UploadedFile>(
        agentPath('upload'),
        formOf([
          ['file', file],
          ['conversation_id', conversationId || undefined],
          ['llm_model_id', options.llmModelId || undefined],
          ['digital_employee_id', options.digitalEmployeeId || undefined],
          ['scope', options.scope || undefined],
          ['client_source', options.clientSource || undefined],
          ['client_name', options.clientName || undefined],
        ]),
        { timeout: UPLOAD_TIMEOUT },
      ),
  };
}
