import { JSONPath } from 'jsonpath-plus';
import type { ReportDataset } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { responseText } from '../../../platform/responseText';
import { isDatasetList, isOnWeb, type WebDataset } from './datasets';

/** Makes an address loadable: pages reach their own server through the host. */
export type ServerAddress = (address: string) => string;

interface WebRequest extends Pick<WebDataset, 'headers' | 'params' | 'body'> {
  method?: string;
  url: string;
}

interface WebAnswer {
  status: number;
  headers: Record<string, string>;
  data: unknown;
}

const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value ?? ''));

/** A plain request, with its own headers alone: the user's token is nobody else's business. */
export async function axiosRequest(
  { method = 'GET', url, headers, params, body }: WebRequest,
  serverAddress: ServerAddress = (address) => address,
): Promise<WebAnswer> {
  const isGet = method.toUpperCase() === 'GET';
  const query = isGet
    ? new URLSearchParams(Object.entries(params ?? {}).map(([name, value]) => [name, textOf(value)]))
    : '';
  const address = `${query}` ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url;
  const hasBody = !isGet && body !== undefined && body !== null;
  const response = await fetch(serverAddress(address), {
    method: method.toUpperCase(),
    headers: { ...(hasBody && typeof body !== 'string' && { 'Content-Type': 'application/json' }), ...headers },
    ...(hasBody && { body: typeof body === 'string' ? body : JSON.stringify(body) }),
  });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return {
    status: response.status,
    headers: Object.fromEntries(response.headers),
    data: JSON.parse(await responseText(response)),
  };
}

interface ApiRequest {
  method?: string;
  url: string;
  headers?: Readonly<Record<string, string>>;
  params?: readonly { name: string; value: unknown }[];
}

/** A request to a web service of the platform, whose parameters are a list. */
export function axiosApiRequest(
  { method = 'GET', url, headers, params = [] }: ApiRequest,
  _name?: string,
  isThird?: boolean,
): Promise<WebAnswer> {
  const joined = params.map(({ name, value }) => ({ name, value: Array.isArray(value) ? value.join(',') : value }));
  const values = isThird
    ? { params: joined, names: [] }
    : Object.fromEntries(joined.map(({ name, value }) => [name, value]));
  return axiosRequest({ method, url, headers, params: values, body: values });
}

/** The first thing that the path leads to, if that is a list, else all things. */
function rowsAt(answer: WebAnswer, path = '$.data'): unknown[] {
  const found: unknown[] = JSONPath({ path, json: answer as unknown as object, wrap: true, eval: false }) ?? [];
  return Array.isArray(found[0]) ? found[0] : found.filter(Boolean);
}

/** The dataset with its rows; the caller's own stays as it is. */
async function loadDataset(dataset: WebDataset, serverAddress?: ServerAddress): Promise<WebDataset> {
  const answer = await axiosRequest({ ...dataset, url: dataset.url! }, serverAddress);
  return { ...dataset, response_data: rowsAt(answer, dataset.xpath) as Json[] };
}

/** All datasets with their rows. Those that are on the web are asked at once. */
export async function loadDatasets(data: unknown, serverAddress?: ServerAddress): Promise<unknown> {
  if (!isDatasetList(data)) return data;
  return Promise.all(
    data.map((dataset) =>
      isOnWeb(dataset)
        ? loadDataset(dataset, serverAddress).catch((error: unknown) => {
            throw new Error(`${dataset.name}: ${error instanceof Error ? error.message : error}`, { cause: error });
          })
        : dataset,
    ),
  );
}

/** The rows of a report's datasets that are on the web. `failed` hears of one that gave nothing. */
export const readWebDatasets = (
  datasets: readonly WebDataset[],
  serverAddress: ServerAddress | undefined,
  failed: (name: string, error: unknown) => void,
): Promise<ReportDataset[]> =>
  Promise.all(
    datasets.map(async (dataset): Promise<ReportDataset> => {
      const { name = '' } = dataset;
      try {
        return { name, response_data: (await loadDataset(dataset, serverAddress)).response_data };
      } catch (error) {
        failed(name, error);
        return { name, response_data: [], isFailed: true };
      }
    }),
  );
