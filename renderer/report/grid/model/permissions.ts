import type { CellArea, SheetCell } from '../../../contracts/sheet';
import type { DataProxy } from './DataProxy';

/** In a protected form, only cells that the author has opened can be changed; in any other, all but the locked ones. */
const isProtected = ({ pageProtection }: DataProxy): boolean => Number(pageProtection ?? 0) === 1;

/** Whether the user may change a cell that is there. */
export const canWriteCell = (data: DataProxy, { editable }: SheetCell): boolean => {
  const { mode } = data.settings;
  return mode !== 'read' && (mode !== 'edit' || (isProtected(data) ? editable === true : editable !== false));
};

/** Whether the user may change all cells of an area: none of a report that is only read, and no locked one of a form. */
export function canWrite(data: DataProxy, area: CellArea): boolean {
  const { mode } = data.settings;
  if (mode === 'read') return false;
  if (mode !== 'edit') return true;
  if (isProtected(data)) return isOpened(data, area);
  for (const { cells } of data.rows.iterateRange(area)) {
    if (!cells.every(({ cell }) => canWriteCell(data, cell))) return false;
  }
  return true;
}

/** A place without a cell is as closed as one that nobody has opened. */
function isOpened(data: DataProxy, { sri, sci, eri, eci }: CellArea): boolean {
  for (let ri = sri; ri <= eri; ri++) {
    for (let ci = sci; ci <= eci; ci++) {
      const { sr = ri, sc = ci } = data.merges.at(ri, ci) ?? {};
      if (!canWriteCell(data, data.getCell(sr, sc) ?? {})) return false;
    }
  }
  return true;
}

/** A row made on demand is kept whole once one of its cells has changed. More of them would take all memory. */
const MOST_KEPT_ROWS = 20_000;

/** Whether an area is too large to be changed at once. */
export const isTooLarge = ({ rows }: DataProxy, { sri, eri }: CellArea): boolean =>
  rows.provider !== undefined && eri - sri >= MOST_KEPT_ROWS;

/** Whether an area goes on behind the end of a form whose rows are made on demand: what is written there belongs to none. */
export const isOutside = ({ settings: { mode }, rows, cols }: DataProxy, { eri, eci }: CellArea): boolean =>
  mode === 'edit' && rows.provider !== undefined && (eri >= rows.len || eci >= cols.len);

/** Why the user may not change an area. */
export const REFUSALS = {
  locked: '目标区域包含不可编辑的单元格',
  merged: '不能粘贴到合并单元格的一部分',
  large: '选中的行太多，无法修改',
  outside: '粘贴的内容超出了表格范围',
};
export type RefusalHandler = (message: string) => void;

/** Whether rows and columns may come and go. Rows made on demand have nowhere to go. */
export const canRestructure = ({ settings: { mode }, rows }: DataProxy): boolean =>
  mode !== 'read' && mode !== 'edit' && !rows.provider;
