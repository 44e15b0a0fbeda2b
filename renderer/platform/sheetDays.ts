import type { SSF, WorkBook, WorkSheet } from 'xlsx';

const two = (value: number) => String(Math.floor(value)).padStart(2, '0');

/** Days are numbers in a workbook, and only their format tells: they become texts. Some workbooks count them from 1904. */
export function writeDays(sheet: WorkSheet, workbook: WorkBook, format: typeof SSF): void {
  const { date1904 } = workbook.Workbook?.WBProps ?? {};
  for (const cell of Object.values(sheet) as { t?: string; v?: unknown; z?: string }[]) {
    if (cell?.t !== 'n' || typeof cell.v !== 'number' || !cell.z || !format.is_date(cell.z)) continue;
    const { y, m, d, H, M, S } = format.parse_date_code(cell.v, { date1904 });
    const time = `${two(H)}:${two(M)}:${two(S)}`;
    const isTimeOnly = cell.v >= 0 && cell.v < 1;
    const day = `${y}-${two(m)}-${two(d)}`;
    Object.assign(cell, { t: 's', v: isTimeOnly ? time : H || M || S ? `${day} ${time}` : day });
  }
}
