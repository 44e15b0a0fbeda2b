import type { CellArea, CellStyle, SheetCell } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import { isRecord } from '../../../kernel/records';
import { type BorderChoice, setBorders } from './borders';
import type { DataProxy } from './DataProxy';
import { mergeSelection, unmergeSelection } from './merges';
import { isTooLarge } from './permissions';

const FONT = /^font-(bold|italic|name|size)$/;
const STYLE_KEYS = new Set([
  'format',
  'strike',
  'textwrap',
  'underline',
  'align',
  'valign',
  'color',
  'bgcolor',
  'indent',
  'indentIsAdd',
]);

export function eachCell({ sri, sci, eri, eci }: CellArea, visit: (ri: number, ci: number) => void): void {
  for (let ri = sri; ri <= eri; ri++) for (let ci = sci; ci <= eci; ci++) visit(ri, ci);
}

/** The places of styles after a change, by those before it: most cells of an area share a few. */
export type EditedStyles = Map<number | undefined, number>;

/** Gives all cells of an area a changed copy of their style. */
export function restyle(
  data: DataProxy,
  area: CellArea,
  edit: (style: CellStyle) => CellStyle,
  edited: EditedStyles = new Map(),
): void {
  eachCell(area, (ri, ci) => {
    const cell = data.rows.getCellOrNew(ri, ci);
    let styleRef = edited.get(cell.styleRef);
    if (styleRef === undefined) {
      styleRef = data.addStyle(edit(data.styles[cell.styleRef ?? -1] ?? {}));
      edited.set(cell.styleRef, styleRef);
    }
    cell.styleRef = styleRef;
  });
}

/** One choice of the toolbar or the menu, for all selected cells. */
export function setSelectedCellAttr(data: DataProxy, property: string, value: unknown): void {
  const { range } = data.selector;
  if (isTooLarge(data, range) || !data.canWrite(range)) return;
  const font = FONT.exec(property)?.[1];
  data.changeData(() => {
    if (property === 'merge') {
      if (value) mergeSelection(data);
      else unmergeSelection(data);
    } else if (property === 'border') {
      if (isRecord(value)) setBorders(data, range, value as unknown as BorderChoice);
    } else if (property === 'formula') {
      writeTotals(data, String(value));
    } else if (font) {
      restyle(data, range, (style) => ({ ...style, font: { ...style.font, [font]: value } }));
    } else if (STYLE_KEYS.has(property)) {
      restyle(data, range, (style) => ({ ...style, [property]: value }));
    } else {
      eachCell(range, (ri, ci) => data.setCellConfig(ri, ci, { [property]: value } as Partial<SheetCell>));
    }
  });
}

/** Totals of the selected columns below them, of a selected row behind it, or an empty call in a single cell. */
function writeTotals(data: DataProxy, name: string): void {
  const { range, ri, ci, multiple } = data.selector;
  const { sri, sci, eri, eci } = range;
  const total = (row: number, column: number, first = '', last = '') => {
    data.ensureSize(row + 1, column + 1);
    data.rows.setCellText(row, column, `=${name}(${first && `${first}:${last}`})`);
  };
  if (!multiple) total(ri, ci);
  else if (eri === sri) total(ri, eci + 1, cellName(ri, sci), cellName(ri, eci));
  else
    for (let column = sci; column <= eci; column++)
      total(eri + 1, column, cellName(sri, column), cellName(eri, column));
}
