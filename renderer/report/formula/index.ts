import { registerFormulaLibrary } from '../grid/formulas';
import { invalidateFormulaCache } from './evaluate/cache';
import { renderFormulaCell, renderFormulaText } from './evaluate/evaluate';
import { inferFormulaDataType } from './inferType';

registerFormulaLibrary({ inferFormulaDataType, renderFormulaCell, invalidateFormulaCache });

export { inferFormulaDataType, invalidateFormulaCache, renderFormulaCell, renderFormulaText };
