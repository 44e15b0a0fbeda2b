import type { ReportV2Config, TemplateCell } from '../../../contracts/reportTemplate';
import type { ReportDataset, SpreadData } from '../../../contracts/sheet';
import { processReportToSpreadData } from '../../engine/index';
import { buildRawData } from '../../template/rawRows';
import { compatible, completeDataSources, settingsOfReport } from '../../template/upgrade';
import { processReportToSpreadDataAsync } from '../../worker/dispatch';
import { sortsManyValues } from '../../worker/weight';
import { withCellPictures } from './cellPictures';
import { type HeaderStates, withHeaderStates } from './headerState';
import { withoutLostRows } from './lostRows';
import { sharedNames } from './sharedNames';

/**
 * The sheets of a template of either form over the answers of its datasets, and the template as one of today's. All that
 * shows, prints or exports a report gets its sheets here.
 */
export async function expandReport(
  template: unknown,
  datasets: readonly ReportDataset[],
  params: Record<string, unknown> = {},
  headers?: HeaderStates,
): Promise<ExpandedReport> {
  let lostParts = 0;
  const config = compatible(template, { dataArray: datasets, lose: () => lostParts++ });
  const records = withCellPictures(config, await expand(config, datasets, params, headers));
  return { config, records, lostParts, sharedNames: sharedNames(config, datasets) };
}

export interface ExpandedReport {
  config: ReportV2Config;
  records: SpreadData;
  /** How many parts of the template nobody can read: they don't show. */
  lostParts: number;
  /** Columns whose names may each be those of several people, with the figures of all of them. */
  sharedNames: string[];
}

async function expand(
  config: ReportV2Config,
  datasets: readonly ReportDataset[],
  params: Record<string, unknown>,
  headers: HeaderStates | undefined,
): Promise<SpreadData> {
  try {
    for (const sheet of config.sheets) completeDataSources(sheet, datasets);
    const shown = withoutLostRows(withHeaderStates(config, headers), datasets);
    const rawData = buildRawData(datasets);
    const process = sortsManyValues(shown, rawData) ? processReportToSpreadDataAsync : processReportToSpreadData;
    const datasetNames = Object.fromEntries(
      datasets.flatMap(({ name, oname }) => (name && oname ? [[name, oname]] : [])),
    );
    return await process(shown, rawData, params, { ...settingsOfReport(shown), datasetNames });
  } catch (error) {
    // A name that two datasets share, a setting of a cell that nobody knows: older reports may hold anything.
    console.warn('[Report] Expanded the older way:', error);
    const { expandOlder } = await import('../../olderExpansion/report');
    return expandOlder(withoutLostRows(config, datasets), datasets, headers);
  }
}

const hasCell = ({ sheets }: ReportV2Config, isWanted: (cell: TemplateCell) => boolean): boolean =>
  sheets.some(({ rows = [] }) => rows.some(({ cells }) => cells.some(isWanted)));

/** Where the author has locked or opened cells, the report is there to be filled in. */
export const isFillIn = (config: ReportV2Config): boolean => hasCell(config, ({ editable }) => editable !== undefined);

/** One that was only given locks can be filled in everywhere else: protected, it would have no place to write. */
export const hasOpenCells = (config: ReportV2Config): boolean => hasCell(config, ({ editable }) => editable === true);
