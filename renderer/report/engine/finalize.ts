/*
 * Attaches the last work on a grid to the reading of its cells. The same bind function serves the
 * cells themselves and the formulas of the whole report, to which this grid is added under its
 * sheet name, and the style rules take what that adding returns.
 */
import type { FormulaBinding } from '../../contracts/sheet';
import type { GridCells } from './cells';
import type { FilledCell } from './layouts/cell';
import type { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import type { SheetModel } from './read/model';
import { FormulaBinder } from './references/bind';
import type { RuntimeIndexes } from './references/instances';
import type { SegmentReader } from './segments/VirtualSegment';
import { gridCells, type ReportFormulas } from './styles/ReportFormulas';
import { StyleRules } from './styles/rules';

interface FinalSheet {
  name: string;
  merges: MergeIntervalIndex;
  formats: SheetModel['conditionalFormats'];
  indexes: () => RuntimeIndexes;
  segments: SegmentReader;
  /** Those of the whole report. */
  formulas: ReportFormulas;
}

/**
 * Lets each formula know its cells, and lays the styles over cells that follow their values. Both happen when a cell is
 * read.
 */
export function finalizeGrid(
  cells: GridCells,
  { name, merges, formats, indexes, segments, formulas }: FinalSheet,
): StyleRules {
  let binder: FormulaBinder | undefined;
  const bind = (cell: FilledCell): FormulaBinding => {
    // The indexes are asked for at the first formula, so a grid without formulas does not pay for
    // them.
    binder ??= new FormulaBinder(indexes(), merges);
    const binding = binder.bind(cell);
    const directReducer = segments.reducerOf(cell, binding);
    // The reducer goes into a copy, which leaves the binder's own record as it was.
    return directReducer ? { ...binding, directReducer } : binding;
  };
  const styles = new StyleRules(cells, formats, formulas.add(gridCells(name, cells, { bind, segments })));
  cells.finish = (cell) => {
    if (cell.formula !== undefined) cell.formulaBinding = bind(cell);
    if (!styles.isEmpty) styles.apply(cell);
  };
  return styles;
}
