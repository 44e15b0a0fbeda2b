import { moved } from '../../../kernel/cells/references';
import type { DataProxy } from '../model/DataProxy';
import { relocateCell } from '../model/follow';
import { takeSettings } from '../model/followSettings';
import { adopter } from '../model/toOtherSheet';

const EVERYTHING = { sr: 0, sc: 0, er: Number.POSITIVE_INFINITY, ec: Number.POSITIVE_INFINITY };

/** Copies the used rows of a sheet below those of another one, with their looks and settings. Returns how far down they went. */
export function appendSheet(target: DataProxy, source: DataProxy): number {
  const offset = target.contentRange().eri;
  const { eri, eci } = source.contentRange();
  const relocate = moved(EVERYTHING, offset, 0);
  target.changeData(() => {
    target.ensureSize(offset + eri, eci);
    const adopt = adopter(target, source);
    for (const { cells } of source.rows.iterateRange({ sri: 0, sci: 0, eri: eri - 1, eci: eci - 1 })) {
      for (const { row, col, cell } of cells) {
        // Formulas go on with the cells that came along.
        const copy = relocateCell(cell, relocate, (sheet) => sheet === undefined);
        target.rows.setCell(row + offset, col, adopt(copy));
      }
    }
    for (let row = 0; row < eri; row++) {
      const height = source.rows.getHeight(row);
      if (height !== target.rows.height) target.rows.setHeight(row + offset, height);
    }
    takeSettings(target, source, relocate);
    target.merges.ranges = [
      ...target.merges.ranges,
      ...source.merges.ranges.map((merge) => ({ ...merge, sr: merge.sr + offset, er: merge.er + offset })),
    ];
  });
  return offset;
}
