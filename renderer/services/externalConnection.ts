/** Connections to outside applications: HTTP APIs with their authentication, tool servers. Secrets stay on the server. */
import type { Id, Json } from '../contracts/widget';
import { withoutNulls } from '../kernel/records';
import { http, pathOf, type Query, type RequestOptions, reading, service } from '../shell/core/service';

const CONNECTIONS = '/external-connections';
/** The page that keeps the connections says itself why a call failed. */
const quiet = { skipErrorMessage: true };

export type ConnectionScope = 'org' | 'user';

export interface ExternalConnection {
  id: Id;
  name: string;
  slug?: string;
  description?: string;
  connection_type: string;
  scope: ConnectionScope;
  is_active: boolean;
  /** The version of the stored record, which a change names as `expected_revision`. */
  revision: number;
  config: Json;
  runtime_options?: Json;
  /** The credentials with each secret masked. */
  masked_credentials?: Json;
  last_test_status?: 'success' | 'failed';
  updated_at?: string;
}

/** What the editor sends: `credentials` are only written. */
export type ConnectionDraft = Partial<Omit<ExternalConnection, 'masked_credentials'>> & { credentials?: Json };

export interface FieldSpec {
  type?: string;
  title?: string;
  description?: string;
  default?: unknown;
  enum?: unknown[];
  format?: string;
  $ref?: string;
  allOf?: FieldSpec[];
}

export interface ObjectSchema {
  properties?: Record<string, FieldSpec>;
  required?: string[];
}

export interface ConnectionType {
  key: string;
  name: string;
  description?: string;
  /** Its saved connections are authorised in the application itself. */
  oauth?: boolean;
  /** Its connections can name the application's departments and people. */
  contacts?: boolean;
  config_schema: ObjectSchema;
  credential_schema: ObjectSchema;
  runtime_options_schema: ObjectSchema;
}

/** What still uses a connection that is to be deleted. */
export interface ConnectionReference {
  type: string;
  id: Id;
  name: string;
}

type ListAnswer = ExternalConnection[] | { results?: ExternalConnection[] } | null | undefined;

function readConnection(record: ExternalConnection): ExternalConnection {
  const { config = {}, ...rest } = withoutNulls(record);
  return { ...rest, config };
}

const listIn = (answer: ListAnswer) => (Array.isArray(answer) ? answer : (answer?.results ?? [])).map(readConnection);

export const getExternalConnectionTypes = () => http.records<ConnectionType[]>(`${CONNECTIONS}/types/`);

const listPath = (scope?: ConnectionScope) => `${CONNECTIONS}/${scope === 'user' ? 'mine' : 'manage'}/`;

export const getExternalConnections = async ({ scope = 'org' }: { scope?: ConnectionScope } = {}) =>
  listIn(await http.records<ListAnswer>(listPath(scope)));

/** Those that the user may use, such as `{ connection_type: 'http_api' }`. */
export const getAvailableExternalConnections = async (query: Query = {}) =>
  listIn(await http.records<ListAnswer>(`${CONNECTIONS}/available/`, query));

export const getExternalConnection = async (id: Id) =>
  readConnection(await service.get<ExternalConnection>(CONNECTIONS + pathOf`/${id}/`, quiet));

export const createExternalConnection = (connection: ConnectionDraft) =>
  service.post<ExternalConnection>(`${CONNECTIONS}/`, connection, { ...quiet, listedAt: listPath(connection.scope) });

/** Refused when the record has a newer revision than `expected_revision`. */
export const updateExternalConnection = (id: Id, change: ConnectionDraft & { expected_revision: number }) =>
  service.patch<ExternalConnection>(CONNECTIONS + pathOf`/${id}/`, change, quiet);

/** A refusal may carry `references`; `force` deletes in spite of them. */
export const deleteExternalConnection = (id: Id, expected_revision: number, { force = false } = {}) =>
  service.delete(CONNECTIONS + pathOf`/${id}/`, { ...quiet, data: { expected_revision, force } });

export const testExternalConnection = (id: Id) =>
  service.post<{ message?: string }>(CONNECTIONS + pathOf`/${id}/test/`, undefined, quiet);

/** Tests settings that are not saved; `connection_id` names the record whose stored secrets they leave untouched. */
export const testExternalConnectionDraft = (draft: ConnectionDraft & { connection_id?: Id }) =>
  service.post<{ message?: string }>(`${CONNECTIONS}/test-draft/`, draft, quiet);

export const startExternalConnectionOAuth = (id: Id) =>
  service.post<{ authorize_url?: string }>(CONNECTIONS + pathOf`/${id}/oauth/start/`, undefined, quiet);

/** Something that the application behind the connection can do, such as "contacts". Most of it reads. */
export function executeExternalConnectionCapability<Reply>(
  id: Id,
  capability: string,
  data: object = {},
  { management = false, ...options }: { management?: boolean } & RequestOptions = {},
) {
  const path = CONNECTIONS + pathOf`/${id}/capabilities/${capability}/`;
  return service.post<Reply>(path, data, { ...reading, ...options, params: management ? { management } : undefined });
}

export const executeExternalConnectionDraftCapability = <Reply>(
  connection: ConnectionDraft & { connection_id?: Id },
  capability: string,
  capability_payload: object = {},
) => http.post<Reply>(`${CONNECTIONS}/test-draft-capability/`, { ...connection, capability, capability_payload });
