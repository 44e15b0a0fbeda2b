import type { CellArea } from '../../../contracts/sheet';
import type { DataProxy } from './DataProxy';

/** Whether the user may change all cells of an area: none of a report that is only read, and no locked one of a form. */
export function canWrite(data: DataProxy, area: CellArea): boolean {
  const { mode } = data.settings;
  if (mode === 'read') return false;
  if (mode !== 'edit') return true;
  for (const { cells } of data.rows.iterateRange(area)) {
    if (cells.some(({ cell }) => cell.editable === false)) return false;
  }
  return true;
}

/** Whether rows and columns may come and go. Rows made on demand have nowhere to go. */
export const canRestructure = ({ settings: { mode }, rows }: DataProxy): boolean =>
  mode !== 'read' && mode !== 'edit' && !rows.provider;
