import type { DataSource } from '../../../contracts/dashboard';
import type { QueryParam, QueryParamValue } from '../../../contracts/query';
import type { FilterParameter } from '../../../contracts/widget';
import { LogicType } from '../../../kernel/conditions';
import { withPlainPeriods } from '../../../kernel/periods';
import { conditionsOf } from '../../../query';
import type { RequestParameter } from '../routing/filters';

/** The values of query panels and of the page's address, on their way to the server and to the widgets. */

/** What belongs to the page and its login, and to no dataset. */
const IGNORED_ADDRESS_PARAMS = [
  'id',
  'mode',
  'share_uid',
  'uid',
  'sid',
  '__code',
  'token',
  'username',
  'password',
  'org_id',
  'redirect',
];

const COLUMN_FILTER = 1;
const DATASET_PARAMETER = 2;

/** Submitted values by what they are for: to filter the rows of a column, or to ask the server with. */
export function getRequestParams(values: readonly QueryParamValue[] = []) {
  const jsonParams = values.filter(({ type, value }) => Number(type) === COLUMN_FILTER && value !== null);
  const apiParams = values
    .filter(({ type }) => Number(type) === DATASET_PARAMETER)
    .map(({ name, value }): RequestParameter => ({ name, value }));
  return { jsonParams, apiParams };
}

const BI_TYPES = [2, 5];
const STORED = 1;

export const isStored = ({ type }: DataSource): boolean => Number(type) === STORED;
export const isOnServer = ({ type }: DataSource): boolean => BI_TYPES.includes(Number(type));

/** The datasets from which the parameters take their options. */
export function getRequestDataConfig(definitions: readonly QueryParam[], sources: readonly DataSource[]) {
  const linked = (isMeant: (source: DataSource) => boolean) =>
    definitions.flatMap(
      ({ linkSheet }) => sources.find((source) => isMeant(source) && source.name === linkSheet) ?? [],
    );
  return { biDataConfig: linked(isOnServer), jsonDataConfig: linked(isStored) };
}

/** Adds parameters to those that are there. Names that occur already keep their value. */
export const withParameters = (params: readonly RequestParameter[], more: readonly RequestParameter[]) => [
  ...params,
  ...more.filter(({ name }) => !params.some((own) => own.name === name)),
];

/** All that the server is asked with. The page's address wins over other values, except where a query parameter has its name. */
export function withAddress(
  params: readonly RequestParameter[],
  address: Readonly<Record<string, string>>,
  queryParams: readonly QueryParam[],
): RequestParameter[] {
  const owned = new Set([
    ...IGNORED_ADDRESS_PARAMS,
    ...queryParams.flatMap(({ name, linkColumn }) => [name, linkColumn]),
  ]);
  const given = Object.entries(address).flatMap(([name, value]) => (owned.has(name) ? [] : [{ name, value }]));
  const names = new Map(given.map((parameter) => [parameter.name, parameter]));
  const own = params.map((parameter) => names.get(parameter.name) ?? parameter);
  return withPlainPeriods(withParameters(own, given));
}

/** A column filter of a query panel as the widgets filter by it. */
export function columnFilter(given: QueryParamValue): FilterParameter[] {
  const { params } = conditionsOf(given);
  const filters = params.map(({ column: name = '', value, data_type, type, ignoreCase }) => ({
    name,
    value,
    data_type,
    search_type: Number(type),
    ignoreCase,
  }));
  const areAlternatives = params[0]?.logic === LogicType.Or;
  return areAlternatives ? [{ ...filters[0]!, value: filters.map(({ value }) => value) }] : filters;
}
