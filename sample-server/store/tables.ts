import type { ParamValues, SheetParam, SheetType } from '../../renderer/contracts/data';
import type { FieldType } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import type { Select } from './Database';
import type { Mask } from './rights';

export type Cell = string | number | null;

export interface SampleColumn {
  name: string;
  data_type: FieldType;
  /** 2 measure, else dimension. */
  axis_type?: 1 | 2;
  /** Of a calculated column: it has no stored values. */
  formula?: string;
}

/** A table of the organisation's database, and a data sheet at once. */
export interface SampleTable {
  id: number;
  name: string;
  /** 1 when absent. */
  organisation?: number;
  /** "销售" */
  folder: string;
  /** Stands under "my data" instead of the data centre. */
  mine?: boolean;
  /** How the sheet was made; a database query when absent. */
  type?: SheetType;
  columns: SampleColumn[];
  /** Asked at the first use. Use `repeatable` or a formula, so that every start gives the same rows. */
  rows(now: Date): Iterable<Cell[]>;
  /** Rows are made anew for every request. */
  live?: boolean;
  params?: { name: string; column: string; required?: boolean; default?: string }[];
}

/** A data sheet that reads other tables by a query of its author, with placeholders for its parameters. */
export interface QuerySheet extends Omit<SampleTable, 'rows' | 'live' | 'params'> {
  query: string;
  queryParams: SheetParam[];
}

/** A data sheet whose rows follow from other sheets, as their reader may see them. Its query names the stored columns. */
export interface DerivedSheet extends Omit<SampleTable, 'rows' | 'live' | 'params'>, Derivation {}

export interface Derivation {
  derive(reader: Account, params: ParamValues, options?: { isMarked?: boolean }): Select;
  /** The columns that are made of what the reader sees only masked. */
  masks?(reader: Account): ReadonlyMap<string, Mask>;
}

export type StoredTable = SampleTable | QuerySheet | DerivedSheet;

export const text = (name: string): SampleColumn => ({ name, data_type: 3, axis_type: 1 });
export const number = (name: string): SampleColumn => ({ name, data_type: 2, axis_type: 2 });
export const date = (name: string): SampleColumn => ({ name, data_type: 1, axis_type: 1 });

/** A number that is no quantity, such as a state. */
export const code = (name: string): SampleColumn => ({ name, data_type: 2, axis_type: 1 });

const two = (value: number) => String(value).padStart(2, '0');

/** "2026-03-31", some days from a date. */
export function dayText(date: Date, offset = 0): string {
  const day = new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset);
  return `${day.getFullYear()}-${two(day.getMonth() + 1)}-${two(day.getDate())}`;
}

/** "2026-03-31 14:05:00" */
export const timeText = (date: Date) =>
  `${dayText(date)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`;

/** "2026-03-31 14:05:00+08:00": the same moment for readers in every zone. */
export function momentText(time: number): string {
  const minutes = -new Date(time).getTimezoneOffset();
  const [hours, rest] = [Math.trunc(Math.abs(minutes) / 60), Math.abs(minutes) % 60];
  return `${timeText(new Date(time))}${minutes < 0 ? '-' : '+'}${two(hours)}:${two(rest)}`;
}
