/*
 * Builds the calls that list connectors, switch them on or off, and reach their tools and the data
 * of the applications behind them. Each call turns its arguments into a path under `connectors`
 * and hands it to the `http` it was given; no state is kept between calls. Lists that may come
 * bare or as a page go through `unwrapList`. Two answers are reshaped after that: available
 * connectors are taken out of their groups, and backends gain camel-case names for some fields.
 */
import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface ConnectorGroup {
  name: string;
  category?: string;
  icon?: string;
  color?: string;
  connectors?: ServerRecord[];
}

/**
 * `withCamelCase` fills the named fields. The server's own snake-case fields stay reachable
 * through the index signature, and all values are unknown, so a reader has to narrow them before
 * use.
 */
export interface ConnectorBackend {
  authKind?: unknown;
  appType?: unknown;
  toolLoadingMode?: unknown;
  supportsPush?: unknown;
  multiInstance?: unknown;
  [field: string]: unknown;
}

/** An instance that the user can work with. */
export interface Connector {
  id: Id;
  name?: string;
  connector_type?: string;
  description?: string;
  /** "org", or "user" for the user's own. */
  scope?: string;
  is_active?: boolean;
  user_setting?: ConnectorUserSetting;
}

/**
 * Both switches are optional, so the same type serves as a patch that carries just the one that
 * changed.
 */
export interface ConnectorUserSetting {
  is_enabled?: boolean;
  auto_approve?: boolean;
}

export interface MyConnectorGroup {
  type: string;
  connectors: Connector[];
}

/** A resource of the platform that agents may use as a connector. */
export interface CatalogEntry {
  catalog_key: string;
  connector_type: string;
  resource_kind: string;
  resource: { id: Id; name: string };
  /** The instance made for the resource, if there is one. */
  connector_id?: Id | null;
  ai_enabled?: boolean;
}

export interface ToolAction {
  name: string;
  display_name?: string;
  description?: string;
  /** "read" only looks, "write" changes something. */
  access?: string;
}

export interface ConnectorTools {
  tools: ToolAction[];
  /** The list is built for each instance at run time. */
  dynamic: boolean;
}

/** A document of a business application, such as an order. */
export interface BillType {
  document_type: string;
  name?: string;
}

/**
 * The same filter leaves in two ways: as query parameters when fields are read, and in the request
 * body when they are refreshed.
 */
export interface FieldFilter {
  q: string;
  entity_scope: 'all' | 'head' | 'entry';
  writable_only: boolean;
  limit: number;
}

export interface BillField {
  key: string;
  label?: string;
  /** Added by the customer. */
  is_custom?: boolean;
  entity?: string;
  entity_label?: string;
  entity_key?: string;
  /** "head"; everything else is a detail. */
  entity_scope?: string;
  required?: boolean;
  queryable?: boolean;
  writable?: boolean;
  lookup_form_id?: string;
  write_policy_reason?: string;
  value_type?: string;
  field_type_code?: string | number;
}

export interface FieldCatalogue {
  fields?: BillField[];
  total?: number;
  synced_at?: string;
}

export interface BitableResource {
  resource_id: Id;
  name?: string;
  app_token?: string;
  tables?: { table_id: Id; name: string }[];
  refreshed_at?: string;
  created_at?: string;
  error?: string;
}

export function connectorCalls(http: AgentHttp) {
  const path = (...pieces: Id[]) => agentPath('connectors', ...pieces);

  return {
    getConnectorCatalog: async () => unwrapList(await http.get<CatalogEntry[] | Page<CatalogEntry>>(path('catalog'))),
    /** The user's instances by type. */
    getMyConnectors: async () => unwrapList(await http.get<MyConnectorGroup[] | Page<MyConnectorGroup>>(path('mine'))),
    getAvailableConnectors: async () =>
      flattenConnectorGroups(await http.get<ConnectorGroup[] | Page<ConnectorGroup>>(path('available'))),
    getAvailableConnectorBackends: async (params?: Record<string, unknown>): Promise<ConnectorBackend[]> => {
      const answer = await http.get<ServerRecord[] | Page<ServerRecord>>(path('available-backends'), { params });
      return unwrapList(answer).map(withCamelCase);
    },
    // Names the resource instead of a connector, so it can be sent for a catalogue entry whose
    // `connector_id` is still null.
    setConnectorActivation: (activation: {
      connector_type: string;
      resource_kind: string;
      resource_id: Id;
      is_active: boolean;
    }) => http.post<ServerRecord>(path('activation'), activation),
    updateConnectorUserSetting: (id: Id, patch: ConnectorUserSetting) =>
      http.patch<ServerRecord>(path(id, 'user-setting'), patch),
    listConnectorTools: (id: Id) => http.get<ConnectorTools>(path(id, 'tools')),
    // Asks by type and so needs no instance, whereas `listConnectorTools` needs the id of one.
    describeConnectorTypeTools: (type: string) => http.get<ConnectorTools>(path('types', type, 'tools')),

    /** The bases of an office application that a connector may read. */
    getFeishuBitableResources: async (id: Id) =>
      unwrapList(await http.get<BitableResource[] | Page<BitableResource>>(path(id, 'feishu-bitable'))),
    addFeishuBitableResource: (id: Id, app_token: string) =>
      http.post<BitableResource>(path(id, 'feishu-bitable'), { app_token }),
    refreshFeishuBitableResource: (id: Id, resource: Id) =>
      http.post<BitableResource>(path(id, 'feishu-bitable', resource, 'refresh')),
    deleteFeishuBitableResource: (id: Id, resource: Id) => http.delete<void>(path(id, 'feishu-bitable', resource)),

    getKingdeeConnectorBillTypes: async (id: Id) =>
      unwrapList(await http.get<BillType[] | Page<BillType>>(path(id, 'kingdee', 'bill-types'))),
    getKingdeeConnectorFields: (id: Id, query: { document_type: string } & FieldFilter) =>
      http.get<FieldCatalogue>(path(id, 'kingdee', 'fields'), { params: { ...query } }),
    /** Reads them anew from the application. */
    refreshKingdeeConnectorFields: (id: Id, document_type: string, filter: FieldFilter) =>
      http.post<FieldCatalogue>(path(id, 'kingdee', 'fields', 'refresh'), { document_type, ...filter }),
  };
}

/** One list of connectors, each with what its group says of the type. */
export function flattenConnectorGroups(answer: ConnectorGroup[] | Page<ConnectorGroup>): ServerRecord[] {
  // An answer that holds no array counts as no groups, and a group without `connectors` adds
  // nothing to the result.
  const groups = unwrapList(answer);
  // The group's fields come after the connector's own and win over them: a connector's `icon`
  // gives way to that of its group, even if the group has none. A group named "Mail" with
  // connectors 1 and 2 gives two records, both with "Mail" as `type_name` and
  // `connector_type_display`.
  return (Array.isArray(groups) ? groups : []).flatMap(({ name, category, icon, color, connectors }) =>
    (connectors ?? []).map((connector) => ({
      ...connector,
      category,
      type_name: name,
      connector_type_display: name,
      icon,
      color,
    })),
  );
}

/**
 * Copies the record and keeps the snake-case fields beside the new ones: `{ auth_kind: 'oauth' }`
 * comes out with both `auth_kind` and `authKind` set to "oauth", while `appType` is present but
 * undefined.
 */
function withCamelCase(backend: ServerRecord): ConnectorBackend {
  // An empty record goes back as it is; otherwise it would gain five undefined keys and no longer
  // look empty.
  if (!backend || !Object.keys(backend).length) return backend;
  return {
    ...backend,
    authKind: backend.auth_kind,
    appType: backend.app_type,
    toolLoadingMode: backend.tool_loading_mode,
    supportsPush: backend.supports_push,
    multiInstance: backend.multi_instance,
  };
}
