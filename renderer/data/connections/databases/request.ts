import type { Id } from '../../../contracts/widget';
import type { ConnectionRequest, DatabaseConnection } from '../../../services/datasource';
import { API_SERVICE, MONGODB, ODBC, SQLITE } from './types';

/** Stands for a stored secret, and is never sent as one. */
export const EDIT_PASSWORD_MASK = '********';

/** What the form holds. `password` has a value only when the user has typed one. */
export type ConnectionForm = Partial<DatabaseConnection> & { password?: string };

export type SettingName = Extract<
  keyof ConnectionForm,
  | 'host'
  | 'port'
  | 'username'
  | 'password'
  | 'db_name'
  | 'charset'
  | 'auth_source'
  | 'odbc_cus_config'
  | 'odbc_driver'
  | 'odbc_conn_str'
>;

const USUAL: SettingName[] = ['host', 'port', 'username', 'password', 'db_name', 'charset'];

/** The settings that a type of database asks for. */
export function settingsOf(type: number | undefined, isOwnString = false): SettingName[] {
  switch (type) {
    case SQLITE:
      return ['db_name'];
    case MONGODB:
      return [...USUAL, 'auth_source'];
    case API_SERVICE:
      return ['host', 'username', 'password'];
    case ODBC:
      return isOwnString ? ['odbc_cus_config', 'odbc_conn_str'] : ['odbc_cus_config', 'odbc_driver', ...USUAL];
    default:
      return USUAL;
  }
}

/** The form of a saved connection. */
export function formOf(connection: DatabaseConnection): ConnectionForm {
  const { soft_version, soft_categories, odbc_cus_config = false, odbc_conn_str } = connection;
  return {
    ...connection,
    odbc_cus_config,
    odbc_conn_str: maskConnectionString(odbc_conn_str),
    soft_version: normalizeSoftVersionValue(soft_version ?? soft_categories),
  };
}

/** One text for the business software, which older records hold as a list. */
export const normalizeSoftVersionValue = (value: unknown): string =>
  [value]
    .flat()
    .map((name) => String(name ?? '').trim())
    .filter(Boolean)
    .join(' ');

/** The settings of the chosen type, without those that the user filled in for another one. */
export function buildRequestData(form: ConnectionForm, stored?: DatabaseConnection): ConnectionRequest {
  const settings = settingsOf(form.ds_type, form.odbc_cus_config).map((name) => {
    const value = form[name] ?? '';
    // Pasted with a blank around it, an address is that of no machine. A password may well have one.
    return [name, typeof value === 'string' && name !== 'password' ? value.trim() : value];
  });
  const request: ConnectionRequest = {
    ds_type: form.ds_type,
    soft_version: normalizeSoftVersionValue(form.soft_version),
    ...Object.fromEntries(settings),
  };
  // The stored one holds, also where a server sends its mask.
  if (!request.password || request.password === EDIT_PASSWORD_MASK) delete request.password;
  if (request.odbc_conn_str) {
    request.odbc_conn_str = unmaskConnectionString(request.odbc_conn_str, stored?.odbc_conn_str);
  }
  return request;
}

/** What two people may change at once: the place of a database is one thing, with its user and its password. */
export function connectionParts(request: ConnectionRequest) {
  const { name = '', note = '', soft_version = '', ...place } = request;
  return { name, note, soft_version, place };
}

export function saveRequest(form: ConnectionForm, stored?: DatabaseConnection): ConnectionRequest {
  const note = form.note?.trim();
  const wasNoted = Boolean(stored?.note);
  return {
    ...buildRequestData(form, stored),
    name: form.name?.trim(),
    ...((note || wasNoted) && { note: note ?? '' }),
  };
}

/** For a test, and for the question which databases there are. Without a typed password the server takes its own. */
export function testRequest(form: ConnectionForm, stored?: DatabaseConnection): ConnectionRequest & { id?: Id } {
  const { soft_version: _software, loop_config: _loop, ...request } = buildRequestData(form, stored);
  return stored && !request.password ? { id: stored.id, ...request } : request;
}

/** Tests a connection as it is stored. */
export function storedTestRequest(connection: DatabaseConnection): ConnectionRequest {
  const { id, ds_type, host, port, username, db_name, charset } = connection;
  return { id, ds_type, host, port, username, db_name, charset };
}

const SECRETS = /\b(pwd|password)(\s*=\s*)(\{(?:[^}]|\}\})*\}|[^;]*)/gi;

/** ODBC connection strings hold passwords too. */
export const maskConnectionString = (text = ''): string =>
  text.replace(SECRETS, (_all, name: string, equals: string) => name + equals + EDIT_PASSWORD_MASK);

/** Puts the stored passwords back where their masks still stand. */
function unmaskConnectionString(text: string, stored = ''): string {
  const secrets = new Map(
    [...stored.matchAll(SECRETS)].map(([, name = '', , value = '']) => [name.toLowerCase(), value]),
  );
  return text.replace(SECRETS, (all, name: string, equals: string, value: string) =>
    value.trim() === EDIT_PASSWORD_MASK ? name + equals + (secrets.get(name.toLowerCase()) ?? '') : all,
  );
}
