import { isGiven } from '../kernel/records';

/** The web services with which a platform server offers its data sheets, for reports that read them without a login. */

/** Settings of a report. Its page asks the services itself, so that every reader of the report has key and secret. */
export interface ApiConfig {
  url: string;
  key: string;
  secret: string;
}

export interface PublicApi {
  name: string;
  path: string;
  /** 0 GET, else POST. */
  request_method: number;
}

/** Makes an address loadable: pages reach their own server through the host. */
type ServerAddress = (address: string) => string;

const LIST = '/s/public/api/';

/** Parameters by name. A GET has them in its address. */
type Values = Readonly<Record<string, string>>;

async function request(
  path: string,
  config: ApiConfig,
  serverAddress: ServerAddress,
  method: 'GET' | 'POST' = 'GET',
  values: Values = {},
): Promise<unknown> {
  const address = serverAddress(config.url.trim().replace(/\/+$/, '') + LIST + path);
  const Authorization = `ApiToken ${config.key};${config.secret}`;
  const query = new URLSearchParams(values).toString();
  const response =
    method === 'GET'
      ? await fetch(query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address, {
          headers: { Authorization },
        })
      : await fetch(address, {
          method,
          headers: { Authorization, 'Content-Type': 'application/json' },
          body: JSON.stringify(values),
        });
  const answer = await response.json().catch(() => undefined);
  if (!response.ok) throw new Error(String(answer?.detail ?? `HTTP ${response.status}`));
  return answer;
}

/** The services that a key opens. */
export async function readPublicApis(config: ApiConfig, serverAddress: ServerAddress): Promise<PublicApi[]> {
  const answer = (await request('', config, serverAddress)) as { results?: unknown } | undefined;
  return Array.isArray(answer?.results) ? answer.results : [];
}

/** The rows of a service, beside the names of their columns. */
export async function readApiRows(
  { path, request_method }: Pick<PublicApi, 'path' | 'request_method'>,
  config: ApiConfig,
  serverAddress: ServerAddress,
  values?: Values,
): Promise<{ columns: string[]; data: unknown[][] }> {
  const method = Number(request_method) === 0 ? 'GET' : 'POST';
  const answer = (await request(path, config, serverAddress, method, values)) as
    | { columns?: unknown; data?: unknown }
    | undefined;
  const { columns, data } = answer ?? {};
  return { columns: Array.isArray(columns) ? columns.map(String) : [], data: Array.isArray(data) ? data : [] };
}

export interface ApiColumn {
  name: string;
  /** 2 number, 3 text; none without any value. */
  data_type?: 2 | 3;
}

/** So many rows may begin without a value. */
const FIRST_ROWS = 100;

/** The columns of a service, which only its rows tell. */
export async function readApiColumns(...service: Parameters<typeof readApiRows>): Promise<ApiColumn[]> {
  const { columns, data } = await readApiRows(...service);
  const first = data.slice(0, FIRST_ROWS).filter(Array.isArray);
  return columns.map((name, place) => {
    const value = first.map((row) => row[place]).find(isGiven);
    const isNumber = typeof value === 'number' || typeof value === 'boolean';
    return { name, ...(value !== undefined && { data_type: isNumber ? 2 : 3 }) };
  });
}
