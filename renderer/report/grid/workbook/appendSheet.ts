import { followCells, moved } from '../../../kernel/cells/references';
import { createDefaultDataGroup } from '../groups/dataGroup';
import type { DataProxy } from '../model/DataProxy';
import { relocateDataGroup } from '../model/followSettings';
import { freeName } from './sheetNames';

const EVERYTHING = { sr: 0, sc: 0, er: Number.POSITIVE_INFINITY, ec: Number.POSITIVE_INFINITY };

/** Copies the used rows of a sheet below those of another one, with their looks and data groups. Returns how far down they went. */
export function appendSheet(target: DataProxy, source: DataProxy): number {
  const offset = target.contentRange().eri;
  const { eri, eci } = source.contentRange();
  const relocate = moved(EVERYTHING, offset, 0);
  target.changeData(() => {
    target.ensureSize(offset + eri, eci);
    for (const { cells } of source.rows.iterateRange({ sri: 0, sci: 0, eri: eri - 1, eci: eci - 1 })) {
      for (const { row, col, cell } of cells) {
        const { text } = cell;
        const style = source.styles[cell.styleRef ?? -1];
        target.rows.setCell(row + offset, col, {
          ...cell,
          ...(style && { styleRef: target.addStyle(style) }),
          // Formulas go on with the cells that came along.
          ...(typeof text === 'string' && { text: followCells(text, relocate, (sheet) => sheet === undefined) }),
        });
      }
    }
    for (let row = 0; row < eri; row++) {
      const height = source.rows.getHeight(row);
      if (height !== target.rows.height) target.rows.setHeight(row + offset, height);
    }
    const taken = target.dataGroupConfig.map(({ name }) => name);
    const groups = source.dataGroupConfig.filter(({ group }) => group.manger.length > 0);
    target.dataGroupConfig = [
      ...target.dataGroupConfig,
      ...groups.map((group) => {
        const { id } = createDefaultDataGroup('');
        return { ...relocateDataGroup(group, relocate), id, name: freeName(group.name, taken) };
      }),
    ];
    target.merges.ranges = [
      ...target.merges.ranges,
      ...source.merges.ranges.map((merge) => ({ ...merge, sr: merge.sr + offset, er: merge.er + offset })),
    ];
  });
  return offset;
}
