/** The parameters with which a data sheet is read. Values travel beside the query, never inside its text. */
import type { ParamValues, SheetParam } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';

export type EnteredValues = Record<string, string>;

export const initialValues = (params: readonly SheetParam[]): EnteredValues =>
  Object.fromEntries(params.map(({ name, default: usual }) => [name, usual ?? '']));

const textFor = ({ name, default: usual }: SheetParam, values: EnteredValues) =>
  (values[name] ?? '').trim() || usual || '';

/** What a request carries: a parameter without a value takes its default, and is left out without one. */
export function buildParams(params: readonly SheetParam[], values: EnteredValues): ParamValues {
  return params
    .map((param) => ({ name: param.name, value: textFor(param, values) }))
    .filter(({ value }) => value !== '');
}

/** The required parameters that have neither a value nor a default. */
export const missingParams = (params: readonly SheetParam[], values: EnteredValues): string[] =>
  params.filter((param) => param.required && !textFor(param, values)).map(({ name }) => name);

export const paramsKey = (params: readonly SheetParam[]): string => JSON.stringify(params);

export const cacheKey = (sheet: Id, applied: ParamValues, definitions: string): string =>
  JSON.stringify([String(sheet), applied, definitions]);

const MOST_ROWS = 10_000;
const USUAL_ROWS = 1000;

/** A whole number of rows from 1 to 10 000. */
export function normalizePreviewRow(value: unknown): number {
  const rows = Number(value);
  return Number.isInteger(rows) && rows >= 1 && rows <= MOST_ROWS ? rows : USUAL_ROWS;
}
