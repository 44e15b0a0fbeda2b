import type { ReportV2Config, TemplateSheet } from '../../contracts/reportTemplate';
import type { ReportDataset, ReportSettings, SheetCell } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { cellName } from '../../kernel/cells/addresses';
import { present } from '../engine/read/styles';
import { ROOT_LEVEL_KEYS, SHEET_LEVEL_KEYS } from '../template/detect';
import { designedRanges, freezeToPageFreezeConfig } from '../template/groups';
import { sourcesOf, upgradeConfig } from '../template/upgrade';
import { kindOf } from './cells/elements';
import type { SheetWorkbook } from './contracts';
import type { DataProxy } from './model/DataProxy';
import { withFormulaType } from './model/formulaTypes';

/** Settings of a sheet that its template keeps under the same name. */
const SAME_NAMES = [
  'validations',
  'conditionalFormats',
  'pageProtection',
  'showRowCol',
  'waterMask',
  'waterMaskImageConfig',
  'columnsReportConfig',
  'treeReportConfig',
  '_sheetPaging',
  'hide',
] as const;

/**
 * The template of a sheet. The design workbook shows the template itself; a shown report has the template that it was
 * made from, since its rows are only one day's numbers.
 */
export function getV2Data(data: DataProxy): TemplateSheet | undefined {
  const { spreadsheet, name } = data;
  if (spreadsheet?.sheetType === 'design') {
    const [sheet] = upgradeConfig([{ name, SheetData: sheetData(data) }], { isOwn: true }).sheets;
    return (
      sheet && withSources(sheet, data.dataConfig as ReportDataset[] | undefined, Reflect.get(data, 'dataSources'))
    );
  }
  return spreadsheet?._v2Config?.sheets.find((sheet) => sheet.name === name);
}

type Sources = NonNullable<TemplateSheet['dataSources']>;

/** The datasets of today, with all that the template knew of those among them; where nobody says, those that it had. */
function withSources(sheet: TemplateSheet, datasets: ReportDataset[] = [], known: Sources = []): TemplateSheet {
  const find = (name: string | undefined) => known.find((source) => source.name === name);
  const bound = (sheet.rows ?? []).flatMap(({ cells }) => cells.flatMap(({ binding }) => binding?.source ?? []));
  if (datasets.length === 0) {
    // A field whose dataset isn't in the list would show nothing.
    return known.length > 0 && bound.every(find) ? { ...sheet, dataSources: known } : sheet;
  }
  // Two datasets may share a name: each keeps its own.
  const today = sourcesOf(datasets).map((source) => {
    const { name, sourceRef } = source;
    return { ...(known.find((own) => own.name === name && own.sourceRef === sourceRef) ?? find(name)), ...source };
  });
  // A dataset that is gone stays in the list while cells name it, or they would show the rows of another one.
  const gone = [...new Set(bound)].filter((name) => !today.some((source) => source.name === name));
  return { ...sheet, dataSources: [...today, ...gone.map((name) => find(name) ?? { name })] };
}

/** The report as it is stored. A design workbook has the settings of the whole report beside its sheets. */
export function getV2Config({ datas, sheetType, report, _v2Config: opened }: SheetWorkbook): ReportV2Config {
  const sheets = datas.flatMap((data) => getV2Data(data) ?? []);
  if (sheetType !== 'design') return { version: '2.0', ...opened, sheets };
  // All but what is stored with each sheet.
  const {
    paramsConfig: parameters,
    datasets,
    pageProtection,
    showRowCol,
    ...settings
  }: Partial<ReportSettings> = report ?? {};
  const others = Object.fromEntries(Object.entries(opened ?? {}).filter(([key]) => !REPORT_KEYS.has(key)));
  return present({ ...others, version: '2.0', name: opened?.name, parameters, ...settings, sheets }) as ReportV2Config;
}

/** What the workbook says of the report anew. Everything else of it is stored as it was. */
const REPORT_KEYS = new Set<string>([
  ...['version', 'name', 'parameters', 'sheets'],
  ...ROOT_LEVEL_KEYS,
  ...SHEET_LEVEL_KEYS,
]);

/** A designed sheet in the older form, from which templates are made. */
function sheetData(data: DataProxy): Json {
  const cellConfig: Json[] = [];
  const rowHead: Json[] = [];
  const columnHead: Json[] = [];
  data.rows.each((row, { cells: _, ...head }) => {
    if (Object.keys(head).length > 0) rowHead.push({ row, ...head });
    data.rows.eachCells(row, (column, cell) =>
      cellConfig.push(templateCell(withFormulaType(data, row, column, cell), row, column)),
    );
  });
  data.cols.state.each((column, head) => columnHead.push({ column, ...head }));
  return present({
    ...Object.fromEntries([...data.others].map((key) => [key, Reflect.get(data, key)])),
    dataSources: undefined,
    ...Object.fromEntries(SAME_NAMES.map((key) => [key, data[key]])),
    charts: data.charts,
    groupConfig: designedRanges(
      data.dataGroupConfig,
      data.columnsReportConfig,
      data.spreadsheet?.report?.viewReportType,
    ),
    cellConfig,
    rowHead,
    columnHead,
    stylesConfig: data.styles,
    print: data.printOptions,
    pageFreezeConfig: freezeToPageFreezeConfig(cellName(...data.freeze)),
  });
}

const BOUND = 2;
const FORMULA = 5;
/** As templates count what cells show. */
const ELEMENTS = { image: 2, qrcode: 3, barcode: 12 };

function templateCell(
  { text, formula, binding, merge, styleRef, element, valueType, ...cell }: SheetCell,
  row: number,
  column: number,
): Json {
  const [moreRows, moreColumns] = merge ?? [0, 0];
  const written = formula ?? text;
  const isFormula = typeof written === 'string' && written.startsWith('=');
  const isBound = !isFormula && Boolean(binding?.field || binding?.value);
  const kind = kindOf({ element, valueType });
  return {
    row,
    column,
    ...cell,
    valueType: kind ? ELEMENTS[kind] : element ? undefined : valueType,
    // With a scale a cell would be a picture again.
    scaleType: kind === 'image' ? cell.scaleType : undefined,
    imgUrlType: kind === 'image' && !isBound ? cell.imgUrlType : undefined,
    type: isFormula ? FORMULA : isBound ? BOUND : cell.type,
    dataConfig: isBound ? binding : undefined,
    value: written === '' ? undefined : written,
    styleIndex: styleRef,
    rowSpan: moreRows + 1,
    columnSpan: moreColumns + 1,
  };
}
