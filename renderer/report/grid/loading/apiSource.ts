import type { ReportDataset, ReportDatasetEntry, SheetRecord } from '../../../contracts/sheet';
import type { DataBlock } from '../../../contracts/widget';
import { parameterText } from '../../../dashboard/records/penetration';
import type { RequestParameter } from '../../../dashboard/runtime/routing/filters';
import { type PublicApi, readApiRows, readPublicApis } from '../../../query/publicApi';

/** Of a dataset that a web service gives. */
const WEB_SERVICE = 3;

interface ApiQuestion {
  config: SheetRecord['apiConfig'];
  params: readonly RequestParameter[];
  serverAddress?(address: string): string;
  /** Hears of a service that gave nothing; the report shows without its rows. */
  failed(name: string, error: unknown): void;
}

const NO_ROWS = { columns: [], data: [] };

/** The rows of the report's web services, in the order of their entries. Equal questions are sent once. */
export async function readApiSources(
  entries: readonly ReportDatasetEntry[],
  { config, params, serverAddress = (address) => address, failed }: ApiQuestion,
): Promise<ReportDataset[]> {
  const sources = entries.filter(({ type, path }) => Number(type) === WEB_SERVICE && path !== undefined);
  if (sources.length === 0) return [];
  const access = { url: config?.url ?? '', key: config?.key ?? '', secret: config?.secret ?? '' };
  const values = Object.fromEntries(params.map(({ name, value }) => [name, parameterText(value)]));
  // A service may have moved since the report was made. Without the list, each is asked where it was then.
  const known = await readPublicApis(access, serverAddress).catch((): PublicApi[] => []);
  const asked = new Map<string, Promise<Pick<DataBlock, 'columns' | 'data'>>>();
  return Promise.all(
    sources.map(async ({ name, oname = name, path = '', request_method }) => {
      const api = known.find((entry) => entry.name === oname) ?? { path, request_method: Number(request_method) };
      const key = `${api.request_method} ${api.path}`;
      if (!asked.has(key)) asked.set(key, readApiRows(api, access, serverAddress, values) as never);
      try {
        return { name, response_data: await asked.get(key)! };
      } catch (error) {
        failed(name, error);
        return { name, response_data: NO_ROWS, isFailed: true };
      }
    }),
  );
}
