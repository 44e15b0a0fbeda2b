/*
 * Reads rows of one dataset by the first route that fits: rows stored in the entry, a web dataset,
 * a web service, and last a request to the server. The answer keeps the form of its route, hence
 * `unknown`.
 */
import type { ReportDatasetEntry, ReportSettings } from '../../../contracts/sheet';
import { biDataConfigWithData } from '../../../services/datasheet';
import { serverAddress } from '../../../shell/core/serverAddress';
import { readApiSources } from '../../grid/loading/apiSource';
import { isStored } from '../../grid/loading/datasets';
import { isOnWeb } from '../../olderExpansion/intake/datasets';
import { Kind } from '../engine/sources';
import type { SourceRecord } from './sources';

/** Some rows of a dataset, from wherever the report has it. Fails with the reason. */
export async function fetchSampleRows(
  { dataItem, requestId }: SourceRecord,
  row: number,
  apiConfig: ReportSettings['apiConfig'],
): Promise<unknown> {
  const entry = (dataItem ?? {}) as ReportDatasetEntry;
  if (isStored(entry)) return entry.response_data;
  // Throws the error on, where a reader could otherwise be told to carry on without it.
  const failed = (_name: string, error: unknown) => {
    throw error;
  };
  if (isOnWeb(entry)) {
    const { readWebDatasets } = await import('../../olderExpansion/intake/requests');
    return (await readWebDatasets([entry], serverAddress, failed))[0];
  }
  if (Number(entry.type) === Kind.Api) {
    return (await readApiSources([entry], { config: apiConfig, params: [], serverAddress, failed }))[0];
  }
  // Only this route knows the wanted count; stored rows, for one, come back whole.
  return biDataConfigWithData({ id: requestId as string, params: { row } });
}
