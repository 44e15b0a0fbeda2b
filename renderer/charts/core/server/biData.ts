import { responseText } from '../../../platform/responseText';
import type { DataBlock } from '../../contracts';
import { type DataRequest, getters } from './registry';
import { withShareUid } from './shareUid';

interface ApiRequest {
  method: 'GET' | 'POST';
  url: string;
  headers: Record<string, string>;
  /** The query of a GET, the body of any other request. */
  params: object;
}

export interface ApiAnswer<Body> {
  name?: string | number;
  response_data: Body;
}

/** Sends a request of the engine itself. Fails when the server answers with an error. */
export async function biApiRequest<Body>(
  { method, url, headers, params }: ApiRequest,
  name?: string | number,
): Promise<ApiAnswer<Body>> {
  const isGet = method === 'GET';
  const query = isGet ? new URLSearchParams(params as Record<string, string>).toString() : '';
  const address = withShareUid(query ? `${url}?${query}` : url);
  const response = await fetch(address, {
    method,
    headers: isGet ? headers : { ...headers, 'Content-Type': 'application/json' },
    body: isGet ? undefined : JSON.stringify(params),
  });
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
  const body = JSON.parse(await responseText(response));
  if (body === null) throw new Error('The server has answered nothing');
  return { name, response_data: body };
}

const getConfigPath = (): string => getters('configApi') ?? '/api/yqt';
const getDataApi = (): string => getters('dataApi') ?? 'datasheet';

const addressOf = (id: string | number): string =>
  [getConfigPath().replace(/\/$/, ''), getDataApi(), encodeURIComponent(id), ''].join('/');

const authorization = () => {
  const readToken = getters('readToken') ?? (() => localStorage.getItem('token'));
  return { Authorization: `token ${readToken()}` };
};

/** A failed request gives an empty record. Whoever shows the answer keeps what is there. */
async function orNothing<Body>(request: () => Promise<ApiAnswer<Body>>): Promise<Partial<ApiAnswer<Body>>> {
  try {
    return await request();
  } catch (error) {
    const { name, message } = error instanceof Error ? error : { message: error };
    if (name !== 'CanceledError') console.warn('[BiData]', message);
    return {};
  }
}

export interface DatasetColumn {
  name: string;
  valid?: boolean;
  formula?: string;
  [key: string]: unknown;
}

/** The columns of a dataset. */
export async function biColumnsConfig(
  data_id?: string | number | null,
): Promise<Partial<ApiAnswer<{ columns: DatasetColumn[]; processing_columns?: DatasetColumn[] }>>> {
  if (!data_id) return {};
  return orNothing(() =>
    biApiRequest({ method: 'GET', url: addressOf(data_id), headers: authorization(), params: {} }),
  );
}

/**
 * The rows of a dataset. The names of the fields and the parameters of the page are not sent. A dashboard may bring its
 * own way to fetch them.
 */
export async function biDataConfig(
  data_name: string | number | null | undefined,
  _names: readonly string[] | null,
  params: readonly { name: string; value: unknown }[],
  _urlParams?: unknown,
  preview_row: number | null = 0,
  hostService = getters('biDataConfigWithData'),
): Promise<Partial<ApiAnswer<DataBlock>>> {
  if (!data_name) return {};
  const body: DataRequest = {
    names: [],
    params: params.map(({ name, value }) => ({ name, value: Array.isArray(value) ? value.join() : value })),
    row: preview_row,
  };
  return orNothing(async () =>
    hostService
      ? { name: data_name, response_data: await hostService({ id: data_name, params: body }) }
      : biApiRequest(
          { method: 'POST', url: `${addressOf(data_name)}data/`, headers: authorization(), params: body },
          data_name,
        ),
  );
}
