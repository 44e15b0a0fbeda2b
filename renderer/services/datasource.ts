/** Connections to databases. */
import type { Id } from '../contracts/widget';
import { withoutNulls } from '../kernel/records';
import { http, pathOf, reading, service, YBI_BASE } from '../shell/core/service';

const CONNECTIONS = `${YBI_BASE}/datasource`;

export interface DatasourceSummary {
  id: Id;
  name: string;
  ds_type?: number;
  /** The business software whose data the database holds. */
  soft_version?: string;
}

/** Connections that the user may use. */
export const getDatasource = () => http.records<DatasourceSummary[]>(`${CONNECTIONS}/simplelist/`);

/** All of them, for permission settings. */
export const getAllDatasource = () => http.records<DatasourceSummary[]>(`${CONNECTIONS}/alllist/`);

/** A connection as it is stored. Its password never comes back. */
export interface DatabaseConnection {
  id: Id;
  name: string;
  note?: string;
  ds_type: number;
  host?: string;
  port?: string | number;
  username?: string;
  db_name?: string;
  charset?: string;
  auth_source?: string;
  soft_version?: string;
  /** Older records have the business software here, also as a list. */
  soft_categories?: unknown;
  odbc_cus_config?: boolean;
  odbc_driver?: string;
  odbc_conn_str?: string;
  create_time?: string;
  update_time?: string;
}

/** What a save, a test and the question for databases send. Without a `password` the server takes the one of `id`. */
export type ConnectionRequest = Partial<DatabaseConnection> & { password?: string; loop_config?: unknown };

/** Some records call their identifier `key`. */
function readConnection(
  record: Omit<DatabaseConnection, 'id'> & { id?: Id; key?: Id },
  asked?: Id,
): DatabaseConnection {
  const { key = asked, id = key, ...settings } = withoutNulls(record);
  return { ...settings, id: id! };
}

export const getConnections = async () =>
  (await http.records<DatabaseConnection[]>(`${CONNECTIONS}/`)).map((record) => readConnection(record));
export const getConnection = async (id: Id) =>
  readConnection(await http.records<DatabaseConnection>(CONNECTIONS + pathOf`/${id}/`), id);
export const createConnection = (connection: ConnectionRequest) =>
  http.post<DatabaseConnection>(`${CONNECTIONS}/`, connection, { listedAt: `${CONNECTIONS}/` });
export const updateConnection = (id: Id, connection: ConnectionRequest) =>
  http.patch<DatabaseConnection>(CONNECTIONS + pathOf`/${id}/`, connection);

/** The page says why it failed. */
export const deleteConnection = (id: Id) => service.delete(CONNECTIONS + pathOf`/${id}/`, { skipErrorMessage: true });

/** Succeeds when the database has answered; the page says why it has not. */
export const testConnection = (connection: ConnectionRequest) =>
  service.post(`${CONNECTIONS}/test/`, connection, { skipErrorMessage: true });

export const getDatabases = (connection: ConnectionRequest) =>
  service.post<{ dbs?: string[] }>(`${CONNECTIONS}/databases/`, connection, reading);
