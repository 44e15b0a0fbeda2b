import { type ComponentType, createContext } from 'react';
import type { DatasheetColumn, Diagnostic, StepCode } from '../../../contracts/data';
import type { Json } from '../../../contracts/widget';
import type zh from '../../../locales/zh/pages/visualTable.json';

export interface StepFieldsProps {
  config: Json;
  /** What reaches the step. */
  fields: DatasheetColumn[];
  onChange(config: Json): void;
}

/** One kind of step. The page knows none of them by name. */
export interface StepKind {
  code: StepCode;
  labelKey: keyof typeof zh.steps;
  fallback: string;
  /** The add menu that offers it. */
  menu: 'common' | 'join' | 'more';
  /** Steps that add a column are edited in a dialog, all others in the panel. */
  inDialog: boolean;
  defaults(fields: DatasheetColumn[]): Json;
  /** The keys of the fields whose values it uses. */
  reads(config: Json): string[];
  /** The keys of what it adds or names. */
  yields(config: Json): string[];
  /** What is missing. Whether the fields that it reads exist is tested for all kinds alike. */
  check(config: Json, fields: readonly DatasheetColumn[]): Diagnostic[];
  Fields: ComponentType<StepFieldsProps>;
}

type ProblemCode = keyof typeof zh.problems;

export const problem = (code: ProblemCode, message: string): Diagnostic => ({ level: 'error', code, message });

/** The first of these demands that is not met. */
export const demands = (...list: [isMet: unknown, code: ProblemCode, message: string][]): Diagnostic[] => {
  const open = list.find(([isMet]) => !isMet);
  return open ? [problem(open[1], open[2])] : [];
};

export const textIn = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? `${value}` : '';

/** Records of a list in settings of any origin. */
export const recordsIn = <Entry = Json>(value: unknown): Partial<Entry>[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'object' && entry !== null) : [];

/** The rows that reach the step being edited, from which its form offers values. */
export interface StepInput {
  valuesOf(field: string | undefined): string[];
  /** Asks for these rows. */
  request(): void;
}

export const StepInputContext = createContext<StepInput>({ valuesOf: () => [], request() {} });
