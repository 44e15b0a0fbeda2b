/*
 * Keeps the connections to outside applications in memory and answers the requests that list, add,
 * change, delete and try them. Handlers that need a stored connection get it from `find`, which
 * builds on `visible`, so one that the account may not see is answered like one that does not
 * exist. Changes and deletions must also carry the current revision. Credentials leave through
 * `mask` and come back through `unmask`, which needs the stored record to fill in the masks.
 * `test` judges a record by its own values, and `run` goes on to a capability only once that has
 * passed.
 */
import { accounts, departments } from '../data/company';
import { connectionTypes, externalConnections, type StoredExternalConnection } from '../data/externalConnections';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { applicationAnswer } from '../jobs/applications';
import type { SampleServer } from '../server';

const MASK = '********';
type Json = Record<string, unknown>;

/** What hangs on the exchange rates of the demo. */
const RATES_USERS = [
  { type: 'datasheet', id: 101, name: '销售订单' },
  { type: 'datasheet', id: 502, name: '库存快照' },
  { type: 'flow', id: 7101, name: '订单同步' },
];

export interface ExternalConnectionsControl {
  connections: StoredExternalConnection[];
  /** How many people the contacts of an application hold. */
  contacts: number;
}

/** Connections to outside applications. Their secrets come in and go out masked; a mask that comes back means "as it was". */
export function externalConnectionRoutes(server: SampleServer): ExternalConnectionsControl {
  const isDemo = server.seed === 'demo';
  const monthAgo = new Date(server.now.getTime() - 30 * 86_400_000).toISOString();
  const control: ExternalConnectionsControl = {
    connections: isDemo ? externalConnections(monthAgo) : [],
    contacts: accounts.length,
  };
  // Only rises, so the id of a deleted connection is not handed out again; the first one added
  // gets 101.
  let lastId = 100;

  // The raw credentials are taken out before the rest is spread, and leave only as
  // `masked_credentials`. Owner and organisation are dropped too.
  const shown = ({ credentials, organisation: _own, owner: _owner, ...connection }: StoredExternalConnection) => ({
    ...connection,
    masked_credentials: mask(credentials),
  });
  // Two rules apply within the organisation: a connection of scope `org` depends on the
  // permissions of the account, one of another scope on being its owner.
  const visible = (request: SampleRequest) =>
    control.connections
      .filter(({ organisation }) => organisation === request.organisationId)
      .filter(({ id, scope, owner }) =>
        scope === 'org'
          ? server.areas.permissions.mayUse(request, 'external_connection', id)
          : owner === request.account.id,
      );
  // The id may come from the address or, for drafts, from the body, so both sides are compared as
  // text.
  const find = (request: SampleRequest, id: unknown = request.params.id) => {
    const found = visible(request).find((connection) => String(connection.id) === String(id));
    if (!found) throw new RefusedRequest(404, '连接不存在');
    return found;
  };
  // Guards against overwriting someone else's change. If two people read revision 3, the first
  // change makes it 4, and the second, still sending 3, gets a 409. A request without
  // `expected_revision` is refused as well.
  const checkRevision = ({ body }: SampleRequest, { revision }: StoredExternalConnection) => {
    if (body.expected_revision !== revision) throw new RefusedRequest(409, '连接已被其他人修改，请刷新后重试');
  };

  const sheetsFrom = ({ organisationId, account }: SampleRequest, { id: connection }: StoredExternalConnection) =>
    server.areas.dataAssets
      .of(organisationId, account)
      .filter(
        ({ source_config: source }) =>
          source?.type === 'http_api' && String(source.connection_id) === String(connection),
      )
      .map(({ id, name }) => ({ type: 'datasheet', id, name }));

  const path = '/external-connections';
  server.get(`${path}/types/`, () => connectionTypes);
  server.get(`${path}/manage/`, (request) =>
    visible(request)
      .filter(({ scope }) => scope === 'org')
      .map(shown),
  );
  server.get(`${path}/mine/`, (request) => ({
    results: visible(request)
      .filter(({ scope }) => scope === 'user')
      .map(shown),
  }));
  server.get(`${path}/available/`, (request) =>
    visible(request)
      .filter(({ is_active }) => is_active)
      .filter(({ connection_type: type }) => !request.query.connection_type || type === request.query.connection_type)
      .map(shown),
  );
  server.get(`${path}/:id/`, (request) => shown(find(request)));

  server.post(`${path}/`, ({ body, organisationId, account }) => {
    const { name, connection_type } = body as Partial<StoredExternalConnection>;
    if (!name?.trim() || !connectionTypes.some(({ key }) => key === connection_type)) {
      return reply(400, { detail: '请填写名称和类型' });
    }
    // Raised only after the checks above, so a refused request uses up no id.
    lastId += 1;
    // Defaults come first so that the body can replace them; `own` is spread after both, so the
    // body cannot set the id, organisation, owner or first revision.
    const added = { slug: '', description: '', runtime_options: {}, credentials: {}, ...body } as Json;
    const own = { id: lastId, organisation: organisationId, owner: account.id, revision: 1 };
    const connection = {
      ...added,
      ...own,
      updated_at: new Date().toISOString(),
    } as unknown as StoredExternalConnection;
    control.connections.push(connection);
    return shown(connection);
  });
  server.route('PATCH', `${path}/:id/`, (request) => {
    const connection = find(request);
    checkRevision(request, connection);
    // `expected_revision` is taken out so that it is not stored, and `credentials` because they
    // may hold masks that must not overwrite the real values.
    const { expected_revision: _read, credentials, ...change } = request.body;
    // The last argument wins over the body, and its revision is worked out before anything is
    // assigned, so a `revision` in the body has no effect.
    Object.assign(connection, change, { id: connection.id, revision: connection.revision + 1 });
    // The incoming record decides which entries remain. With { token: 'abc', app_key: 'k' }
    // stored, { token: '********', app_key: 'n' } gives { token: 'abc', app_key: 'n' }; an entry
    // left out is gone afterwards.
    if (credentials) connection.credentials = unmask(credentials, connection.credentials) as Json;
    connection.updated_at = new Date().toISOString();
    return shown(connection);
  });
  server.route('DELETE', `${path}/:id/`, (request) => {
    const connection = find(request);
    checkRevision(request, connection);
    const references = [...(connection.slug === 'rates' ? RATES_USERS : []), ...sheetsFrom(request, connection)];
    // What still uses the connection is listed in the refusal, and the same request with `force`
    // then deletes it all the same.
    if (references.length && !request.body.force) return reply(409, { detail: '连接仍在使用中', references });
    // `find` returns the stored object itself, not a copy, which is why `indexOf` can locate it.
    control.connections.splice(control.connections.indexOf(connection), 1);
    return {};
  });

  /** Whether the application could be reached with these secrets: all of them are there, and none is a mask. */
  const test = ({ credentials, config }: Pick<StoredExternalConnection, 'credentials' | 'config'>) => {
    const secrets = textsIn(credentials);
    // A null secret counts as empty, and a row of stars of whatever length as a mask. Credentials
    // without entries give no texts and pass.
    if (secrets.some((value) => value === '' || /^\*+$/.test(value))) return reply(400, { detail: '凭证无效' });
    // The default covers only an absent address, so a config without `base_url` passes.
    const { base_url = 'https:' } = config as { base_url?: string };
    return String(base_url).startsWith('http') ? { message: '连接成功' } : reply(400, { detail: '接口地址无效' });
  };
  server.post(`${path}/:id/test/`, (request) => {
    const connection = find(request);
    const answer = test(connection);
    // The outcomes are told apart by the key `message`, which only the success has.
    connection.last_test_status = 'message' in answer ? 'success' : 'failed';
    return answer;
  });
  /** The unsaved record, with the stored secrets where it only has their masks. */
  const draftOf = (request: SampleRequest) => {
    // A draft of a new connection has no `connection_id`; with one, `find` applies the same limits
    // as for a saved connection.
    const saved = request.body.connection_id === undefined ? undefined : find(request, request.body.connection_id);
    const { config = {}, credentials = {} } = request.body as Partial<StoredExternalConnection>;
    // Without a saved record a mask stays a mask, and `test` then refuses it.
    return { config, credentials: unmask(credentials, saved?.credentials ?? {}) as Json };
  };
  server.post(`${path}/test-draft/`, (request) => test(draftOf(request)));

  const run = (capability: unknown, payload: Json, subject: Parameters<typeof test>[0]) => {
    const answer = test(subject);
    if (!('message' in answer)) return answer;
    if (capability === 'test_token') return { success: true };
    if (capability === 'contacts') return contactsOf(control.contacts);
    const application = applicationAnswer(capability, payload);
    if (application) return application;
    if (capability !== 'test_request') return notFound('应用没有这项能力');
    // Methods are compared exactly, so a missing one counts as a write and needs the confirmation.
    const isWrite = payload.method !== 'GET' && payload.method !== 'HEAD';
    if (isWrite && !payload.confirm_write_request) return reply(400, { detail: '写入请求需要确认' });
    // An address containing "missing" stands for a failing call: the 404 is inside the answer,
    // which is not itself refused.
    const isMissing = String(payload.url).includes('missing');
    if (isMissing) return { success: false, status_code: 404, classification: { type: 'failure' } };
    return { success: true, status_code: 200, classification: { type: 'success' } };
  };
  server.post(`${path}/:id/capabilities/:capability/`, (request) =>
    run(request.params.capability, request.body, find(request)),
  );
  server.post(`${path}/test-draft-capability/`, (request) => {
    const { capability, capability_payload = {} } = request.body;
    return run(capability, capability_payload as Json, draftOf(request));
  });
  server.post(`${path}/:id/oauth/start/`, (request) => {
    // Called only for its 404.
    find(request);
    return { authorize_url: `${server.url}/#/oauth/connection-result?ok=1` };
  });
  return control;
}

/** A record as it may go out: each secret is a mask. */
export function mask(value: unknown, key = ''): unknown {
  // Entries of a list are judged by the name of the list, so { tokens: ['a'] } has its entry
  // masked.
  if (Array.isArray(value)) return value.map((entry) => mask(entry, key));
  if (value && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, mask(entry, name)]));
  }
  // "key" counts only at the end of a name, the other words anywhere. Thus `api_key` is masked
  // while `app_key` stays readable. Empty values stay empty, so that a missing secret can be told
  // from a stored one.
  return value && /secret|token|password|key$/i.test(key) && key !== 'app_key' ? MASK : value;
}

/** A record that came in, with the stored secrets where it only has their masks. */
export function unmask(value: unknown, stored: unknown): unknown {
  // A mask with nothing stored behind it is kept, so that `test` can still recognise it.
  if (value === MASK) return stored ?? value;
  if (!value || typeof value !== 'object' || Array.isArray(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [name, unmask(entry, (stored as Json)?.[name])]),
  );
}

const textsIn = (value: unknown): string[] =>
  value && typeof value === 'object' ? Object.values(value).flatMap(textsIn) : [String(value ?? '')];

/** The company's own people, and as many more as asked for. */
function contactsOf(count: number) {
  // Calls itself for each department whose parent is this one, and ends where there are none
  // below.
  const nodeOf = (id: number, name: string): object => ({
    id,
    name,
    departments: departments.filter(({ parent }) => parent === id).map((below) => nodeOf(below.id, below.name)),
    users: accounts
      .filter(({ department }) => department === id)
      .map((person) => ({ id: person.id, name: person.name })),
  });
  // With `contacts` at its initial value this is empty. Two more than there are accounts gives ids
  // 1000 and 1001, named 成员 1 and 成员 2.
  const more = Array.from({ length: Math.max(0, count - accounts.length) }, (_, place) => ({
    id: 1000 + place,
    name: `成员 ${place + 1}`,
  }));
  return { name: '云岭智造集团', id: 0, departments: [nodeOf(10, '集团总部')], users: more };
}
