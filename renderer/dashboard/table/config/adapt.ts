/*
 * Brings a saved table record, in an older or the present form, into one shape that is filled up
 * from the schema. The record is copied first, and the later steps work on that copy. Older
 * settings go to their present places, then the saved settings are merged with the defaults, and
 * then numbers are mended. Only after that are the extensions looked up and the theme read from
 * them. Aliases, theme and axes leave their notes in one list of diagnostics.
 */
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { SavedField } from '../../../contracts/widget';
import { deepCopy, isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { TableType } from '../model/contracts';
import { TABLE_THEME_PROFILES } from '../theme/tokens';
import { applyHeightAliases, applyPaginationAliases } from './aliases';
import { createDiagnostic, type TableDiagnostic } from './diagnostics';
import { buildSchemaDefaults } from './schemaDefaults';

const TABLE_THEME_VERSION = 1;

export interface TableThemeInfo {
  /**
   * A copy of the saved theme, there even when its version or profile is unknown.
   */
  extension?: PlainRecord;
  /** The name of the look, when it is one that exists. */
  profile?: string;
  /**
   * 1 when the theme names none, and not set when there is no theme at all.
   */
  version?: number;
  /** Where the extensions stand in the record. */
  sourcePath?: string;
  diagnostics: TableDiagnostic[];
}

/** A saved table of any age in the form of today. */
export interface AdaptedTableConfig {
  type?: TableType;
  dimensions: SavedField[];
  measures: SavedField[];
  chartConfig: PlainRecord;
  extensions: PlainRecord;
  appearance?: unknown;
  interactions?: unknown;
  autoRefresh?: unknown;
  theme: TableThemeInfo;
  /**
   * Holds the notes of the theme too, so they needn't be added again.
   */
  diagnostics: TableDiagnostic[];
}

interface AdaptRequest {
  option: unknown;
  schema?: readonly SchemaBlock[];
  type?: TableType;
}

const listIn = (value: unknown): SavedField[] => (Array.isArray(value) ? value : []);

/** Never fails on a bad record, and never changes it. What it had to mend stands in `diagnostics`. */
export function adaptCurrentTableConfig({ option, schema, type }: AdaptRequest): AdaptedTableConfig {
  const copy = deepCopy(recordOf(option));
  const older = recordOf(copy.option);
  // The outer settings win as a whole. When both places hold a record, the inner one isn't merged
  // in, and only its extensions can still count, in `findExtensions`.
  const saved = [copy.chartConfig, older.chartConfig].find(isRecord) ?? {};
  // The aliases must run before the merge below. They fill a place only while it is empty, and
  // afterwards the defaults would stand there and hide the old values.
  const diagnostics = [
    ...(isRecord(option) ? [] : [createDiagnostic('INVALID_OPTION', '', 'Table option must be an object')]),
    ...applyPaginationAliases(saved),
    ...applyHeightAliases(saved),
  ];
  const chartConfig = mergeRecords(buildSchemaDefaults(schema), saved);
  normalizeNumericConfig(chartConfig);

  const source = findExtensions({ ...copy, chartConfig }, older);
  // A second copy, so that a change to `chartConfig.extensions` doesn't reach `extensions`.
  chartConfig.extensions = deepCopy(source.record);
  const theme = readTableTheme(source);
  const ownType = type ?? (copy.type as TableType | undefined);
  const dimensions = listIn(copy.dimensions);
  // `normalizeAxes` writes into the very list that is returned below, so its result needs no other
  // way back.
  diagnostics.push(...theme.diagnostics, ...(ownType === 'Crosstabs' ? normalizeAxes(dimensions) : []));
  const { appearance, interactions, autoRefresh } = copy;
  return {
    type: ownType,
    dimensions,
    measures: listIn(copy.measures),
    chartConfig,
    extensions: source.record,
    appearance,
    interactions,
    autoRefresh,
    theme,
    diagnostics,
  };
}

/** Whatever is no number gives way to the default. */
function normalizeNumericConfig({ basic, head }: PlainRecord): void {
  if (!isRecord(basic)) return;
  const fill = (record: unknown, key: string, fallback: number) => {
    if (!isRecord(record)) return;
    const value = record[key];
    // The text '30' becomes 30. A blank text would turn into 0, so it is kept from `Number` and
    // ends as the default, like '12px', which gives NaN. A saved 0 stays.
    const number = typeof value === 'string' && value.trim() ? Number(value) : value;
    record[key] = typeof number === 'number' && Number.isFinite(number) ? number : fallback;
  };
  // The same numbers are defaults in the schema of tables; change them in both places.
  fill(basic, 'fixedWidth', 100);
  fill(basic, 'numberColumnsWidth', 50);
  fill(basic, 'freezeCols', 1);
  fill(basic.heightSetting, 'fixedRowHeight', 25);
  fill(recordOf(head).heightSetting, 'fixedRowHeight', 25);
  fill(recordOf(basic.pagination).pagination, 'size', 100);
}

interface ExtensionSource {
  record: PlainRecord;
  path?: string;
}

/** The first place with extensions; the oldest one counts when nothing else is there. */
function findExtensions(option: PlainRecord, older: PlainRecord): ExtensionSource {
  const places: [string, unknown][] = [
    ['extensions', option.extensions],
    ['chartConfig.extensions', recordOf(option.chartConfig).extensions],
    ['option.chartConfig.extensions', recordOf(older.chartConfig).extensions],
  ];
  // An empty record is passed over, so `{}` at the top doesn't hide extensions further in.
  const found = places.find(([, record]) => isRecord(record) && Object.keys(record).length > 0);
  return found ? { path: found[0], record: deepCopy(found[1] as PlainRecord) } : { record: {} };
}

function readTableTheme({ record, path }: ExtensionSource): TableThemeInfo {
  const { tableTheme } = record;
  if (!isRecord(tableTheme)) return { sourcePath: path, diagnostics: [] };
  const own = { extension: deepCopy(tableTheme), sourcePath: path };
  // A missing version counts as 1, and so does the text '1'.
  const version = tableTheme.version === undefined ? TABLE_THEME_VERSION : Number(tableTheme.version);
  const note = (code: 'UNKNOWN_THEME_VERSION' | 'UNKNOWN_THEME_PROFILE', key: 'version' | 'profile') => {
    const value = tableTheme[key];
    return createDiagnostic(code, `${path}.tableTheme.${key}`, `Unsupported table theme ${key}: ${value}`, { value });
  };
  // With an unknown version the profile isn't looked at, so `profile` stays unset.
  if (version !== TABLE_THEME_VERSION) {
    return { ...own, version, diagnostics: [note('UNKNOWN_THEME_VERSION', 'version')] };
  }
  const profile = String(tableTheme.profile);
  if (!TABLE_THEME_PROFILES.includes(profile)) {
    return { ...own, version, diagnostics: [note('UNKNOWN_THEME_PROFILE', 'profile')] };
  }
  return { ...own, version, profile, diagnostics: [] };
}

/** 1 stands for rows and 2 for columns, also as texts. */
function normalizeAxes(dimensions: readonly SavedField[]): TableDiagnostic[] {
  return dimensions.flatMap((dimension, place) => {
    if (!isRecord(dimension) || dimension.axis === undefined || dimension.axis === null) return [];
    const value = dimension.axis;
    const axis = Number(value);
    if (axis === 1 || axis === 2) {
      // '2' becomes 2 here. A value such as 3 stays as it is and is only noted, with its place in
      // the list.
      dimension.axis = axis;
      return [];
    }
    const message = `Unsupported crosstabs axis: ${value}`;
    return [createDiagnostic('INVALID_AXIS', `dimensions.${place}.axis`, message, { value })];
  });
}
