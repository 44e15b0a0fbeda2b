/*
 * Serves the saved database connections from one in-memory array that the routes of a server
 * share. A request is narrowed to its organisation, then to the connections its user may use, and
 * then by id, so a connection out of reach answers like one that doesn't exist. Records leave
 * through functions that drop the password. The returned function is meant for server code
 * instead: it gives whole records and asks for no permission.
 */
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

interface StoredConnection {
  id: number;
  organisation: number;
  name: string;
  ds_type: number;
  host: string;
  port: string;
  username: string;
  password: string;
  db_name: string;
  charset?: string;
  soft_version?: string;
  soft_categories?: string[];
  note?: string;
  create_time: string;
  update_time: string;
}

/**
 * Matches a text of one or more asterisks and nothing else. An empty password doesn't match, so
 * connect tests for that separately.
 */
const MASK = /^\*+$/;

/** The databases from which data sheets read. Passwords come in and never go out. */
export function databaseConnectionRoutes(server: SampleServer): { of(organisation: number): StoredConnection[] } {
  const time = new Date(server.now.getTime() - 90 * 86_400_000).toISOString();
  const common = { organisation: 1, username: 'reader', create_time: time, update_time: time };
  const stored: StoredConnection[] =
    server.seed === 'demo'
      ? [
          {
            ...common,
            id: 1,
            name: '业务库',
            ds_type: 1,
            host: 'db.yunling.example',
            port: '3306',
            password: 'demo-1',
            db_name: 'business',
            charset: 'utf8mb4',
            note: '订单、客户与库存，每晚备份',
          },
          {
            ...common,
            id: 2,
            name: '财务系统',
            ds_type: 2,
            host: 'finance.yunling.example',
            port: '1433',
            password: 'demo-2',
            db_name: 'UFDATA_001',
            soft_categories: ['用友U8'],
          },
          {
            ...common,
            id: 3,
            name: '旧仓库系统',
            ds_type: 3,
            host: 'wms.yunling.example',
            port: '1521',
            password: 'demo-3',
            db_name: 'WMS',
            soft_version: '金蝶云星空',
            note: '已停用，不再应答',
          },
        ]
      : [];
  // Starts above the seeded ids and only grows: the first new connection gets 11, and the id of a
  // deleted one isn't given again.
  let lastId = 10;

  const shown = ({ password: _secret, organisation: _own, ...connection }: StoredConnection) => connection;
  // The array is new but its entries are the stored objects, which PATCH changes in place and
  // DELETE looks up by identity.
  const of = (organisation: number) => stored.filter((connection) => connection.organisation === organisation);
  /** Those that the user may use. */
  const usable = (request: SampleRequest) =>
    of(request.organisationId).filter(({ id }) => server.areas.permissions.mayUse(request, 'data_source', id));
  // Compared as texts, because a path gives the id as a string and a JSON body may give a number.
  const find = (request: SampleRequest, id: unknown) =>
    usable(request).find((entry) => String(entry.id) === String(id));
  const simple = (request: SampleRequest) =>
    usable(request).map(({ id, name, ds_type, soft_version, soft_categories }) => ({
      id,
      name,
      ds_type,
      soft_version: soft_version ?? soft_categories?.join(' '),
    }));

  server.get('/api/yqt/datasource/simplelist/', simple);
  server.get('/api/yqt/datasource/alllist/', simple);
  server.get('/api/yqt/datasource/', (request) => usable(request).map(shown));
  server.get('/api/yqt/datasource/:id/', (request) => {
    const found = find(request, request.params.id);
    return found ? shown(found) : notFound();
  });
  server.post('/api/yqt/datasource/', ({ body, organisationId }) => {
    if (!String(body.name ?? '').trim()) return reply(400, { message: '请填写名称' });
    lastId += 1;
    const update_time = new Date().toISOString();
    // The order decides who wins: the body may replace the empty password, but not the id,
    // organisation and times that follow it.
    const connection = {
      password: '',
      ...body,
      id: lastId,
      organisation: organisationId,
      create_time: update_time,
      update_time,
    };
    stored.push(connection as unknown as StoredConnection);
    return shown(connection as unknown as StoredConnection);
  });
  server.route('PATCH', '/api/yqt/datasource/:id/', (request) => {
    const found = find(request, request.params.id);
    if (!found) return notFound();
    // Fields that weren't sent keep their values, and the id is put back after the body.
    return shown(Object.assign(found, request.body, { id: found.id, update_time: new Date().toISOString() }));
  });
  server.route('DELETE', '/api/yqt/datasource/:id/', (request) => {
    const found = find(request, request.params.id);
    if (!found) return notFound();
    if (found.id === 1) return reply(400, { message: '数据表仍在使用这个连接' });
    stored.splice(stored.indexOf(found), 1);
    return {};
  });

  /** The settings with which the database would be reached: a saved connection keeps its password. */
  const connect = (request: SampleRequest) => {
    const { body } = request;
    const saved = find(request, body.id);
    // What was sent wins over what is saved. A body of only { id: 1 } takes host and password from
    // the record; an unknown id adds nothing, so the body must bring its own password.
    const { host, password = '' } = { ...saved, ...body } as StoredConnection;
    if (!password || MASK.test(password)) throw new RefusedRequest(400, '用户名或密码错误');
    if (String(host).startsWith('wms.')) throw new RefusedRequest(400, '数据库没有应答：连接超时');
  };
  server.post('/api/yqt/datasource/test/', (request) => {
    connect(request);
    return {};
  });
  server.post('/api/yqt/datasource/databases/', (request) => {
    connect(request);
    // Reached only if connect didn't throw; the names are the same for every connection.
    return { dbs: ['business', 'business_test', 'UFDATA_001', 'UFDATA_002'] };
  });
  return { of };
}
