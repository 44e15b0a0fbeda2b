import { registerFormulaLibrary } from '../grid/formulas';
import { formulaDatasetsOf } from './datasets';
import { invalidateFormulaCache } from './evaluate/cache';
import { renderFormulaCell, renderFormulaText } from './evaluate/evaluate';
import { inferFormulaDataType } from './inferType';
import { installFormulaOverrides } from './library';

registerFormulaLibrary({ inferFormulaDataType, renderFormulaCell, invalidateFormulaCache });

/** Finds the datasets that a formula reads, by their names. */
export const GETFIELD_DATASET = /\bGETFIELD\s*\(\s*"((?:[^"]|"")*)"/gi;

export {
  formulaDatasetsOf,
  inferFormulaDataType,
  installFormulaOverrides,
  invalidateFormulaCache,
  renderFormulaCell,
  renderFormulaText,
};
