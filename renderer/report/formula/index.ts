/*
 * Loading this module registers type inference, cell rendering and cache clearing with the grid's
 * formula library; importers also get these and the other formula entry points from here.
 */
import { registerFormulaLibrary } from '../grid/formulas';
import { formulaDatasetsOf } from './datasets';
import { invalidateFormulaCache } from './evaluate/cache';
import { renderFormulaCell, renderFormulaText } from './evaluate/evaluate';
import { inferFormulaDataType } from './inferType';
import { installFormulaOverrides } from './library';

registerFormulaLibrary({ inferFormulaDataType, renderFormulaCell, invalidateFormulaCache });

export {
  formulaDatasetsOf,
  inferFormulaDataType,
  installFormulaOverrides,
  invalidateFormulaCache,
  renderFormulaCell,
  renderFormulaText,
};
