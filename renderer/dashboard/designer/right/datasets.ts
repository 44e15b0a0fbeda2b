import { isEqual } from 'lodash';
import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import type { DataAssetTable, PickedData } from '../../../contracts/data';
import { type ChartOptionV2, type DataBinding, FieldType } from '../../../contracts/widget';
import { isMissing, isRecord, recordsIn } from '../../../kernel/records';
import { fieldsOf, firstValues, normalizeColumn } from '../../../kernel/sheetFields';
import { getDataSelectionKey } from '../../../shell/ui/data/dataNodes';
import { normalizeSource } from '../../../shell/ui/data/picked';
import { sourceOf } from '../../records/widget';
import { isOnServer } from '../../runtime/data/parameters';

/** The datasets of a dashboard, and what the server says of them. */

/** Tells datasets apart. Names don't: sheets are renamed, and two may have the same one. */
export const keyOf = (source: DataSource): string =>
  isOnServer(source) && !isMissing(source.id)
    ? getDataSelectionKey(normalizeSource(source as never), source.id!)
    : `${source.type}:${source.name}`;

interface Field {
  name: string;
  data_type: FieldType;
}

/** The fields that a dataset is known to have. Rows that are stored in the dashboard tell them themselves. */
export function fieldsIn(source: DataSource): Field[] {
  if (isOnServer(source)) return recordsIn(source.fields).map(normalizeColumn);
  return Array.from(firstValues(source.response_data), ([name, value]) => ({
    name,
    data_type: typeof value === 'number' ? FieldType.number : FieldType.text,
  }));
}

/** What the server has answered about a dataset. */
export type Sheet = Pick<DataAssetTable, 'name' | 'columns' | 'processing_columns' | 'params'>;

function withSheet(source: DataSource, sheet: Sheet): DataSource {
  const { name, params = [] } = sheet;
  const fields = fieldsOf(sheet).map(({ name: field, data_type }) => ({ name: field, data_type }));
  const next = { ...source, name: name || source.name, fields, params };
  return isEqual(next, source) ? source : next;
}

/** The dashboard with its datasets as they are today. Lists of choices name them, and follow. */
export function withSheets(config: DashboardConfig, sheets: ReadonlyMap<string, Sheet>): DashboardConfig {
  const before = config.data.dataConfig;
  const dataConfig = before.map((source) => {
    const sheet = sheets.get(keyOf(source));
    return sheet ? withSheet(source, sheet) : source;
  });
  return dataConfig.every((source, place) => source === before[place]) ? config : replaceSources(config, dataConfig);
}

/** Each dataset in the place of the last one there. Whatever knows one by its name follows a new name. */
export function replaceSources(config: DashboardConfig, dataConfig: DataSource[]): DashboardConfig {
  const before = config.data.dataConfig;
  const renamed = before.flatMap(({ name }, place) => {
    const now = dataConfig[place]!.name;
    return name === now ? [] : [[name, now] as const];
  });
  const next = { ...config, data: { ...config.data, dataConfig } };
  if (renamed.length === 0) return next;
  const charts = mapBindings(config.charts, (binding) => {
    const source = sourceOf(binding, before);
    return source && !binding.data_id ? { ...binding, data_name: dataConfig[before.indexOf(source)]!.name } : binding;
  });
  const names = new Map(renamed);
  const params = config.paramsConfig.paramsManagement?.paramsConfig;
  if (!params?.some(({ linkSheet = '' }) => names.has(linkSheet))) return { ...next, charts };
  const paramsConfig = params.map((param) => ({
    ...param,
    linkSheet: names.get(param.linkSheet ?? '') ?? param.linkSheet,
  }));
  return { ...next, charts, paramsConfig: { ...config.paramsConfig, paramsManagement: { paramsConfig } } };
}

/** Changes what widgets are bound to, also those within tabs and grids. Records without a change stay the same. */
function mapBindings<Value>(value: Value, change: (binding: DataBinding) => DataBinding): Value {
  const keepSame = (next: unknown[], last: unknown[]) => next.every((one, place) => one === last[place]);
  if (Array.isArray(value)) {
    const next = value.map((entry) => mapBindings(entry, change));
    return keepSame(next, value) ? value : (next as Value);
  }
  if (!isRecord(value)) return value;
  const bound = 'data_name' in value ? change(value) : value;
  // Rows may be many, and bind nothing.
  const entries = Object.entries(bound).map(([key, own]) => [key, key === 'data' ? own : mapBindings(own, change)]);
  const isSame = keepSame(
    entries.map(([, own]) => own),
    Object.values(value),
  );
  return isSame ? value : Object.fromEntries(entries);
}

/** How many widgets and query parameters would have no data without these datasets. */
export function countUses({ charts, data, paramsConfig }: DashboardConfig, removed: readonly DataSource[]): number {
  const keys = new Set(removed.map(keyOf));
  const isUsed = (chart: ChartOptionV2) => {
    let isFound = false;
    mapBindings(chart, (binding) => {
      const source = sourceOf(binding, data.dataConfig);
      isFound ||= source !== undefined && keys.has(keyOf(source));
      return binding;
    });
    return isFound;
  };
  const names = new Set(removed.map(({ name }) => name));
  const params = paramsConfig.paramsManagement?.paramsConfig ?? [];
  return charts.filter(isUsed).length + params.filter(({ linkSheet = '' }) => names.has(linkSheet)).length;
}

/** Other data sheets in place of those that the dashboard has. What was known of them stays, and so does other data. */
export function withPicked(config: DashboardConfig, picked: readonly (PickedData | DataSource)[]): DashboardConfig {
  const before = config.data.dataConfig;
  const known = new Set(before.map(keyOf));
  const chosen = new Map(picked.map((entry) => [keyOf(entry), { response_data: [], ...entry }]));
  const kept = before.filter((source) => !isOnServer(source) || chosen.has(keyOf(source)));
  const added = [...chosen].flatMap(([key, source]) => (known.has(key) ? [] : [source]));
  if (kept.length === before.length && added.length === 0) return config;
  return { ...config, data: { ...config.data, dataConfig: [...kept, ...added] } };
}
