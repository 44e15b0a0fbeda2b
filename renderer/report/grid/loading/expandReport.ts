import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset, SpreadData } from '../../../contracts/sheet';
import { compatible, expandConfig } from '../../template/upgrade';
import { type HeaderStates, withHeaderStates } from './headerState';

/**
 * The sheets of a template of either form over the answers of its datasets, and the template as one of today's. All that
 * shows, prints or exports a report gets its sheets here.
 */
export async function expandReport(
  template: unknown,
  datasets: readonly ReportDataset[],
  params: Record<string, unknown> = {},
  headers?: HeaderStates,
): Promise<{ config: ReportV2Config; records: SpreadData }> {
  const config = compatible(template, { dataArray: datasets });
  return { config, records: expandConfig(withHeaderStates(config, headers), datasets, params) };
}

/** Where the author has locked or opened cells, the report is there to be filled in. */
export const isFillIn = ({ sheets }: ReportV2Config): boolean =>
  sheets.some(({ rows = [] }) => rows.some(({ cells }) => cells.some(({ editable }) => editable !== undefined)));
