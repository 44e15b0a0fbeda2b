/*
 * Inserts or deletes rows or columns and carries along the change list, merges, frozen and
 * repeated lines and the settings that name cells. The cells move first, because the merges are
 * then fitted to the new places while the former state still supplies lost content. All steps run
 * inside one changeData call.
 */
import type { RepeatRows } from '../../../contracts/sheet';
import { changesRows, type StructureChange, shift, shiftRun } from '../../../kernel/cells/shift';
import type { DataProxy } from './DataProxy';
import { moveOfChange } from './follow';
import { followSettings } from './followSettings';
import { relocateMerges } from './merges';
import { canRestructure } from './permissions';

/** Rows or columns come or go, and everything that names cells follows. */
export function restructure(data: DataProxy, change: StructureChange): void {
  if (change.n < 1 || !canRestructure(data)) return;
  data.changeData(() => {
    const { rows, cols } = data;
    // Must be read before the rows change: when a merge loses its anchor, relocateMerges fetches
    // the content from here.
    const before = rows.state;
    if (changesRows(change)) {
      rows.restructure(change);
    } else {
      // Columns and the cells in the rows are kept apart, so both have to shift.
      cols.restructure(change);
      rows.restructureColumns(change);
    }
    const move = moveOfChange(change);
    data.changes.move(move);
    relocateMerges(
      data,
      (range) => shift(range, change),
      (ri, ci) => before.lines[ri]?.cells[ci],
    );
    shiftLines(data, change);
    followSettings(data, move.there);
    data._lastGroupChangeObj = change;
  });
}

/** Rows that every page repeats count from 1. */
function shiftRepeat<Repeat extends Partial<RepeatRows>>(
  repeat: Repeat | undefined,
  change: StructureChange,
): Repeat | undefined {
  // A start or end of 0 means that nothing repeats, and a change of columns doesn't touch repeated
  // rows.
  if (!repeat?.start || !repeat.end || !changesRows(change)) return repeat;
  // Rows 1 to 2 go in as the run 0 to 1, and a result of 2 to 3 is stored as 3 to 4. If no run is
  // left, the zeros make later changes pass it over.
  const run = shiftRun(repeat.start - 1, repeat.end - 1, change);
  return run ? { ...repeat, start: run[0] + 1, end: run[1] + 1 } : { ...repeat, start: 0, end: 0, enable: false };
}

const shiftRepeats = <
  Repeat extends Partial<RepeatRows>,
  Settings extends { repeatRowHead?: Repeat; repeatRowFoot?: Repeat },
>(
  settings: Settings,
  change: StructureChange,
): Settings => ({
  ...settings,
  ...(settings.repeatRowHead && { repeatRowHead: shiftRepeat(settings.repeatRowHead, change) }),
  ...(settings.repeatRowFoot && { repeatRowFoot: shiftRepeat(settings.repeatRowFoot, change) }),
});

/** Frozen and repeated lines are counted, and no ranges. */
function shiftLines(data: DataProxy, change: StructureChange): void {
  const isRows = changesRows(change);
  const frozen = data.freeze[isRows ? 0 : 1];
  if (frozen > 0) {
    // Three frozen lines are the run 0 to 2. If its last line ends up at 1, two stay frozen; if no
    // run is left, -1 + 1 gives 0.
    const left = (shiftRun(0, frozen - 1, change)?.[1] ?? -1) + 1;
    data.freeze = isRows ? [left, data.freeze[1]] : [data.freeze[0], left];
  }
  const { _sheetPaging: paging, columnsPaging, printOptions } = data;
  if (paging) data._sheetPaging = shiftRepeats(paging, change);
  if (columnsPaging) data.columnsPaging = shiftRepeats(columnsPaging, change);
  if (printOptions?.repeat) data.printOptions = { ...printOptions, repeat: shiftRepeats(printOptions.repeat, change) };
}
