import type { BorderSide, CellStyle, SheetCell, SheetRecord } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import { formatDate } from '../../../kernel/dates';
import { trimWorkbook } from '../../../platform/trimWorkbook';
import { newWorkbook } from '../../../platform/workbook';
import { present } from '../../engine/read/styles';
import { loadXML, removeRedundant } from './read';
import { POINTS_PER_PIXEL, pixelsOfCharacters } from './styles';

type Book = Awaited<ReturnType<typeof newWorkbook>>;
type Cell = ReturnType<ReturnType<Book['worksheets'][number]['getRow']>['getCell']>;

type CellValue = Cell['value'];

interface FileColour {
  argb?: string;
  theme?: number;
  tint?: number;
}

/** Themes list dark before light, cells count light before dark. */
const THEME_ORDER = [1, 0, 3, 2];
const LINES = new Set(['thin', 'medium', 'thick', 'dashed', 'dotted', 'double']);

const tinted = (hex: string, tint = 0) =>
  hex.replaceAll(/../g, (pair) => {
    const part = Number.parseInt(pair, 16);
    const next = tint < 0 ? part * (1 + tint) : part + (255 - part) * tint;
    return Math.round(next).toString(16).padStart(2, '0');
  });

function colourReader(theme: readonly string[]) {
  return (colour: unknown): string | undefined => {
    const { argb, theme: place, tint } = (colour ?? {}) as FileColour;
    const hex = argb?.slice(-6) ?? (place === undefined ? undefined : theme[THEME_ORDER[place] ?? place]);
    return hex && /^[\da-f]{6}$/i.test(hex) ? `#${tinted(hex, tint)}` : undefined;
  };
}

function styleReader(theme: readonly string[]) {
  const read = colourReader(theme);
  return ({ font, fill, border, alignment }: Pick<Cell, 'font' | 'fill' | 'border' | 'alignment'>): CellStyle => {
    const sides = (['top', 'right', 'bottom', 'left'] as const).flatMap((name) => {
      const side = border?.[name];
      if (!side?.style) return [];
      const style = (LINES.has(side.style) ? side.style : 'thin') as BorderSide[0];
      return [[name, [style, read(side.color) ?? '#000000']] as const];
    });
    const { name, size, bold, italic } = font ?? {};
    const { horizontal, vertical, wrapText } = alignment ?? {};
    return present({
      font: present({ name, size, bold: bold || undefined, italic: italic || undefined }),
      color: read(font?.color),
      underline: Boolean(font?.underline) || undefined,
      strike: font?.strike || undefined,
      bgcolor: fill?.type === 'pattern' && fill.pattern === 'solid' ? read(fill.fgColor) : undefined,
      align: (['left', 'center', 'right'] as const).find((side) => side === horizontal),
      valign: (['top', 'middle', 'bottom'] as const).find((side) => side === vertical) ?? 'bottom',
      textwrap: wrapText || undefined,
      border: sides.length > 0 ? Object.fromEntries(sides) : undefined,
    });
  };
}

function textOf(value: CellValue): SheetCell['text'] {
  if (value === null || value === undefined) return undefined;
  if (value instanceof Date) {
    // Files have no time zone.
    const date = new Date(value.getTime() + value.getTimezoneOffset() * 60_000);
    return formatDate(date, value.getTime() % 86_400_000 === 0 ? 'yyyy-MM-dd' : 'yyyy-MM-dd HH:mm:ss');
  }
  if (typeof value !== 'object') return value;
  if ('richText' in value) return value.richText.map(({ text }) => text).join('');
  if ('error' in value) return String(value.error);
  return 'text' in value ? textOf(value.text as CellValue) : undefined;
}

/** The sheets of a workbook file with their texts, formulas, looks, merges and sizes. */
export async function openWorkbook(file: Blob): Promise<SheetRecord[]> {
  const book = await newWorkbook();
  await book.xlsx.load(trimWorkbook(new Uint8Array(await file.arrayBuffer())).buffer);
  const themes = Object.values((book.model as { themes?: Record<string, string> }).themes ?? {});
  const readStyle = styleReader(loadXML(String(themes[0] ?? '')));
  const sheets = book.worksheets.map((sheet): SheetRecord => {
    const styles: CellStyle[] = [];
    const places = new Map<string, number>();
    const styleRefOf = (cell: Cell): number => {
      const style = readStyle(cell);
      const key = JSON.stringify(style);
      if (!places.has(key)) places.set(key, styles.push(style) - 1);
      return places.get(key)!;
    };
    const rows: SheetRecord['rows'] = { len: sheet.rowCount };
    sheet.eachRow({ includeEmpty: false }, (row, number) => {
      const cells: Record<number, SheetCell> = {};
      row.eachCell({ includeEmpty: true }, (cell, column) => {
        // A merged cell says the same as the first one.
        if (cell.isMerged && cell.master !== cell) return;
        const text = cell.formula ? `=${cell.formula}` : textOf(cell.value);
        cells[column - 1] = { ...(text !== undefined && { text }), styleRef: styleRefOf(cell) };
      });
      const height = row.height ? Math.round(row.height / POINTS_PER_PIXEL) : undefined;
      rows[number - 1] = { cells, ...present({ height, hide: row.hidden || undefined }) };
    });
    const { columnCount } = sheet; // it looks through all rows
    const cols: SheetRecord['cols'] = { len: Math.max(columnCount, 26) };
    for (let column = 1; column <= columnCount; column++) {
      const { width, hidden } = sheet.getColumn(column);
      if (width || hidden) {
        cols[column - 1] = present({ width: width ? pixelsOfCharacters(width) : undefined, hide: hidden || undefined });
      }
    }
    const view = sheet.views?.[0];
    const frozen = view?.state === 'frozen' ? cellName(view.ySplit ?? 0, view.xSplit ?? 0) : 'A1';
    return { name: sheet.name, styles, merges: (sheet.model.merges ?? []) as string[], rows, cols, freeze: frozen };
  });
  return removeRedundant(sheets);
}
