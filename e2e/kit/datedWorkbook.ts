import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { utils, write } from 'xlsx';

/** The value of a cell, a text where some programs write one for a day, and how the cell shows it. */
type DatedCell = readonly [value: number | string, format: string, ...unknown[]];

/** A workbook with these cells below each other, and a title above them. */
export function datedWorkbook(cells: readonly DatedCell[], date1904 = false): Uint8Array<ArrayBuffer> {
  const sheet = utils.aoa_to_sheet([['日期'], ...cells.map(([, z], place) => [{ t: 'n', v: place, z }])]);
  const workbook = { SheetNames: ['a'], Sheets: { a: sheet }, Workbook: { WBProps: { date1904 } } };
  const files = unzipSync(new Uint8Array(write(workbook, { type: 'array' })));
  const path = 'xl/worksheets/sheet1.xml';
  const xml = strFromU8(files[path]!).replace(/(<c r="A\d+"[^>]*?)(?: t="n")?><v>(\d+)<\/v>/g, (cell, start, place) => {
    if (cell.includes('t="s')) return cell;
    const [value] = cells[Number(place)]!;
    return `${start}${typeof value === 'string' ? ' t="d"' : ''}><v>${value}</v>`;
  });
  return zipSync({ ...files, [path]: strToU8(xml) }) as Uint8Array<ArrayBuffer>;
}

/** What such cells say, in each of the two ways in which workbooks count days. */
export const DATED_CELLS: readonly (readonly [
  value: number | string,
  format: string,
  shown: string,
  from1904?: string,
])[] = [
  ['2026-03-15', 'yyyy-mm-dd', '2026-03-15'],
  ['2026-03-15', 'General', '2026-03-15'],
  ['2026-03-15T08:30:00', 'yyyy-mm-dd hh:mm', '2026-03-15 08:30:00'],
  ['2026-03-29T01:30:00.000Z', 'General', '2026-03-29 01:30:00'], // not in London
  ['2026-03-08T02:30:00+08:00', 'yyyy-mm-dd hh:mm', '2026-03-08 02:30:00'], // not in New York
  ['08:30:00', 'h:mm', '08:30:00'],
  ['1900-01-01', 'yyyy-mm-dd', '1900-01-01'],
  ['1900-03-01', 'yyyy-mm-dd', '1900-03-01'],
  ['1850-01-01', 'yyyy-mm-dd', '1850-01-01'],
  [46096, 'yyyy"年"m"月"d"日"', '2026-03-15', '2030-03-16'],
  [46096 + 30_601 / 86_400, 'yyyy-mm-dd hh:mm', '2026-03-15 08:30:01', '2030-03-16 08:30:01'],
  [59, 'yyyy-mm-dd', '1900-02-28', '1904-02-29'],
  [0.375, 'h:mm', '09:00:00'],
];

export const shownDates = (date1904 = false) =>
  DATED_CELLS.map(([, , shown, from1904 = shown]) => (date1904 ? from1904 : shown));

/** As some programs write it into files that they call ".xls". */
export const writtenWorkbook = (day: string) =>
  new TextEncoder().encode(`<?xml version="1.0"?>
<Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet" xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">
  <ExcelWorkbook xmlns="urn:schemas-microsoft-com:office:excel"><Date1904/></ExcelWorkbook>
  <Worksheet ss:Name="a"><Table>
    <Row><Cell><Data ss:Type="String">日期</Data></Cell></Row>
    <Row><Cell><Data ss:Type="DateTime">${day}T00:00:00.000</Data></Cell></Row>
  </Table></Worksheet>
</Workbook>`);
