import type { QueryParam, QueryParamValue } from '../../../contracts/query';
import type { ReportDataset, ReportDatasetEntry } from '../../../contracts/sheet';
import { isRecord, recordOf } from '../../../kernel/records';
import { conditionsOf, DATASET_PARAMETER, isChoice, kindOf, takesDatasetOptions } from '../../../query';
import { compileFilter } from '../../engine/data/filter';

type Response = ReportDataset['response_data'];
type Row = Readonly<Record<string | number, unknown>>;

const Kind = { Json: 1, Rows: 2, DataCentre: 4, Bi: 5 } as const;

/** Whether the report itself has the rows of a dataset. Some reports name sheets of the server by the same kind. */
export const isStored = ({ type, response_data, path, id }: ReportDatasetEntry): boolean =>
  Number(type) === Kind.Json || (Number(type) === Kind.Rows && (Boolean(response_data?.length) || !(path || id)));

/** Whether the host has to ask for the rows of a dataset. */
export const isOnServer = (entry: ReportDatasetEntry): boolean =>
  [Kind.Rows, Kind.DataCentre, Kind.Bi].some((kind) => kind === Number(entry.type)) && !isStored(entry);

/** The names of the columns in an answer; nothing when it doesn't tell them. */
export function getResponseColumns(response: Response): string[] | undefined {
  if (Array.isArray(response)) return isRecord(response[0]) ? Object.keys(response[0]) : undefined;
  return Array.isArray(response?.columns) ? response.columns.map(String) : undefined;
}

const columnsBehind = (response: Response, isHidden: boolean): string[] =>
  Object.entries(recordOf(recordOf(response).masked_columns)).flatMap(([column, mask]) =>
    (recordOf(mask).mask_type === 'col_permission') === isHidden ? column : [],
  );

/** The columns of an answer that the reader may not see. Their values are missing. */
export const hiddenColumns = (response: Response): string[] => columnsBehind(response, true);

/** Those of which he sees masks in place of the values, such as "王*". */
export const maskedColumns = (response: Response): string[] => columnsBehind(response, false);

/** What a formula may read of a dataset, with the types that its entry in the report tells. */
export function fieldsOf({ name, oname, response_data }: ReportDataset, entries: readonly ReportDatasetEntry[]) {
  const known = entries.find((entry) => entry.name === name)?.columns ?? [];
  const columns = getResponseColumns(response_data)?.map(
    (column) =>
      known.find((field) => field.name === column) ?? {
        ...known.find((field) => field.o_name === column),
        name: column,
      },
  );
  return { name, oname, columns: columns ?? known };
}

/** Lists beside the names of their columns stay lists: a hundred thousand records would take ten times the room. */
export function preserveColumnarResponseData(response: Response): Response {
  if (response === undefined || response === null) return [];
  if (Array.isArray(response) || !Array.isArray(response.columns)) return response;
  const rows = response.data ?? response.rows;
  return Array.isArray(rows) ? ({ ...response, data: rows, columnar: true } as Response) : response;
}

/**
 * The datasets without the rows that column filters of the query leave out. Others keep all of theirs. Nobody knows which
 * rows a filter means whose column the reader may not see: none of them would look like an answer.
 */
export function filterDatasets(
  datasets: readonly ReportDataset[],
  filters: readonly QueryParamValue[],
): ReportDataset[] {
  return datasets.map((dataset) => {
    const response = preserveColumnarResponseData(dataset.response_data);
    const columns = getResponseColumns(response);
    const isList = Array.isArray(response);
    const hidden = hiddenColumns(response);
    if (filters.some((value) => hidden.includes(value.name) && conditionsOf(value).params.length > 0)) {
      return { ...dataset, response_data: [], isFailed: true, isDenied: true };
    }
    const tests = filters.flatMap((value) => {
      const column = columns?.indexOf(value.name) ?? -1;
      const group = conditionsOf(value);
      if (column < 0 || group.params.length === 0) return [];
      return compileFilter<Row>([group], () => (row) => row[isList ? value.name : column]) ?? [];
    });
    const pass = <Entry>(rows: readonly Entry[]) => rows.filter((row) => tests.every((test) => test(row as Row)));
    if (tests.length === 0) return { ...dataset, response_data: response };
    if (isList) return { ...dataset, response_data: pass(response) };
    return { ...dataset, response_data: { ...response, data: pass(response!.data ?? []) } };
  });
}

const FIRST_OR_ALL = [1, 2];

/** Whether the first value of a parameter is one of those that its dataset offers: "the first", "all". */
export const beginsWithChoice = (definition: QueryParam): boolean =>
  takesDatasetOptions(definition) &&
  (definition.urlQueryValue !== undefined || FIRST_OR_ALL.includes(Number(definition.defaultValue)));

/**
 * Whether a parameter counts where nobody sees it. Its author has set a date or a value; the first row of a list, or all of
 * them, is only where a reader's choice begins. Datasets can't do without their parameters.
 */
export const isPreset = (definition: QueryParam): boolean =>
  Number(definition.type) === DATASET_PARAMETER ||
  !isChoice(kindOf(definition)) ||
  !FIRST_OR_ALL.includes(Number(definition.defaultValue));

/** The columns from which the query panel takes its choices, by the name of their dataset. */
export function collectParamOptionNames(definitions: readonly QueryParam[] = []): Map<string, string[]> {
  const names = new Map<string, string[]>();
  for (const definition of definitions) {
    const { linkSheet, sheetOptions } = definition;
    if (!linkSheet || !takesDatasetOptions(definition)) continue;
    const columns = [sheetOptions?.actual, sheetOptions?.show].filter((name): name is string => Boolean(name));
    names.set(linkSheet, [...new Set([...(names.get(linkSheet) ?? []), ...columns])]);
  }
  return names;
}
