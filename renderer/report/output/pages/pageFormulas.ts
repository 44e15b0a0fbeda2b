import type { FormulaBinding, SheetCell } from '../../../contracts/sheet';
import { hasTemplate, rewritePageFormula } from '../../grid/cells/templates';
import { formulas } from '../../grid/formulas';
import type { DataProxy } from '../../grid/model/DataProxy';
import { getTemplateRowOf } from '../../grid/reader';
import type { RowPage } from './split';

/** Whether a formula names the cells of its page. */
export const readsPage = ({ text }: Pick<SheetCell, 'text'>): boolean =>
  typeof text === 'string' && text.startsWith('=') && /\$page\(/i.test(text);

/** What the other references of such a formula mean: "C2" is all amounts in SUM(C2), and those of a page in $page(C2). */
const withoutPage = ({ source, refs }: FormulaBinding): FormulaBinding => ({
  source,
  refs: refs.filter(({ sourceSpan }) => !/\$page\(\s*$/i.test(source.slice(0, sourceSpan?.start ?? 0))),
});

/** The cell with what it shows on one page of its sheet. */
export function withPageValue(
  data: DataProxy,
  cell: SheetCell,
  row: number,
  column: number,
  { rows }: RowPage,
): SheetCell {
  const rewritten = rewritePageFormula(String(cell.text), {
    sri: rows[0]?.first ?? row,
    eri: rows.at(-1)?.last ?? row,
    templateRowOf: (shown) => getTemplateRowOf(data, shown),
  });
  // As "$C$2" a cell of the page isn't taken for what "C2" means elsewhere in the formula.
  const text = rewritten.replace(/\$page\([^()]*/gi, (cells) => cells.replace(/\b([A-Z]+)(\d+)/g, '$$$1$$$2'));
  const { formula: _, formulaBinding, ...own } = cell;
  if (formulaBinding) Object.assign(own, { formulaBinding: withoutPage(formulaBinding) });
  if (hasTemplate(text)) return { ...own, text };
  return { ...own, cacheResult: formulas.renderFormulaCell(data, { ...own, text }, row, column, text) };
}
