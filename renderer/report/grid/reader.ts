import type { SheetReader } from '../../contracts/sheet';
import type { DataProxy } from './model/DataProxy';

export const createSheetReader = (data: DataProxy): SheetReader => ({
  get rowCount() {
    return data.rows.len;
  },
  get colCount() {
    return data.cols.len;
  },
  getRow: (row) => data.rows.get(row),
  getCell: (row, column) => data.rows.getCell(row, column) ?? undefined,
  getRowHeight: (row) => data.rows.getHeight(row),
  isRowHidden: (row) => data.rows.isHide(row),
  iterateRange: (range, options) => data.rows.iterateRange(range, options),
  queryMerges: (range) => data.merges.query(range),
});
