import type { SheetCell } from '../../../contracts/sheet';
import { hasTemplate, rewritePageFormula } from '../../grid/cells/templates';
import { formulas } from '../../grid/formulas';
import type { DataProxy } from '../../grid/model/DataProxy';
import { getTemplateRowOf } from '../../grid/reader';
import type { RowPage } from './split';

/** Whether a formula names the cells of its page. */
export const readsPage = ({ text }: Pick<SheetCell, 'text'>): boolean =>
  typeof text === 'string' && text.startsWith('=') && /\$page\(/i.test(text);

/** The cell with what it shows on one page of its sheet. */
export function withPageValue(
  data: DataProxy,
  cell: SheetCell,
  row: number,
  column: number,
  { rows }: RowPage,
): SheetCell {
  const text = rewritePageFormula(String(cell.text), {
    sri: rows[0]?.first ?? row,
    eri: rows.at(-1)?.last ?? row,
    templateRowOf: (shown) => getTemplateRowOf(data, shown),
  });
  // Its references are those of the whole sheet.
  const { formula: _, formulaBinding: __, ...own } = cell;
  if (hasTemplate(text)) return { ...own, text };
  return { ...own, cacheResult: formulas.renderFormulaCell(data, { ...own, text }, row, column, text) };
}
