import { fitForReading, fitRows } from '../cells/fitRows';
import type { DataProxy } from '../model/DataProxy';
import type { Sheet } from './Sheet';

/** Gives a row or column another size; when it is one of several selected ones, all of these. */
export function resizeLine(sheet: Sheet, isColumn: boolean, index: number, size: number): void {
  if (isColumn && sheet.rules.columnResized?.(index, size)) return;
  const { data } = sheet;
  const { sri, sci, eri, eci } = data.selector.range;
  const [first, last] = isColumn ? [sci, eci] : [sri, eri];
  const isOfMany = last > first && index >= first && index <= last;
  setSizes(data, isColumn, isOfMany ? [first, last] : [index, index], size);
  if (isColumn) fitForReading(data);
  sheet.sheetReset();
}

export function setSizes(data: DataProxy, isColumn: boolean, [first, last]: [number, number], size: number): void {
  data.changeData(() => {
    for (let index = first; index <= last; index++) {
      if (isColumn) {
        data.cols.setWidth(index, size);
        continue;
      }
      data.rows.setHeight(index, size);
      delete data.rows.getOrNew(index).auto;
    }
  });
}

/** Makes rows as high as their content, and notes that their author wants them so. */
export function fitHeights(data: DataProxy, [first, last]: [number, number]): void {
  data.changeData(() => {
    fitRows(data, first, last);
    // No template has the rows of a large report, which would have to be stored for it.
    if (data.rowProvider) return;
    for (let index = first; index <= last; index++) {
      if (!data.rows.get(index)?.auto) data.rows.getOrNew(index).auto = true;
    }
  });
}
