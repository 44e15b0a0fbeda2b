import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset, SpreadData } from '../../../contracts/sheet';
import { processReportToSpreadData } from '../../engine/index';
import { buildRawData } from '../../template/rawRows';
import { compatible, settingsOfReport } from '../../template/upgrade';
import { processReportToSpreadDataAsync } from '../../worker/dispatch';
import { sortsManyValues } from '../../worker/weight';
import { type HeaderStates, withHeaderStates } from './headerState';

/**
 * The sheets of a template of either form over the answers of its datasets, and the template as one of today's. All that
 * shows, prints or exports a report gets its sheets here.
 *
 * Another way to expand a template joins here, where `compatible` or the expansion throws: it gets the caller's template,
 * datasets and headers, and gives the same two things.
 */
export async function expandReport(
  template: unknown,
  datasets: readonly ReportDataset[],
  params: Record<string, unknown> = {},
  headers?: HeaderStates,
): Promise<{ config: ReportV2Config; records: SpreadData }> {
  const config = compatible(template, { dataArray: datasets });
  const shown = withHeaderStates(config, headers);
  const rawData = buildRawData(datasets);
  const expand = sortsManyValues(shown, rawData) ? processReportToSpreadDataAsync : processReportToSpreadData;
  return { config, records: await expand(shown, rawData, params, settingsOfReport(shown)) };
}

/** Where the author has locked or opened cells, the report is there to be filled in. */
export const isFillIn = ({ sheets }: ReportV2Config): boolean =>
  sheets.some(({ rows = [] }) => rows.some(({ cells }) => cells.some(({ editable }) => editable !== undefined)));
