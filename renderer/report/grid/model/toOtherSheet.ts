/*
 * Moves cut cells from one sheet to another together with their merges, styles, warnings and
 * settings. What has to travel is gathered first; then the source gives it up, every other sheet
 * has its formulas follow, and the target takes it in last. Each sheet changes within its own
 * changeData.
 */
import type { Rect, SheetCell } from '../../../contracts/sheet';
import { areaOf } from '../../../kernel/cells/addresses';
import { followToSheet, onlyMoved, type Relocation, type SheetMove } from '../../../kernel/cells/references';
import type { DataProxy } from './DataProxy';
import { rewriteFormulas, withWarnings } from './follow';
import { followSettings, takeSettings } from './followSettings';
import { syncFormulaDataTypesInRange } from './formulaTypes';
import { addMerges, dropMerges } from './merges';

export const cellsIn = (data: DataProxy, range: Rect) =>
  [...data.rows.iterateRange(range)].flatMap(({ cells }) => cells);

/** Gives cells of one sheet the same look in another one: each keeps a list of its own. */
export function adopter(data: DataProxy, source: DataProxy): (cell: SheetCell) => SheetCell {
  // Keyed by the style's place in the source, so that addStyle runs once for each style, however
  // many cells share it.
  const known = new Map<number | undefined, number>();
  return (cell) => {
    const { styleRef } = cell;
    const style = source.styles[styleRef ?? -1];
    if (!style) return cell;
    if (!known.has(styleRef)) known.set(styleRef, data.addStyle(style));
    return { ...cell, styleRef: known.get(styleRef) };
  };
}

/** Cut cells go to another sheet with all that they have, and what names them follows, in every sheet. */
export function moveToSheet(data: DataProxy, source: DataProxy, from: Rect, area: Rect): void {
  const [down, right] = [area.sr - from.sr, area.sc - from.sc];
  const relocate = onlyMoved(from, down, right);
  const move: SheetMove = { from: source.name, to: data.name, relocate };
  // Cells and merges are collected before leave() removes them from the source, and arrive() works
  // from these lists.
  const cells = cellsIn(source, from);
  const merges = source.merges.query(from).flatMap((merge) => relocate(merge) ?? []);
  const follow = (cell: SheetCell, before: string, after?: string) =>
    rewriteFormulas(cell, (formula) => followToSheet(formula, move, before, after));

  const { validations, conditionalFormats, dataGroupConfig, waterMaskImageConfig } = source;
  // Picked up before leave() runs. arrive() relies on followSettings not editing these values in
  // place.
  const settings = { validations, conditionalFormats, dataGroupConfig, waterMaskImageConfig };

  const leave = () => {
    dropMerges(source, from);
    for (const { row, col } of cells) source.rows.removeCell(row, col);
    // The reverse of relocate: what moves is gone from here, and what doesn't move keeps its
    // range.
    const stays: Relocation = (range) => (relocate(range) ? undefined : range);
    followSettings(source, stays);
    source.changes.rewrite((cell) => withWarnings(cell, stays));
  };
  const arrive = () => {
    data.ensureSize(area.er + 1, area.ec + 1);
    dropMerges(data, area);
    // The target area is emptied first, or old cells would remain wherever the cut range has gaps.
    for (const { row, col } of cellsIn(data, area)) data.rows.removeCell(row, col);
    const adopt = adopter(data, source);
    for (const { row, col, cell } of cells) {
      const copy = withWarnings(follow(cell, source.name, data.name), relocate);
      data.rows.setCell(row + down, col + right, adopt(copy));
    }
    addMerges(data, merges);
    takeSettings(data, settings, relocate);
    syncFormulaDataTypesInRange(data, areaOf(area));
  };
  const others = data.spreadsheet?.datas.filter((sheet) => sheet !== source && sheet !== data) ?? [];
  // Whoever takes the step back sees the cells where they come back to.
  for (const sheet of [source, ...others, data]) {
    sheet.changeData(() => {
      if (sheet === source) leave();
      // The target rewrites its own cells before arrive(), because the arriving ones have already
      // followed the move and must not do so twice.
      sheet.changes.rewrite((cell) => follow(cell, sheet.name));
      if (sheet === data) arrive();
    });
  }
}
