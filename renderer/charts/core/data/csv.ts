import { csvLiteral } from '../../../kernel/csvLiteral';
import { downloadBlob } from '../../../platform/download';

/** What spreadsheet programs run as a formula. Numbers with a sign, a unit or a currency are none. */
const FORMULA = /^(?:[=@].|[+-].*[(|!])/s;

/** A cell that holds a separator, a quote or a line break stands in quotes. No text of the data runs as a formula. */
export function escapeCsvContent(cell: unknown): string {
  const shown = cell === null || cell === undefined ? '' : String(cell);
  const text = FORMULA.test(shown) ? csvLiteral(shown) : shown;
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export function csvText(header: readonly unknown[], rows: readonly (readonly unknown[])[]): string {
  const line = (cells: readonly unknown[]) => cells.map(escapeCsvContent).join(',');
  // The mark at the start tells spreadsheet programs that the text is UTF-8.
  return `\ufeff${line(header)}\n${rows.map(line).join('\n')}`;
}

export const downloadCsv = (text: string, filename: string): void =>
  downloadBlob(new Blob([text], { type: 'text/csv;charset=utf-8' }), filename);
