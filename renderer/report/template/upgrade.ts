import type { ReportV2Config, TemplateSheet } from '../../contracts/reportTemplate';
import type { CellStyle, Others, ReportDataset, SpreadData } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { withOthers } from '../../kernel/others';
import { isMissing, isRecord, type PlainRecord, recordOf, recordsIn, safeEntries } from '../../kernel/records';
import { processReportToSpreadData } from '../engine/index';
import { listed } from '../engine/read/parse';
import { present, styleToV2 } from '../engine/read/styles';
import { sourceName } from '../engine/read/validate';
import { extractMerges, rowsToV2 } from './cells';
import { detectFormat, ROOT_LEVEL_KEYS, SHEET_LEVEL_KEYS } from './detect';
import { flattenDataGroupConfig, groupToV2, pageFreezeConfigToFreeze } from './groups';
import { normalizeV2Config } from './normalize';
import { buildRawData } from './rawRows';
import type { Loss } from './readSheet';

export interface UpgradeOptions {
  /** Nobody else has the sheets, and what their cells name is never changed. */
  isOwn?: boolean;
  /** The datasets of the report, for templates that don't name any. */
  dataArray?: readonly ReportDataset[];
  /** The record around the sheets, whose report settings win over those of the first sheet. */
  legacyRoot?: unknown;
  /** Hears of the parts that can't be read. */
  lose?: Loss;
}

/** Parts of an older sheet that stand elsewhere in the new form. Everything else is kept under its own name. */
const CONVERTED = new Set([
  'name',
  'cellConfig',
  'groupConfig',
  'dataGroupConfig',
  'stylesConfig',
  'columnHead',
  'rowHead',
  '_sheetPaging',
  'treeReportConfig',
  'columnsReportConfig',
  'pageFreezeConfig',
  'parameters',
  'paramsConfig',
  ...ROOT_LEVEL_KEYS,
]);

/** Turns a template of the older form into one of today's. The caller's own is never changed. */
export function upgradeConfig(sheets: readonly unknown[], options: UpgradeOptions = {}): ReportV2Config {
  const copies: Json[] = recordsIn(options.isOwn ? sheets : JSON.parse(JSON.stringify(sheets)));
  if (copies.length === 0) return { version: '2.0', sheets: [] };
  const sheetData = copies.map((sheet) => recordOf(sheet.SheetData));
  sheetData.forEach(flattenDataGroupConfig);
  const config: ReportV2Config = {
    version: '2.0',
    sheets: copies.map(({ name }, index) => sheetToV2(String(name ?? ''), sheetData[index]!)),
  };
  for (const sheet of config.sheets) completeDataSources(sheet, options.dataArray);
  moveLegacyGlobalsToV2(config, recordOf(options.legacyRoot), sheetData[0]!);
  // An older report is laid out in columns or as a tree only when it says so, whatever its sheets have set up.
  if (config.sheets.some(({ columnsReport, treeReport }) => columnsReport || treeReport)) config.viewReportType ??= 0;
  return config;
}

function sheetToV2(name: string, data: Json): TemplateSheet {
  const { _sheetPaging, treeReportConfig, columnsReportConfig, pageFreezeConfig, columnHead, stylesConfig } = data;
  const rows = rowsToV2(data.cellConfig);
  const known = new Map(rows.map((row) => [row.index, row]));
  for (const { index, height, hide, auto, others } of headsOf(data.rowHead, 'row')) {
    const row = known.get(index) ?? { index, cells: [] };
    if (!known.has(index)) rows.push(row);
    known.set(index, row);
    Object.assign(row, withOthers(present({ height, hide, auto }), others));
  }
  const columnsReport = isRecord(columnsReportConfig) ? columnsReportConfig : undefined;
  return present({
    ...Object.fromEntries(safeEntries(data).filter(([key]) => !CONVERTED.has(key))),
    name,
    rows: rows.sort((left, right) => left.index - right.index),
    merges: extractMerges(data.cellConfig),
    groups: recordsIn(data.groupConfig).map(groupToV2),
    styles: (Array.isArray(stylesConfig) ? stylesConfig : []).map((style: CellStyle | null) =>
      withOthers(styleToV2(style), style?.others),
    ),
    columns: headsOf(columnHead, 'column').map(({ index, width, hide, others }) =>
      withOthers(present({ index, width: width as number, hide }), others),
    ),
    paging: _sheetPaging,
    treeReport: treeReportConfig,
    columnsReport: columnsReport && {
      ...columnsReport,
      ...(Number(columnsReport.type) === 2 && { direction: 'right' }),
    },
    freeze: pageFreezeConfigToFreeze(pageFreezeConfig) ?? data.freeze,
  }) as TemplateSheet;
}

/** The settings of rows or columns. Very old templates write their names with a capital. */
function headsOf(heads: unknown, kind: 'row' | 'column') {
  return recordsIn(heads).map((head) => {
    const read = (key: string) => head[key] ?? head[key[0]!.toUpperCase() + key.slice(1)];
    return {
      index: Number(read(kind)),
      width: read('width'),
      height: read('height'),
      hide: Boolean(read('hide')) || undefined,
      auto: Boolean(read('auto')) || undefined,
      others: head.others as Others | undefined,
    };
  });
}

/** The engine finds the rows of those datasets alone that a sheet names as its sources. */
export function completeDataSources(sheet: TemplateSheet, datasets: readonly ReportDataset[] = []): void {
  // Some templates know their datasets only by the cells that are bound to them.
  if (!sheet.dataSources?.length && datasets.length > 0) sheet.dataSources = sourcesOf(datasets);
  bridgeDataSourceNames(sheet);
  for (const source of listed(sheet.dataSources)) {
    const own = datasets.find(({ id }) => !isMissing(id) && String(id) === String(source.sourceRef));
    // Answers come by the names of their datasets.
    if (own?.name && own.name !== source.name) source.displayName ??= own.name;
  }
}

/** The sources of a sheet that may bind its cells to all datasets of its report. */
export const sourcesOf = (datasets: readonly ReportDataset[]): NonNullable<TemplateSheet['dataSources']> =>
  datasets.map((dataset, index) => {
    const { name, oname, id } = dataset;
    const { sourceRef = id ?? name ?? '' } = dataset as { sourceRef?: string };
    return { name: name || oname || `source_${index}`, sourceType: 'dataset', sourceRef: String(sourceRef) };
  });

/** A dataset that was renamed since: the names that cells use go, in order, to the sources that no cell uses. */
function bridgeDataSourceNames({ rows, ...sheet }: TemplateSheet): void {
  const dataSources = listed(sheet.dataSources);
  const cells = listed(rows).flatMap((row) => listed(row.cells));
  const used = new Set(cells.flatMap(({ binding }) => binding?.source || []));
  const known = new Set(dataSources.map(sourceName));
  const lost = [...used].filter((name) => !known.has(name));
  const free = dataSources.filter((source) => !used.has(sourceName(source)));
  free.slice(0, lost.length).forEach((source, place) => {
    if (source.name) source.displayName ??= source.name;
    source.name = lost[place]!;
  });
}

function moveLegacyGlobalsToV2(config: ReportV2Config, root: Json, firstSheet: Json): void {
  const target = config as unknown as PlainRecord;
  const firstOf = (...values: unknown[]) => values.find((value) => value !== undefined && value !== null);
  target.parameters ??= firstOf(root.parameters, root.paramsConfig, firstSheet.parameters, firstSheet.paramsConfig);
  if (target.parameters === undefined) delete target.parameters;
  for (const key of ROOT_LEVEL_KEYS) {
    const value = firstOf(root[key], firstSheet[key]);
    if (value !== undefined) target[key] = value;
  }
  for (const key of SHEET_LEVEL_KEYS) {
    const value = firstOf(root[key], firstSheet[key]);
    if (value !== undefined) for (const sheet of config.sheets) if (!(key in sheet)) sheet[key] = value;
  }
}

/** The same in the shape in which templates are stored. */
export const migrateConfig = (sheets: readonly unknown[], options?: UpgradeOptions): ReportV2Config =>
  normalizeV2Config(upgradeConfig(sheets, options), options?.lose);

/** A template of either form as one of today's. */
export function compatible(config: unknown, options: UpgradeOptions = {}): ReportV2Config {
  const format = detectFormat(config);
  if (format === 'unknown') throw new Error('compatible(): 无法识别的配置格式。期望 v2 JSON 或 internal 格式。');
  if (format === 'v2') return normalizeV2Config(config as ReportV2Config, options.lose);
  return Array.isArray(config)
    ? migrateConfig(config, options)
    : migrateConfig((config as { sheets: unknown[] }).sheets, { ...options, legacyRoot: config });
}

/** Expands an older template over the answers of its datasets. */
export function upgradePivot(
  sheets: readonly unknown[],
  datasets: readonly ReportDataset[],
  params: Record<string, unknown> = {},
): SpreadData {
  return expandConfig(upgradeConfig(sheets, { dataArray: datasets }), datasets, params);
}

/** Expands a template of today's form over the answers of its datasets. */
export const expandConfig = (
  config: ReportV2Config,
  datasets: readonly ReportDataset[],
  params: Record<string, unknown> = {},
): SpreadData => processReportToSpreadData(config, buildRawData(datasets), params, settingsOfReport(config));

/** What the engine is told of the report around its sheets. */
export function settingsOfReport(config: ReportV2Config): Json {
  const root = config as unknown as Json;
  const [first] = config.sheets;
  return {
    paramsConfig: config.parameters,
    apiConfig: config.apiConfig,
    toolbarButtonList: config.toolbarButtonList,
    viewReportType: config.viewReportType,
    columnsReportConfig: root.columnsReportConfig || first?.columnsReport,
    treeReportConfig: root.treeReportConfig || first?.treeReport,
    _sheetPaging: root._sheetPaging || first?.paging,
    showSheetTabs: config.showSheetTabs,
    pageProtection: first?.pageProtection,
    showRowCol: first?.showRowCol,
  };
}
