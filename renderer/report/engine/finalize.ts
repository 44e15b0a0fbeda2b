import type { GridCells } from './cells';
import { FormulaBinder } from './formula/bind';
import type { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import type { SheetModel } from './read/model';
import { StyleRules } from './styles/rules';

/**
 * Lets each formula know its cells, and lays the styles over cells that follow their values. Both happen when a cell is
 * read.
 */
export function finalizeGrid(
  cells: GridCells,
  merges: MergeIntervalIndex,
  formats: SheetModel['conditionalFormats'],
): StyleRules {
  const styles = new StyleRules(cells, formats);
  let binder: FormulaBinder | undefined;
  cells.finish = (cell) => {
    if (cell.formula !== undefined) {
      binder ??= new FormulaBinder(cells, merges);
      cell.formulaBinding = binder.bind(cell);
    }
    if (!styles.isEmpty) styles.apply(cell);
  };
  return styles;
}
