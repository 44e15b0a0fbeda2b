import type { ReportDatasetEntry } from '../../../../contracts/sheet';
import { type PlainRecord, recordsIn } from '../../../../kernel/records';
import { firstValues } from '../../../../kernel/sheetFields';

/** What a report's datasets have to offer, by all the names by which a template may call it. */

export interface CatalogueItem {
  name: string;
  /** None where nobody knows them: then any field may be right. */
  fields: ReadonlySet<string>;
  params: ReadonlySet<string>;
}

export interface Catalogue {
  items: readonly CatalogueItem[];
  /** By name and by id; of two datasets the first counts. */
  bySource: ReadonlyMap<string, CatalogueItem>;
  /** GETFIELD also takes the name that a dataset has outside the report, without regard to case. */
  byFormulaName: ReadonlyMap<string, CatalogueItem>;
}

const firstOf = (record: PlainRecord, keys: readonly string[]): string => {
  const key = keys.find((name) => record[name] !== undefined && record[name] !== null && record[name] !== '');
  return key === undefined ? '' : String(record[key]);
};

const FIELD_LISTS = ['fields', 'columns', 'fieldList', 'columnList', 'selectList'];

/** Each field by its key and by its shown name. */
export function extractFieldNames(dataset: PlainRecord): Set<string> {
  const list = FIELD_LISTS.map((key) => dataset[key]).find((value) => Array.isArray(value) && value.length > 0);
  if (!list) return new Set(firstValues(dataset.response_data).keys());
  const names = recordsIn(list).flatMap((field) =>
    field.valid === false
      ? []
      : [firstOf(field, ['field', 'o_name', 'name', 'id']), firstOf(field, ['name', 'title', 'label', 'o_name', 'id'])],
  );
  return new Set(names.filter(Boolean));
}

function extractParamNames({ params }: PlainRecord): Set<string> {
  let list = params;
  if (typeof params === 'string') {
    try {
      list = JSON.parse(params);
    } catch {
      list = [];
    }
  }
  return new Set(recordsIn(list).flatMap(({ name, key }) => [name, key].filter(Boolean).map(String)));
}

export function buildCatalog(datasets: readonly ReportDatasetEntry[]): Catalogue {
  const items: CatalogueItem[] = [];
  const bySource = new Map<string, CatalogueItem>();
  const byFormulaName = new Map<string, CatalogueItem>();
  const others: [name: string, item: CatalogueItem][] = [];
  const add = (map: Map<string, CatalogueItem>, key: string, item: CatalogueItem) => {
    if (key && !map.has(key)) map.set(key, item);
  };
  for (const dataset of datasets as unknown as readonly PlainRecord[]) {
    const name = firstOf(dataset, ['name', 'title', 'label', 'value', 'id']);
    const id = firstOf(dataset, ['id']);
    if (!name && !id) continue;
    const item = { name: name || id, fields: extractFieldNames(dataset), params: extractParamNames(dataset) };
    items.push(item);
    add(bySource, name, item);
    add(bySource, id, item);
    const own = firstOf(dataset, ['name', 'oname']);
    add(byFormulaName, own.toLowerCase(), item);
    others.push([firstOf(dataset, ['oname']).toLowerCase(), item]);
  }
  // What the report itself calls a dataset counts more than any name from outside.
  for (const [name, item] of others) add(byFormulaName, name, item);
  return { items, bySource, byFormulaName };
}
