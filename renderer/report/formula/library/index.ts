import * as formulajs from '@formulajs/formulajs';
import { flat } from '../lists';
import type { Value } from '../values';
import { type LibraryFunction, ofLists } from './adapter';
import { aggregates } from './aggregates';
import { chineseAmounts } from './chineseAmounts';
import { corrected } from './corrected';
import { criteriaFunctions } from './criteria';
import { databaseFunctions } from './database';
import { dates } from './dates';
import { type FormulaDataset, getField } from './getfield';
import { logic } from './logic';
import { lookup } from './lookup';
import { packaged } from './packaged';
import { rounding } from './rounding';
import { statistics } from './statistics';
import { texts } from './texts';

/** All functions of formulas by their names in capital letters. Scripts of reports find them here and may add theirs. */
export interface FormulaLibrary {
  [name: string]: unknown;
  /** What GETFIELD reads, for as long as a formula is computed. */
  __datasets?: readonly FormulaDataset[];
}

const overrides: Record<string, LibraryFunction> = {
  ...criteriaFunctions,
  VLOOKUP: lookup.VLOOKUP,
  CHOOSE: lookup.CHOOSE,
};

const functions: Record<string, LibraryFunction> = {
  ...packaged,
  ...corrected,
  ...aggregates,
  ...statistics,
  ...databaseFunctions,
  ...dates,
  ...logic,
  ...lookup,
  ...rounding,
  ...texts,
  ...chineseAmounts,
  ...ofLists({
    GETFIELD: (...args) => getField(LMFORMULAJS.__datasets, args),
    /** Its arguments as one list: paging writes the cells of the page into it. */
    $PAGE: (...args) => args.flatMap((argument) => [...flat(argument)]),
  }),
  ...overrides,
};

export const LMFORMULAJS: FormulaLibrary = { ...functions, utils: formulajs.utils };
Object.defineProperty(LMFORMULAJS, '__datasets', { value: undefined, writable: true, configurable: true });

// Names without their point still work in saved formulas, but nobody is offered them.
for (const name of Object.keys(formulajs)) {
  const full = Object.keys(functions).find((known) => known.replaceAll('.', '') === name);
  if (full && !Object.hasOwn(functions, name)) Object.defineProperty(LMFORMULAJS, name, { value: functions[full] });
}

/** Puts the report's own criteria and lookup functions in place again, should a script have replaced them. */
export const installFormulaOverrides = (target: object = LMFORMULAJS): object => Object.assign(target, overrides);

/** Runs with the datasets that GETFIELD reads, and leaves the library as it was. */
export function withDatasets<Result>(datasets: unknown, run: () => Result): Result {
  if (!Array.isArray(datasets)) return run();
  const former = LMFORMULAJS.__datasets;
  LMFORMULAJS.__datasets = datasets;
  try {
    return run();
  } finally {
    LMFORMULAJS.__datasets = former;
  }
}

export const findFunction = (name: string): LibraryFunction | undefined => {
  const found = Object.hasOwn(LMFORMULAJS, name) ? LMFORMULAJS[name] : undefined;
  return typeof found === 'function' ? (found as (...args: Value[]) => Value) : undefined;
};
