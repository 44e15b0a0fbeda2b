import type { RowRecord, SheetRecord } from '../../contracts/sheet';
import { isRecord } from '../../kernel/records';

/** How saved tables note a block of rows that a heading opens and closes. */
interface Fold {
  isOpen?: boolean;
  /** So many rows below the heading. */
  row?: number;
}

const isFold = (value: unknown): value is Fold => isRecord(value) && Number(value.row) > 0;

/** A saved table as the sheet opens and closes its blocks: the heading stays, or nobody could open it again. */
export function withTrees(record: SheetRecord): SheetRecord {
  const { len, ...rows }: { [row: number]: RowRecord; len: number } = record.rows;
  const hidden = new Set<number>();
  for (const [index, row] of Object.entries(rows).map(([name, row]) => [Number(name), row] as const)) {
    const cells = Object.entries(row?.cells ?? {}).map(([column, cell]) => {
      if (!isFold(cell?.fold) || cell.tree) return [column, cell] as const;
      const { isOpen = true, row: count } = cell.fold;
      const expand = Number(count);
      for (let below = 1; below <= expand && !isOpen; below++) hidden.add(index + below);
      const tree = { type: 1 as const, expand, isUnfold: isOpen, icon: true, foldIcon: '', unfoldIcon: '' };
      return [column, { ...cell, tree }] as const;
    });
    if (cells.some(([column, cell]) => cell !== row.cells?.[column as never]))
      rows[index] = { ...row, cells: Object.fromEntries(cells) };
  }
  for (const index of hidden) rows[index] = { ...(rows[index] ?? { cells: {} }), hide: true };
  return { ...record, rows: { ...rows, len } };
}
