/*
 * Asks the workbook for the sheets of each parameter set in turn and turns the answers into one
 * print job, workbook or text file. runBatch gathers the answers as hidden sheets, and finish
 * picks the wanted ones and names or joins them. Joining goes through joinSheets, which also wraps
 * single sheets for csv. The hidden sheets have to live until finish is done, since printing and
 * saving read them; runBatch destroys them afterwards, even when finish throws.
 */
import { columnIndex } from '../../../kernel/cells/addresses';
import { displayText } from '../../../widgets/base/texts';
import { LmModal } from '../../../widgets/modal/LmModal';
import type { DataProxy } from '../../grid/model/DataProxy';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { type ExportCall, HiddenSheets, printDatas, saveWorkbook, templatesOf } from '../entries';
import { EXPORTING, PRINTING, withProgress } from '../progress';
import { saveAsText } from '../text';
import { type BatchModel, EXPORT_BATCH } from '../toolbar/buttons';
import { sheetsOnPaper } from '../toolbar/paging/ReportPaging';
import { JoinedSheet } from './join';
import { getParamsName, type ParameterSet } from './sets';

/** How the results of a sheet become one: below one another from a row on, or beside one another from a column on. */
export interface JoinSettings {
  by: 'row' | 'col';
  /**
   * Counts from 1 and matters only for "row", as startColumn with its letters does only for "col".
   */
  startRow?: string;
  startColumn?: string;
}

export interface BatchRun {
  model: BatchModel;
  sets: readonly ParameterSet[];
  /** The names of the sheets that are wanted. */
  sheets: readonly string[];
  /**
   * Whatever is not "csv" is saved as a workbook.
   */
  fileType?: 'excel' | 'csv';
  /** What the export button asks for. */
  file?: ExportCall;
  /** How each set's own sheets are called. */
  sheetNames?: string;
  /** By the name of the sheet, where its results shall be one. */
  joins?: ReadonlyMap<string, JoinSettings>;
}

interface BatchResult {
  set: ParameterSet;
  sheets: HiddenSheets;
}

/** Asks for each set, one after the other, and prints or saves all that came. Sets without an answer are named. */
export async function runBatch(workbook: Spreadsheet, run: BatchRun): Promise<void> {
  const results: BatchResult[] = [];
  const missing: ParameterSet[] = [];
  const isDone = await withProgress(run.model === EXPORT_BATCH ? EXPORTING : PRINTING, async (step) => {
    for (const [place, set] of run.sets.entries()) {
      // Stands outside the try, so a cancelled run leaves the loop instead of counting the set as
      // missing.
      step.signal.throwIfAborted();
      step.progress(place, run.sets.length);
      try {
        const { records, datasets } = await workbook.requestSheets(set.values);
        // templatesOf reads this mark, so each sheet shows the parameters of its own set and not
        // those of the report on the screen.
        const marked = records.map((record) => ({ ...record, _sheetParams: set.values }));
        results.push({ set, sheets: new HiddenSheets(marked, workbook.options, datasets) });
      } catch (error) {
        // A failed set doesn't stop the others; its name goes into the warning at the end.
        console.error(`[batch] ${set.name}`, error);
        missing.push(set);
      }
    }
    return true;
  });
  try {
    if (isDone && results.length > 0) await finish(workbook, run, results);
  } finally {
    for (const { sheets } of results) sheets.destroy();
  }
  if (isDone && missing.length > 0) tellMissing(missing);
}

function tellMissing(missing: readonly ParameterSet[]): void {
  LmModal.warning({
    title: displayText('部分数据没有取到'),
    content: `${displayText('下列条件没有结果，请重试：')}${missing.map(({ name }) => name).join(displayText('、'))}`,
    centered: true,
  });
}

async function finish(workbook: Spreadsheet, run: BatchRun, results: readonly BatchResult[]): Promise<void> {
  // Ordered by set, then by sheet: sets A and B with sheets X and Y give AX, AY, BX, BY.
  const wanted = results.flatMap(({ set, sheets }) =>
    sheets.datas.filter(({ name }) => run.sheets.includes(name)).map((data) => ({ set, data })),
  );
  if (run.model !== EXPORT_BATCH) {
    await printDatas(
      workbook,
      wanted.flatMap(({ data }) => sheetsOnPaper(data)),
    );
    return;
  }
  const templates = templatesOf(workbook);
  const { joins, sheetNames = '' } = run;
  const named = wanted.map((entry) => ({ ...entry, name: getParamsName(sheetNames, entry.set, entry.data.name) }));
  if (!joins && run.fileType !== 'csv') {
    const names = named.map(({ name }) => name);
    await saveWorkbook(
      workbook,
      named.map(({ data }) => data),
      { ...run.file, names },
    );
    return;
  }
  // With joins there is one sheet for each wanted name, and a name without settings is joined by
  // rows from the first. Without them each result stays a sheet of its own under its made-up name.
  const joined = joins
    ? run.sheets.map((name) =>
        joinSheets(
          name,
          wanted.flatMap(({ data }) => (data.name === name ? data : [])),
          joins.get(name),
          templates,
        ),
      )
    : named.map(({ data, name }) => joinSheets(name, [data], undefined, templates));
  if (run.fileType !== 'csv') await saveWorkbook(workbook, joined, run.file);
  else await saveAsText(joined, 'csv', run.file?.fileName || workbook.downloadName, templates);
  for (const data of joined) data.destroy();
}

/** Later results leave out what stands before the start: their heads. */
export function joinSheets(
  name: string,
  [first, ...others]: readonly DataProxy[],
  { by, startRow, startColumn }: JoinSettings = { by: 'row' },
  templates: ConstructorParameters<typeof JoinedSheet>[1],
): DataProxy {
  const joined = new JoinedSheet(name, templates);
  joined.addBelow(first!);
  // "3" becomes index 2, so later results lose two rows; empty, negative or unreadable text
  // becomes 0 and they lose none.
  const row = Math.max(Math.floor(Number(startRow)) || 1, 1) - 1;
  const letters = startColumn?.trim().toUpperCase() ?? '';
  // Accepts one to three letters in either case; anything else, such as "3", starts at the first
  // column.
  const column = /^[A-Z]{1,3}$/.test(letters) ? columnIndex(letters) : 0;
  for (const next of others) {
    if (by === 'col') joined.addBeside(next, column);
    else joined.addBelow(next, row);
  }
  return joined.create(first!.settings);
}
