import type { CellStyle, SheetCell } from '../../../contracts/sheet';
import { serialOf } from '../../formula/serials';
import { getCellFieldType, shownText } from '../../grid/cells/cellText';
import type { TemplateValues } from '../../grid/cells/templates';
import { isHtml } from '../../grid/draw/html';
import type { DataProxy } from '../../grid/model/DataProxy';
import { formulaOf } from '../../grid/model/formulaTypes';
import { dateCell, numberCell } from './numberFormats';
import { htmlToExcelRichText, type RichTextRun } from './richText';
import { fontOf } from './styles';

/** What a file has in a cell, and the code by which it shows there. */
export interface FileCell {
  value: number | string | boolean | null | { richText: RichTextRun[] };
  numFmt?: string;
}

const CHECK_BOX = 1;

/** A numeric text as it was typed: 007 and the digits of a card are no numbers. */
const NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/;

const isEmpty = (text: unknown) => text === undefined || text === null || text === '';

/** A number among texts is written as it is. */
const ofTexts = (format: CellStyle['format']): CellStyle['format'] =>
  typeof format === 'object' ? { ...format, quantile: 0, multiplying: 0, decimal: 0, minus: 0 } : format;

/** A cell without its formula and its picture. */
export function fileCell(
  data: DataProxy,
  cell: SheetCell,
  ri: number,
  ci: number,
  templates: () => TemplateValues,
): FileCell {
  if (cell.controlType === CHECK_BOX) return { value: cell.isChecked ? '☑' : '☐' };
  if (cell.controlType) return { value: cell.btnText ?? null };
  const style: CellStyle = data.styles[cell.styleRef ?? -1] ?? {};
  const { format } = style;
  if (isEmpty(cell.text) && !(typeof format === 'object' && format.replaceNullText)) return { value: null };
  const { text, value } = shownText(data, cell, ri, ci, format, templates);
  if (isHtml(text)) return { value: { richText: htmlToExcelRichText(text, fontOf(style)) } };
  const kind = getCellFieldType(cell);
  // What a formula gives as a day is a number to a program that computes it anew.
  const isComputedDay =
    typeof value === 'string' && formulaOf(cell.text) !== undefined && serialOf(value) !== undefined;
  const isDate = kind === 'date' || isComputedDay || (typeof format === 'object' && Boolean(format.date));
  const isNumber = typeof value === 'number' || (kind !== 'text' && typeof value === 'string' && NUMBER.test(value));
  return (
    (isDate && dateCell(value, format)) ||
    (isNumber && numberCell(Number(value), kind === 'text' ? ofTexts(format) : format)) || {
      value: typeof value === 'boolean' ? value : text || null,
    }
  );
}
