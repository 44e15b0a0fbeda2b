import { isRecord, recordOf } from '../../../../kernel/records';
import type { StyleRecord } from '../../../../widgets/base/styles';

const shareOf = (share: unknown, usual: number): string => `${(Number.isFinite(share) ? Number(share) : usual) * 100}%`;

/** Where a widget stands in each cell. Its box names shares of the cell, as cells are of any size. */
export function placeInCell(box: unknown): StyleRecord {
  if (!isRecord(box)) return {};
  const { sx, sy, sw, sh } = recordOf(box.scale);
  return {
    left: shareOf(sx, 0),
    top: shareOf(sy, 0),
    width: shareOf(sw, 1),
    height: shareOf(sh, 1),
    zIndex: String(box.zIndex ?? ''),
  };
}
