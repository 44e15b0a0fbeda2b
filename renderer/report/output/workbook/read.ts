/** Steps for whoever reads a spreadsheet file into a template. */
import type { CellStyle, RowRecord, SheetCell, SheetRecord } from '../../../contracts/sheet';

/** The colours of a file's theme, in the order in which its cells name them. None for a text that nobody can read. */
export function loadXML(theme: string): string[] {
  const scheme = new DOMParser().parseFromString(theme, 'text/xml').getElementsByTagName('a:clrScheme')[0];
  if (!scheme) return [];
  const system = [...scheme.getElementsByTagName('a:sysClr')].map((colour) => colour.getAttribute('lastClr'));
  const others = [...scheme.getElementsByTagName('a:srgbClr')]
    .filter(({ parentElement }) => !/link/i.test(parentElement?.nodeName ?? ''))
    .map((colour) => colour.getAttribute('val'));
  return [...system, ...others].flatMap((colour) => colour ?? []);
}

const LEAST_ROWS = 200;

/** Files count thousands of rows in which nothing stands: a sheet ends behind the last cell that shows anything. */
export function removeRedundant(sheets: readonly SheetRecord[]): SheetRecord[] {
  return sheets.map((sheet) => {
    const isUsed = ({ text, styleRef }: SheetCell) =>
      (text !== undefined && text !== null && text !== '') ||
      Boolean((sheet.styles[styleRef ?? -1] as CellStyle | undefined)?.bgcolor);
    let [lastRow, lastColumn] = [0, 0];
    const rows = Object.entries(sheet.rows).filter((entry): entry is [string, RowRecord] => entry[0] !== 'len');
    for (const [row, { cells }] of rows) {
      for (const [column, cell] of Object.entries(cells ?? {})) {
        if (!isUsed(cell)) continue;
        lastRow = Math.max(lastRow, Number(row));
        lastColumn = Math.max(lastColumn, Number(column));
      }
    }
    const kept: SheetRecord['rows'] = { len: Math.max(lastRow + 1, LEAST_ROWS) };
    for (const [row, record] of rows) {
      if (Number(row) > lastRow) continue;
      const cells = Object.entries(record.cells ?? {}).filter(([column]) => Number(column) <= lastColumn);
      kept[Number(row)] = { ...record, cells: Object.fromEntries(cells) };
    }
    return { ...sheet, rows: kept };
  });
}
