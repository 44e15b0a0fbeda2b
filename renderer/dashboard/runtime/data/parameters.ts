import type { DataSource } from '../../../contracts/dashboard';
import type { ParamsConfig, QueryParam, QueryParamValue } from '../../../contracts/query';
import type { FieldType, FilterParameter, Json } from '../../../contracts/widget';
import { CompareType, StrFilterType } from '../../../kernel/conditions';
import { isRecord } from '../../../kernel/records';
import { isEmptyValue, type RequestParameter } from '../routing/filters';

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

export const definitionsOf = (paramsConfig: Partial<ParamsConfig> | undefined): QueryParam[] => {
  const definitions = paramsConfig?.paramsManagement?.paramsConfig;
  return Array.isArray(definitions) ? definitions : [];
};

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

/** Kinds of controls that offer a list. */
const LISTS = [1, 2, 3, 4];

export const takesOptions = ({ styleType, optionsType }: QueryParam): boolean =>
  LISTS.includes(Number(styleType)) && Number(optionsType) === 2;

/** Adds parameters to those that are there. Names that occur already keep their value. */
export const withParameters = (params: readonly RequestParameter[], more: readonly RequestParameter[]) => [
  ...params,
  ...more.filter(({ name }) => !params.some((own) => own.name === name)),
];

/** The page's address wins over other values, except where a query parameter has its name. */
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
  return withParameters(
    params.map((parameter) => names.get(parameter.name) ?? parameter),
    given,
  );
}

/** Ends of a range that are no part of it. */
const WITHOUT_LOWER = [2, 3];
const WITHOUT_UPPER = [2, 4];

/** A column filter of a query panel as the widgets filter by it. */
export function columnFilter({ name, value, valueType, conditionType, rangeType }: QueryParamValue): FilterParameter[] {
  const data_type = (Number(valueType) || 3) as FieldType;
  const condition = (own: unknown, search_type: number): FilterParameter[] =>
    isEmptyValue(own) ? [] : [{ name, value: own, data_type, search_type }];
  if (!isRecord(value)) {
    return condition(value, Array.isArray(value) ? StrFilterType.Match : Number(conditionType) || StrFilterType.Match);
  }
  const range = value as Json;
  const isOpen = (ends: number[]) => ends.includes(Number(rangeType));
  return [
    ...condition(range.start, isOpen(WITHOUT_LOWER) ? CompareType.GreaterThan : CompareType.GreaterEqual),
    ...condition(range.end, isOpen(WITHOUT_UPPER) ? CompareType.LessThan : CompareType.LessEqual),
  ];
}
