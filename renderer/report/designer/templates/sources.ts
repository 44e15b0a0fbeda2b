import type { ReportV2Config, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { deepCopy, isGiven, isRecord, recordsIn } from '../../../kernel/records';
import { Kind } from '../engine/sources';

/** The datasets of a report on their way into a template, where each has its rows with it. */

type DataSource = NonNullable<TemplateSheet['dataSources']>[number];

export interface SourceRecord extends Json {
  name: string;
  sourceName: string;
  /** By what its rows are asked for. */
  requestId: unknown;
  sheetName?: string;
  sheetIndex: number;
  dataItem?: ReportDatasetEntry;
  fields: unknown;
  params: unknown;
}

const firstOf = (...values: unknown[]) => values.find(isGiven);
const isSame = (one: unknown, other: unknown) => isGiven(one) && String(one) === String(other);

/** The dataset that a sheet names as its source: by its name, or by the number of its data sheet. */
const datasetOf = (source: Partial<DataSource>, datasets: readonly ReportDatasetEntry[]) =>
  datasets.find(({ name }) => isSame(name, source.name)) ??
  datasets.find(({ id, path }) => isSame(id, source.sourceRef) || isSame(path, source.sourceRef));

function sourceRecord(
  source: Partial<DataSource> & Json,
  { index, sheet, dataset }: { index: number; sheet?: string; dataset?: ReportDatasetEntry },
): SourceRecord {
  const name = String(firstOf(source.name, dataset?.name, `source_${index + 1}`));
  return {
    ...deepCopy(source),
    name,
    sourceName: name,
    requestId: firstOf(dataset?.id, dataset?.path, source.sourceRef, source.id, name),
    ...(sheet !== undefined && { sheetName: sheet }),
    sheetIndex: index,
    ...(dataset && { dataItem: deepCopy(dataset) }),
    fields: source.fields ?? dataset?.fields ?? dataset?.columns ?? [],
    params: source.params ?? dataset?.params ?? [],
  };
}

/** Each source once: those that sheets name first, then all other datasets of the report. */
export function collectSources(
  { sheets }: Pick<ReportV2Config, 'sheets'>,
  datasets: readonly ReportDatasetEntry[],
): SourceRecord[] {
  const found = new Map<string, SourceRecord>();
  const add = (record: SourceRecord) => {
    if (record.name && !found.has(record.name)) found.set(record.name, record);
  };
  for (const [index, { name: sheet, dataSources }] of sheets.entries()) {
    for (const source of recordsIn(dataSources)) {
      add(sourceRecord(source as DataSource & Json, { index, sheet, dataset: datasetOf(source, datasets) }));
    }
  }
  for (const [index, dataset] of datasets.filter(isRecord).entries()) {
    add(sourceRecord(dataset as unknown as DataSource & Json, { index, dataset: dataset as ReportDatasetEntry }));
  }
  return [...found.values()];
}

/**
 * The report with sources that have their rows with them. The access to its web services stays out: a template lies in
 * files and folders that colleagues read.
 */
export function templateConfig(config: ReportV2Config): ReportV2Config {
  const { apiConfig: _, ...copy } = deepCopy(config);
  const inline = (source: DataSource) =>
    source.name ? { ...source, id: source.name, sourceType: 'json', sourceRef: source.name, type: Kind.Json } : source;
  return {
    ...copy,
    sheets: copy.sheets.map(({ dataSources, ...sheet }) => ({
      ...sheet,
      ...(dataSources && { dataSources: dataSources.map(inline) }),
    })),
  };
}

/** How a dataset was reached, which may take a password. */
const ACCESS = new Set(['url', 'method', 'headers', 'body', 'xpath', 'request_method']);

export const withoutAccess = (dataset: object): Json =>
  Object.fromEntries(Object.entries(dataset).filter(([key]) => !ACCESS.has(key)));

export function templateData(
  { name, dataItem, fields, params }: SourceRecord,
  rows: readonly unknown[] = [],
): Json & { name: string } {
  const { oname, columns: _, ...known } = { ...dataItem };
  return {
    ...withoutAccess(known),
    ...{ id: name, path: name, name, sourceRef: name },
    ...(oname && oname !== name && { oname }),
    ...{ type: Kind.Json, sourceType: 'json' },
    columns: deepCopy(fields),
    params: deepCopy(params),
    response_data: rows,
  };
}
