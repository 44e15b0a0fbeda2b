/*
 * Turns a template and its raw rows into finished sheet records, in three passes over the sheets.
 * The first resolves the data of each sheet and analyzes its plans. The second expands each sheet
 * into cells, and the third writes the records. The passes stay apart because shareDates and the
 * budget each need the results of all sheets before the next pass starts. One ReportFormulas and
 * one map of frames serve the whole report.
 */
import type { RawData, ReportV2Config } from '../../contracts/reportTemplate';
import type { SheetPaging, SpreadData } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { shareDates } from './analyze/periods';
import { analyze } from './analyze/regions';
import { type ReadonlyDataFrame, resolve } from './data/store';
import { gridToSpreadData } from './output/sheet';
import { budgetOfSheets } from './plan/estimate';
import { parse } from './read/parse';
import { expandSheet } from './sheet';
import { ReportFormulas } from './styles/ReportFormulas';

export { cloneRowDeep } from './output/references';

export type Progress = (phase: number, total: number, message: string) => void;

/** Expands a report template over the rows of its datasets: one record for each of its sheets. */
export function processReportToSpreadData(
  template: ReportV2Config,
  rawData: RawData,
  params: Record<string, unknown>,
  metadata: Json = {},
  onProgress?: Progress,
): SpreadData {
  const { sheets } = parse(template);
  // The metadata of a call wins over the template's own setting.
  const viewReportType = (metadata.viewReportType ?? template.viewReportType) as ReportV2Config['viewReportType'];
  const total = sheets.length;
  const formulas = ReportFormulas.over(rawData, metadata.datasetNames as Record<string, string>);
  const frames = new Map<string, ReadonlyDataFrame>();
  const opened = sheets.map((sheet) => {
    const model = { ...sheet, viewReportType };
    return { model, store: resolve(model, rawData, params, frames), plans: analyze(model).plans };
  });
  // This has to see all opened sheets and to run before any of them is expanded.
  shareDates(opened);
  const expanded = opened.map(({ model, store, plans }, index) => {
    // The phase counts from 0 and the message from 1, so that only the final call reports phase
    // equal to total.
    onProgress?.(index, total, `Processing sheet ${index + 1}/${total}...`);
    // What the report says of paging holds for its first sheet.
    const paging = model.paging ?? (index === 0 ? (metadata._sheetPaging as SheetPaging | undefined) : undefined);
    return { model, expansion: expandSheet({ ...model, paging }, plans, store, formulas) };
  });
  const budget = budgetOfSheets(expanded.map(({ expansion }) => expansion.cells.size));
  // Styles may follow the values of any sheet.
  const records = expanded.map(({ model, expansion }, index) =>
    gridToSpreadData(expansion, {
      model,
      v2Sheet: template.sheets[index] ?? {},
      metadata,
      isFirst: index === 0,
      budget,
    }),
  );
  onProgress?.(total, total, 'Complete');
  return records;
}
