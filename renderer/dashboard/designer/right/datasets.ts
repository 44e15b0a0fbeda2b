import { isEqual } from 'lodash';
import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import type { DataAssetTable, PickedData } from '../../../contracts/data';
import type { FieldType } from '../../../contracts/widget';
import { isMissing, recordsIn } from '../../../kernel/records';
import { fieldsOf, normalizeColumn } from '../../../kernel/sheetFields';
import { getDataSelectionKey } from '../../../shell/ui/data/dataNodes';
import { normalizeSource } from '../../../shell/ui/data/picked';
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
  const [first = {}] = recordsIn(source.response_data);
  return Object.entries(first).map(([name, value]) => ({ name, data_type: typeof value === 'number' ? 2 : 3 }));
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
  if (dataConfig.every((source, place) => source === before[place])) return config;
  const renamed = before.flatMap(({ name }, place) => {
    const now = dataConfig[place]!.name;
    return name === now ? [] : [[name, now] as const];
  });
  const names = new Map(renamed);
  const params = config.paramsConfig.paramsManagement?.paramsConfig;
  const next = { ...config, data: { ...config.data, dataConfig } };
  if (!params?.some(({ linkSheet = '' }) => names.has(linkSheet))) return next;
  const paramsConfig = params.map((param) => ({
    ...param,
    linkSheet: names.get(param.linkSheet ?? '') ?? param.linkSheet,
  }));
  return { ...next, paramsConfig: { ...config.paramsConfig, paramsManagement: { paramsConfig } } };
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
