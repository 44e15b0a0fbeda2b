import { downloadBlob } from '../../../platform/download';

/** A cell that holds a separator, a quote or a line break stands in quotes. */
export function escapeCsvContent(cell: unknown): string {
  const text = cell === null || cell === undefined ? '' : String(cell);
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export function csvText(header: readonly unknown[], rows: readonly (readonly unknown[])[]): string {
  const line = (cells: readonly unknown[]) => cells.map(escapeCsvContent).join(',');
  // The mark at the start tells spreadsheet programs that the text is UTF-8.
  return `\ufeff${line(header)}\n${rows.map(line).join('\n')}`;
}

export const downloadCsv = (text: string, filename: string): void =>
  downloadBlob(new Blob([text], { type: 'text/csv;charset=utf-8' }), filename);
