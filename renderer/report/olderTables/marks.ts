import type { CellArea, SheetCell } from '../../contracts/sheet';
import type { TableModel } from '../../dashboard/table/model/contracts';
import { recordOf } from '../../kernel/records';
import type { DataProxy } from '../grid/model/DataProxy';

/** A value of a field, by the id of that. */
export interface MarkedValue {
  name: string;
  value: unknown;
}

/** Saved cells may tell; a sum that says the same as a dimension isn't meant. */
const isOfDimension = ({ bindObj }: SheetCell) => Number(recordOf(bindObj).AxisType ?? 1) === 1;

/** From each cell with the value on to the end of its rows. `model`: what the sheet shows, where we have made it. */
export function findValue(data: DataProxy, target: MarkedValue | undefined, model?: TableModel): CellArea[] {
  const { name, value } = recordOf(target);
  if (name === undefined) return [];
  const text = String(value ?? '');
  const eci = data.cols.len - 1;
  if (model) {
    const { columns, rows, headerRows, source } = model;
    const column = columns.find(({ key, field }) => key === name || field?.uuid === name);
    return rows.flatMap(({ position }, place) => {
      const isMeant = column && position < source.rowCount && source.text(position, column.index) === text;
      const row = headerRows.length + place;
      return isMeant ? [{ sri: row, eri: row, sci: column.index, eci }] : [];
    });
  }
  return [...data.rows.iterateRange({ sri: 0, sci: 0, eri: data.rows.len - 1, eci })].flatMap(({ cells }) =>
    cells.flatMap(({ row, col, cell }) =>
      cell.bindObj?.value === name && isOfDimension(cell) && String(cell.text ?? '') === text
        ? [{ sri: row, eri: row + (cell.merge?.[0] ?? 0), sci: col, eci }]
        : [],
    ),
  );
}
