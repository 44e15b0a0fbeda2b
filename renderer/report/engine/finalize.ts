import type { GridCells } from './cells';
import type { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import type { SheetModel } from './read/model';
import { FormulaBinder } from './references/bind';
import type { RuntimeIndexes } from './references/instances';
import type { SegmentReader } from './segments/VirtualSegment';
import { StyleRules } from './styles/rules';

interface FinalSheet {
  merges: MergeIntervalIndex;
  formats: SheetModel['conditionalFormats'];
  indexes: () => RuntimeIndexes;
  segments: SegmentReader;
}

/**
 * Lets each formula know its cells, and lays the styles over cells that follow their values. Both happen when a cell is
 * read.
 */
export function finalizeGrid(cells: GridCells, { merges, formats, indexes, segments }: FinalSheet): StyleRules {
  const styles = new StyleRules(cells, formats);
  let binder: FormulaBinder | undefined;
  cells.finish = (cell) => {
    if (cell.formula !== undefined) {
      binder ??= new FormulaBinder(indexes(), merges);
      const binding = binder.bind(cell);
      const directReducer = segments.reducerOf(cell, binding);
      cell.formulaBinding = directReducer ? { ...binding, directReducer } : binding;
    }
    if (!styles.isEmpty) styles.apply(cell);
  };
  return styles;
}
