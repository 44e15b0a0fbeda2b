import type { CellArea, CellNumberFormat, Rect, SheetCell } from '../../../contracts/sheet';
import { areaOf, cellKey, holdsCell, holdsRange, rectOf } from '../../../kernel/cells/addresses';
import { moveReferences, onlyMoved } from '../../../kernel/cells/references';
import { formatDate, readDate } from '../../../kernel/dates';
import { tidySum } from '../../../kernel/numbers';
import { copyText } from '../../../platform/clipboard';
import { readTable, writeTable } from '../clipboardText';
import type { CellPart } from '../contracts';
import { formatFilter } from '../formatFilter';
import { valueOfCell } from '../reader';
import type { DataProxy } from './DataProxy';
import { moveOfCells, rewriteFormulas, withOwnWarnings, withWarnings } from './follow';
import { addGroups, copiesOfGroups, dropGroups, followSettings } from './followSettings';
import { formulaOf, hasChosenType, syncFormulaDataType, syncFormulaDataTypesInRange } from './formulaTypes';
import { addMerges, dropMerges, isCovered } from './merges';
import { isOutside, isTooLarge, REFUSALS, type RefusalHandler } from './permissions';
import { adopter, cellsIn, moveToSheet } from './toOtherSheet';

const rowsOf = ({ sr, er }: Rect) => er - sr + 1;
const columnsOf = ({ sc, ec }: Rect) => ec - sc + 1;

/** The target, filled with whole copies of the source. */
function expandedPasteRange(source: Rect, target: Rect): Rect {
  const copies = (all: number, one: number) => Math.ceil(all / one) * one;
  return {
    ...target,
    er: target.sr + copies(rowsOf(target), rowsOf(source)) - 1,
    ec: target.sc + copies(columnsOf(target), columnsOf(source)) - 1,
  };
}

/** Where the copies begin, as the distance from the source. */
function* tiles(source: Rect, target: Rect): Iterable<[rows: number, columns: number]> {
  for (let row = target.sr; row <= target.er; row += rowsOf(source)) {
    for (let column = target.sc; column <= target.ec; column += columnsOf(source)) {
      yield [row - source.sr, column - source.sc];
    }
  }
}

const moveRange = ({ sr, sc, er, ec }: Rect, rows: number, columns: number): Rect => ({
  sr: sr + rows,
  sc: sc + columns,
  er: er + rows,
  ec: ec + columns,
});

function mayWrite(data: DataProxy, range: Rect, error?: RefusalHandler): boolean {
  const area = areaOf(range);
  const reason =
    (isTooLarge(data, area) && 'large') ||
    (isOutside(data, area) && 'outside') ||
    (!data.canWrite(area) && 'locked') ||
    (data.merges.isCut(range) && 'merged');
  if (reason) error?.(REFUSALS[reason]);
  return !reason;
}

/** Puts the copied or cut cells into the selection; false when there are none, or when they may not go there. */
export function paste(data: DataProxy, what: CellPart, error?: RefusalHandler): boolean {
  const { clipboard, selector } = data;
  const { range, sheet, isCut } = clipboard;
  if (!range || !sheet) return false;
  const source = isForm(data) ? oneCell(sheet, rectOf(range)) : rectOf(range);
  const target = rectOf(selector.range);
  const area = isCut
    ? moveRange(source, target.sr - source.sr, target.sc - source.sc)
    : expandedPasteRange(source, target);
  // The text of a single cell has room in a merged one.
  const isOneText = isForm(data) && rowsOf(area) === 1 && columnsOf(area) === 1;
  if (!mayWrite(data, isOneText ? data.merges.union(area) : area, error)) return false;
  if (isCut && !sheet.canWrite(range)) {
    error?.(REFUSALS.locked);
    return false;
  }
  const put = () =>
    data.changeData(() => {
      data.ensureSize(area.er + 1, area.ec + 1);
      if (isForm(data)) fillIn(data, sheet, source, area, isCut);
      else if (isCut) cutPaste(data, source, area);
      else copyPaste(data, sheet, source, target, what);
    });
  const change = isCut && sheet !== data && !isForm(data) ? () => moveToSheet(data, sheet, source, area) : put;
  if (data.spreadsheet?.history) data.spreadsheet.history.run(change);
  else change();
  if (isCut) clipboard.clear();
  selector.range = areaOf(data.merges.union(area));
  return true;
}

/** The first copy that reaches into the target, when the copies go on from the source in whole steps. */
const aligned = (source: Rect, target: Rect): Rect => {
  const start = (from: number, to: number, step: number) => from + Math.floor((to - from) / step) * step;
  return {
    ...target,
    sr: start(source.sr, target.sr, rowsOf(source)),
    sc: start(source.sc, target.sc, columnsOf(source)),
  };
};

/** The copied cells replace what they cover, and their formulas move along. With `autofill` they count on, too. */
function copyPaste(
  data: DataProxy,
  sheet: DataProxy,
  source: Rect,
  target: Rect,
  what: CellPart,
  autofill = false,
): void {
  const area = autofill ? target : expandedPasteRange(source, target);
  const places = [...tiles(source, autofill ? aligned(source, target) : target)];
  // All is read before anything is written, since source and target may overlap.
  const cells = cellsIn(sheet, source);
  const former = new Map(cellsIn(data, area).map(({ row, col, cell }) => [cellKey(row, col), cell]));
  const merges = sheet.merges.query(source).filter((merge) => holdsRange(source, merge));
  const groups = places.flatMap(([down, right]) =>
    copiesOfGroups(sheet.dataGroupConfig, onlyMoved(source, down, right)),
  );
  const adopt = adopter(data, sheet);
  if (what !== 'text') {
    dropMerges(data, area);
    for (const { row, col } of cellsIn(data, area)) data.clearCell(row, col, what);
  }
  for (const [down, right] of places) {
    for (const { row, col, cell } of cells) {
      const [ri, ci] = [row + down, col + right];
      if (!holdsCell(area, ri, ci) || (what === 'text' && isCovered(data, ri, ci))) continue;
      const next = autofill ? countOn(cell, down, right) : moveFormula(cell, down, right);
      const copy =
        sheet === data
          ? withOwnWarnings(next, [row, col], [ri, ci])
          : adopt(withWarnings(next, onlyMoved(source, down, right)));
      data.rows.setCell(ri, ci, withoutSpan(copy), what);
      if (what !== 'text') fitFormat(data, ri, ci);
      const isChosen = what === 'all' && hasChosenType(copy);
      if (what !== 'format' && copy.text !== undefined && !isChosen) {
        const previousCell = former.get(cellKey(ri, ci)) ?? {};
        syncFormulaDataType(data, ri, ci, copy.text, { previousCell, preserveUnknownType: what === 'all' });
      }
    }
  }
  if (what === 'text') return;
  const copies = places.flatMap(([down, right]) => merges.map((merge) => moveRange(merge, down, right)));
  addMerges(
    data,
    copies.filter((copy) => holdsRange(area, copy)),
  );
  if (what !== 'all' || autofill || groups.length === 0) return;
  dropGroups(data, area);
  addGroups(data, groups);
}

/** A copied formula reads the cells that lie as far from it as before. */
const moveFormula = (cell: SheetCell, down: number, right: number): SheetCell =>
  rewriteFormulas(cell, (formula) => moveReferences(formula, down, right));

/** A record of its own: what is known of a drawn cell hangs on it. */
function withoutSpan(cell: SheetCell): SheetCell {
  const { merge: _, rowSpan: __, colSpan: ___, ...rest } = cell;
  return rest;
}

/** A bound cell keeps of its number format what suits the type of its field. */
function fitFormat(data: DataProxy, ri: number, ci: number): void {
  const cell = data.getCell(ri, ci);
  const style = data.styles[cell?.styleRef ?? -1];
  if (!cell?.binding || typeof style?.format !== 'object') return;
  const type = cell.binding.fieldType ?? cell.dataType;
  const unfit = formatFilter.find((entry) => entry.type === type)?.rule ?? [];
  const format: CellNumberFormat = { ...style.format };
  for (const key of unfit) delete format[key];
  if (Object.keys(format).length === Object.keys(style.format).length) return;
  data.rows.getCellOrNew(ri, ci).styleRef = data.addStyle({ ...style, format });
}

/** Whoever fills in a form moves what was typed, never the look of the form or its locks. */
const isForm = (data: DataProxy) => data.settings.mode === 'edit';

/** Of a range that is one merged cell the first one, which has its text. */
function oneCell(data: DataProxy, range: Rect): Rect {
  const merge = data.merges.at(range.sr, range.sc);
  return merge && holdsRange(merge, range) ? { ...range, er: range.sr, ec: range.sc } : range;
}

function fillIn(data: DataProxy, sheet: DataProxy, source: Rect, area: Rect, isCut: boolean): void {
  const cells = cellsIn(sheet, source);
  if (isCut) {
    sheet.changeData(() => {
      for (const { row, col } of cells) sheet.clearCell(row, col, 'text');
    });
  }
  for (const [down, right] of tiles(source, area)) {
    for (const { row, col, cell } of cells) {
      const { text } = isCut ? cell : moveFormula(cell, down, right);
      if (!isCovered(data, row + down, col + right)) data.writeText(row + down, col + right, text);
    }
  }
}

/** Cut cells go to their new place with all that they have, and what names them follows. */
function cutPaste(data: DataProxy, source: Rect, area: Rect): void {
  const [down, right] = [area.sr - source.sr, area.sc - source.sc];
  if (down === 0 && right === 0) return;
  const cells = cellsIn(data, source);
  const merges = data.merges.query(source);
  dropMerges(data, source);
  dropMerges(data, area);
  for (const { row, col } of cells) data.rows.removeCell(row, col);
  for (const { row, col, cell } of cells) data.rows.setCell(row + down, col + right, cell);
  addMerges(
    data,
    merges.map((merge) => moveRange(merge, down, right)),
  );
  const move = moveOfCells(source, down, right);
  data.changes.move(move);
  followSettings(data, move.there);
  syncFormulaDataTypesInRange(data, areaOf(area));
}

/** Goes on with the selected cells into the cells beside them. */
export function autofill(data: DataProxy, target: CellArea, error?: RefusalHandler): boolean {
  const area = rectOf(target);
  if (!mayWrite(data, area, error)) return false;
  data.changeData(() => {
    data.ensureSize(area.er + 1, area.ec + 1);
    copyPaste(data, data, rectOf(data.selector.range), area, isForm(data) ? 'text' : 'all', true);
  });
  return true;
}

const LAST_NUMBER = /(?<![\d.])\d*\.?\d+$/;
const DAY = /^\d{4}([-/.])\d{1,2}\1\d{1,2}$/;

/** The cell that stands some rows and columns further in the series that a cell begins. */
function countOn(cell: SheetCell, down: number, right: number): SheetCell {
  const { text } = cell;
  const steps = down + right;
  if (typeof text === 'number') return { ...cell, text: tidySum(text + steps) };
  if (typeof text !== 'string' || text === '') return cell;
  if (formulaOf(text)) return moveFormula(cell, down, right);
  const separator = DAY.exec(text)?.[1];
  const day = separator && readDate(text)?.date;
  if (day) {
    day.setDate(day.getDate() + steps);
    return { ...cell, text: formatDate(day, ['yyyy', 'MM', 'dd'].join(separator)) };
  }
  return { ...cell, text: text.replace(LAST_NUMBER, (digits) => countDigits(digits, steps)) };
}

/** "009" goes on with "010", and "1.5" with "2.5". */
function countDigits(digits: string, steps: number): string {
  const [whole = '', decimals = ''] = digits.split('.');
  const text = tidySum(Number(digits) + steps).toFixed(decimals.length);
  return /^0\d/.test(whole) ? text.padStart(digits.length, '0') : text;
}

/** Writes text of other programs from the selected cell on; false when it may not go there. */
export function pasteFromText(data: DataProxy, text: string, error?: RefusalHandler): boolean {
  const lines = readTable(text);
  const { sri, sci } = data.selector.range;
  const width = lines.reduce((most, fields) => Math.max(most, fields.length), 0);
  const area = { sr: sri, sc: sci, er: sri + lines.length - 1, ec: sci + width - 1 };
  const isOneCell = lines.length === 1 && width === 1;
  if (isOneCell ? !mayWrite(data, rectOf(data.selector.range), error) : !mayWrite(data, area, error)) return false;
  data.changeData(() => {
    data.ensureSize(area.er + 1, area.ec + 1);
    for (const [line, fields] of lines.entries()) {
      for (const [place, field] of fields.entries()) {
        const [ri, ci] = [area.sr + line, area.sc + place];
        if (!isCovered(data, ri, ci)) data.writeText(ri, ci, field);
      }
    }
  });
  data.selector.range = areaOf(data.merges.union(area));
  return true;
}

/** The selected cells as text. Outside the designer a formula gives its value, since its cells stay behind. */
export function selectionAsText(data: DataProxy, read: typeof valueOfCell = valueOfCell): string {
  const { sri, sci, eri, eci } = data.selector.range;
  const isDesign = data.spreadsheet ? data.spreadsheet.sheetType === 'design' : data.settings.mode === 'design';
  const lines = Array.from({ length: eri - sri + 1 }, () => new Array<string>(eci - sci + 1).fill(''));
  for (const { cells } of data.rows.iterateRange(data.selector.range)) {
    for (const { row, col, cell } of cells) {
      const value = isDesign ? cell.text : read(data, cell, row, col);
      lines[row - sri]![col - sci] = String(value ?? '');
    }
  }
  return writeTable(lines);
}

export async function copyToSystemClipboard(data: DataProxy): Promise<void> {
  const text = selectionAsText(data);
  try {
    await copyText(text);
  } catch (error) {
    console.error('text copy to the system clipboard error  ', text, error);
  }
}
