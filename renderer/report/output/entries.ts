import type { PrintOptions, ReportDataset, SheetRecord, SpreadData } from '../../contracts/sheet';
import { isSameName } from '../../kernel/cells/references';
import { downloadBlob, sanitizeFileName } from '../../platform/download';
import { formulaDatasetsOf } from '../formula';
import { fitForReading } from '../grid/cells/fitRows';
import type { TemplateValues } from '../grid/cells/templates';
import type { SheetWorkbook } from '../grid/contracts';
import { expandReport } from '../grid/loading/expandReport';
import { DataProxy } from '../grid/model/DataProxy';
import type { Spreadsheet } from '../grid/workbook/Spreadsheet';
import { type PrintMode, printSheets } from './pages/print';
import { EXPORTING, PRINTING, withProgress } from './progress';
import { sheetsOnPaper } from './toolbar/paging/ReportPaging';
import { writeWorkbook } from './workbook/write';

export interface PrintCall {
  mode?: PrintMode;
  fileName?: string;
  /** The same, as scripts of pages write it. */
  filename?: string;
}

export interface ExportCall {
  fileName?: string;
  exportHideCol?: boolean;
  exportFormula?: boolean;
  /** Sheets on which nothing stands are left out. */
  isFilledOnly?: boolean;
}

/**
 * Page numbers and parameters of sheets, whatever is asked for meanwhile. Those of a batch were asked with others than the
 * report that is shown.
 */
export function templatesOf(workbook: Spreadsheet): (data: DataProxy) => TemplateValues {
  const templates = workbook.sheet.table.templatesNow();
  return (data) => {
    const { _sheetParams: own } = data as Pick<SheetRecord, '_sheetParams'>;
    return own ? { ...templates(data), $PARAM: own } : templates(data);
  };
}

/** Sheets of a batch have other rows than those that the charts show. */
const chartsOf = async (workbook: Spreadsheet, data: DataProxy) =>
  data.spreadsheet === workbook ? workbook.sheet.charts.getPictures(data.name) : [];

/** Prints sheets with the values that the report was asked with, and says how far it is. */
export function printDatas(
  workbook: Spreadsheet,
  datas: readonly DataProxy[],
  { mode, filename, fileName = filename }: PrintCall = {},
  settings?: PrintOptions,
): Promise<string | undefined> {
  const templates = templatesOf(workbook);
  const parameters = (data: DataProxy) => templates(data).$PARAM;
  const texts = mode && mode !== 'print' ? EXPORTING : PRINTING;
  const watermark = workbook.options.watermark?.();
  return withProgress(texts, (step) =>
    printSheets(datas, settings, {
      ...{ mode, fileName: fileName || workbook.downloadName, parameters, watermark, ...step },
      charts: (data) => chartsOf(workbook, data),
    }),
  );
}

/** Saves sheets as a workbook. */
export async function saveWorkbook(
  workbook: Spreadsheet,
  datas: readonly DataProxy[],
  { fileName, ...options }: ExportCall & { names?: readonly string[] } = {},
): Promise<void> {
  const templates = templatesOf(workbook);
  const file = await withProgress(EXPORTING, (step) =>
    writeWorkbook(datas, { templates, charts: (data) => chartsOf(workbook, data), ...options, ...step }),
  );
  if (file) downloadBlob(file, `${sanitizeFileName(fileName || workbook.downloadName)}.xlsx`);
}

/** Sheets that nobody sees. Their formulas know each other and the datasets; the caller ends them. */
export class HiddenSheets implements SheetWorkbook {
  readonly datas: DataProxy[];
  readonly formulaDatasets: ReportDataset[];
  readonly formulaDatasetRevision = 1;

  constructor(records: SpreadData, settings: Spreadsheet['options'], datasets: readonly ReportDataset[] = []) {
    this.formulaDatasets = formulaDatasetsOf(datasets, 1);
    this.datas = records.map((record, index) =>
      new DataProxy(record.name, index, { ...settings, mode: 'print' }, this).setData({
        ...record,
        settings: { ...record.settings, ...settings },
      }),
    );
    for (const data of this.datas) fitForReading(data);
  }

  getSheetIndexByName(name: string): number {
    return this.datas.findIndex((data) => isSameName(data.name, name));
  }

  getSheetByName(name: string): DataProxy | undefined {
    return this.datas[this.getSheetIndexByName(name)];
  }

  destroy(): void {
    for (const data of this.datas) data.destroy();
  }
}

/** Rows for one record, or for several of a batch. */
export type BatchData = readonly ReportDataset[] | readonly (readonly ReportDataset[])[];

function batchOf(data: BatchData | undefined | null): readonly (readonly ReportDataset[])[] {
  if (!data) throw new Error('数据不存在');
  if (!Array.isArray(data)) throw new Error('必须为数组');
  return (Array.isArray(data[0]) ? data : [data]) as readonly (readonly ReportDataset[])[];
}

/** Prints a template for each record of a batch, without showing it. */
export async function printTemplate(
  workbook: Spreadsheet,
  template: unknown,
  data: BatchData | undefined | null,
  call?: PrintCall,
  settings?: PrintOptions,
): Promise<string | undefined> {
  const groups: HiddenSheets[] = [];
  try {
    for (const datasets of batchOf(data)) {
      const { records } = await expandReport(template, datasets);
      groups.push(new HiddenSheets(records, workbook.options, datasets));
    }
    const datas = groups.flatMap((sheets) => sheets.datas);
    return await printDatas(
      workbook,
      datas.flatMap((data) => sheetsOnPaper(data)),
      call,
      settings,
    );
  } finally {
    for (const sheets of groups) sheets.destroy();
  }
}

/** Prints sheets that are given as records. */
export async function printRecords(
  workbook: Spreadsheet,
  records: readonly SheetRecord[],
  call?: PrintCall,
  settings?: PrintOptions,
): Promise<string | undefined> {
  const sheets = new HiddenSheets([...records], workbook.options);
  try {
    return await printDatas(workbook, sheets.datas, call, settings);
  } finally {
    sheets.destroy();
  }
}
