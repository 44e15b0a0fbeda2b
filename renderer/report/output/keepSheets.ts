import { isSameName } from '../../kernel/cells/references';
import type { SheetWorkbook } from '../grid/contracts';
import type { DataProxy } from '../grid/model/DataProxy';

/** The sheets that readers see, or all where their author has hidden every one. */
export function shownSheets<Sheet extends { hide?: boolean }>(sheets: readonly Sheet[]): readonly Sheet[] {
  const shown = sheets.filter(({ hide }) => !hide);
  return shown.length > 0 ? shown : sheets;
}

/** A workbook as it is now, with all rows of its sheets. */
function bookNow(book: SheetWorkbook): SheetWorkbook {
  const { formulaDatasets, formulaDatasetRevision, formulaLanguage, browserType, sheetType } = book;
  const datas = book.datas.map(({ name }, place) => book.getSheetByName(name) ?? book.datas[place]!);
  const getSheetIndexByName = (name: string) => datas.findIndex((data) => isSameName(data.name, name));
  return {
    ...{ datas, formulaDatasets, formulaDatasetRevision, formulaLanguage, browserType, sheetType },
    getSheetIndexByName,
    getSheetByName: (name) => datas[getSheetIndexByName(name)],
  };
}

/**
 * Runs what reads sheets for longer than a moment. A query that comes meanwhile shows others; these stay as they were until
 * it is done, with all that their formulas name.
 */
export async function keepSheets<Result>(sheets: readonly DataProxy[], run: () => Promise<Result>): Promise<Result> {
  const books = new Map<SheetWorkbook | undefined, SheetWorkbook | undefined>();
  const kept = new Map<DataProxy, SheetWorkbook | undefined>();
  for (const data of sheets.flatMap((sheet) => [sheet, sheet.pageOf?.whole ?? sheet])) {
    const { spreadsheet } = data;
    if (!books.has(spreadsheet)) books.set(spreadsheet, spreadsheet && bookNow(spreadsheet));
    const book = books.get(spreadsheet);
    for (const own of [data, ...(book?.datas ?? [])]) kept.set(own, book);
  }
  const releases = Array.from(kept, ([data, book]) => data.keep(book));
  try {
    return await run();
  } finally {
    for (const release of releases) release();
  }
}
