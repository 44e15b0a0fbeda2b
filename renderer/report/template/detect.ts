import type { ReportV2Config } from '../../contracts/reportTemplate';
import { isRecord, recordsIn } from '../../kernel/records';

/**
 * Templates come in two forms. "v2" is the one that is stored today; "internal" is the older one, a list of sheets that
 * each carry a `SheetData`, or a record with such a list.
 */
export type TemplateFormat = 'v2' | 'internal' | 'unknown';

/** The query panel's settings stand under `parameters`; this is what the older form calls them. */
export const PARAMS_LEGACY_KEY = 'paramsConfig';
/** Settings of the whole report. */
export const ROOT_LEVEL_KEYS = ['apiConfig', 'toolbarButtonList', 'viewReportType', 'showSheetTabs'] as const;
/** Settings that every sheet has of its own. */
export const SHEET_LEVEL_KEYS = ['pageProtection', 'showRowCol'] as const;

const LEGACY_SHEET_PARTS = ['cellConfig', 'groupConfig', 'dataGroupConfig', 'columnHead', 'rowHead', 'stylesConfig'];

const hasSheetData = (sheets: unknown) => Boolean(recordsIn(sheets)[0]?.SheetData);

export function detectFormat(config: unknown): TemplateFormat {
  if (hasSheetData(config)) return 'internal';
  if (!isRecord(config)) return 'unknown';
  const { sheets, version } = config;
  if (hasSheetData(sheets)) return 'internal';
  if (!Array.isArray(sheets) || Number(version || 2) !== 2) return 'unknown';
  const [first] = recordsIn(sheets);
  return (first ? first.rows || first.dataSources : version) ? 'v2' : 'unknown';
}

/** Where a v2 template still holds something of an older form. */
export function findLegacyPersistencePaths(config: unknown): string[] {
  if (!isRecord(config)) return [];
  const { meta, sheets } = config;
  return [
    ...(Object.hasOwn(config, PARAMS_LEGACY_KEY) ? [PARAMS_LEGACY_KEY] : []),
    ...ownKeys(meta, [...ROOT_LEVEL_KEYS, ...SHEET_LEVEL_KEYS]).map((key) => `meta.${key}`),
    ...(Array.isArray(sheets) ? sheets : []).flatMap((sheet: unknown, index) =>
      isRecord(sheet)
        ? [
            ...ownKeys(sheet, ['SheetData', 'cellConfig']),
            ...ownKeys(sheet.SheetData, LEGACY_SHEET_PARTS).map((key) => `SheetData.${key}`),
          ].map((path) => `sheets[${index}].${path}`)
        : [],
    ),
  ];
}

const ownKeys = (record: unknown, keys: readonly string[]): string[] =>
  isRecord(record) ? keys.filter((key) => Object.hasOwn(record, key)) : [];

/** Fails for a template that may not be stored as it is. */
export function assertV2Config(config: unknown): config is ReportV2Config {
  const format = detectFormat(config);
  if (format !== 'v2') throw new Error(`Expected LM Report v2 config, got ${format}.`);
  const paths = findLegacyPersistencePaths(config);
  if (paths.length > 0) throw new Error(`LM Report v2 config contains legacy fields: ${paths.join(', ')}`);
  return true;
}
