/*
 * Decides for a formula cell whether a file gets the formula, a list formula or only a value.
 * fateOf computes the formula once more over a FileSheet, whose cells hold what the given read
 * returns for the file, using the operators and functions of language instead of those of reports.
 * isSame then compares the outcome with what is written to the cell. isSpread is shared by the
 * whole module: fateOf clears it before an evaluation and reads it right after, so evaluations
 * must stay synchronous and must not overlap.
 */
import type { CellBatch, CellValue, SheetCell, SheetReader, Walk } from '../../../contracts/sheet';
import { add, roundTo } from '../../../kernel/numbers';
import type { FormulaSheet, FormulaWorkbook } from '../../formula/contracts';
import type { Language } from '../../formula/evaluate/compile';
import { valueOfFormula } from '../../formula/evaluate/evaluate';
import { compare, type Operators } from '../../formula/evaluate/operators';
import { findFunction } from '../../formula/library';
import type { LibraryFunction } from '../../formula/library/adapter';
import { functionTable } from '../../formula/library/functionTable';
import { texts } from '../../formula/library/texts';
import { flat, overLists } from '../../formula/lists';
import { serialOf } from '../../formula/serials';
import { REPORT } from '../../formula/syntax';
import { errors, isList, toNumber, toText, type Value } from '../../formula/values';
import type { DataProxy } from '../../grid/model/DataProxy';
import { formulaOf } from '../../grid/model/formulaTypes';
import { createSheetConsumerView } from '../../grid/reader';
import type { FileCell } from './cellValue';

/**
 * How other programs compute the formulas of a file, as far as reports do it in another way: days are numbers there, a
 * text in a cell is never one, nothing is divided by 0, and lists are computed one by one only where the file says so.
 */

/** Stands before texts that reports would read as something else. */
const MARK = '\u2060';
const WORD = /^\p{L}/u;
const FLAG = /^(?:true|false|null)$/i;
/**
 * "Total" stays as it is, while "12", "true" and an empty text get MARK in front and so remain
 * texts during the evaluation. Whatever reads or compares such a text has to take the mark off
 * again with unmarked.
 */
const marked = (text: string) => (WORD.test(text) && !FLAG.test(text) ? text : MARK + text);
const unmarked = <Kind>(value: Kind) => (typeof value === 'string' ? value.replaceAll(MARK, '') : value);

function readFileCell({ value }: FileCell): CellValue {
  // Rich text counts as the joined text of its runs. The second check lets null through, whose
  // typeof is 'object' too.
  if (typeof value === 'object' && value) return marked(value.richText.map(({ text }) => text).join(''));
  return typeof value === 'string' ? marked(value) : value;
}

/** Whether a list was computed one by one since somebody has asked. */
let isSpread = false;

/** A list of one value is that value. */
const alone = (value: Value): Value => (isList(value) && flat(value).length === 1 ? flat(value)[0] : value);

/**
 * Wraps an operator for two values so that it also takes lists. Lists of one value are unwrapped
 * first and don't count as spread; an error on the left wins over one on the right, and operate
 * sees neither. Only a list that is still left sets isSpread.
 */
const eachPair =
  (operate: (left: Value, right: Value) => Value) =>
  (...values: [left: Value, right: Value]): Value => {
    const pair = values.map(alone) as typeof values;
    const one = (left: Value, right: Value) =>
      left instanceof Error ? left : right instanceof Error ? right : operate(left, right);
    if (!pair.some(isList)) return one(...pair);
    isSpread = true;
    return overLists(one as LibraryFunction, pair);
  };

/**
 * An empty text, with or without its mark, is an error in arithmetic and not 0. Other texts lose
 * the mark before toNumber, so a cell with the text "12" is converted from "12".
 */
const amountOf = (value: Value) => (value === MARK || value === '' ? errors.value : toNumber(unmarked(value)));

const arithmetic = (compute: (left: number, right: number) => number) =>
  eachPair((left, right) => {
    const [one, other] = [amountOf(left), amountOf(right)];
    if (one instanceof Error) return one;
    if (other instanceof Error) return other;
    const result = compute(one, other);
    // 5 / 0 gives Infinity and 0 / 0 gives NaN in JavaScript, and both become the error here.
    return Number.isFinite(result) ? result : errors.div0;
  });

/** Any text is more than any number. */
const comparison = (holds: (order: number) => boolean) =>
  eachPair((left, right) => {
    const [isText, isOtherText] = [typeof left === 'string', typeof right === 'string'];
    // Only a text beside a number skips compare: a cell with the text "12" against 500 has the
    // order 1, so ">" holds, and with the sides swapped the order is -1.
    const isMixed = isText ? typeof right === 'number' : isOtherText && typeof left === 'number';
    return holds(isMixed ? (isText ? 1 : -1) : compare(left, right));
  });

const operators: Operators = {
  '+': arithmetic(add),
  '-': arithmetic((left, right) => add(left, -right)),
  '*': arithmetic((left, right) => left * right),
  '/': arithmetic((left, right) => left / right),
  '^': arithmetic((left, right) => left ** right),
  '&': eachPair((left, right) => `${toText(left)}${toText(right)}`),
  '=': comparison((order) => order === 0),
  '<>': comparison((order) => order !== 0),
  '<': comparison((order) => order < 0),
  '>': comparison((order) => order > 0),
  '<=': comparison((order) => order <= 0),
  '>=': comparison((order) => order >= 0),
};

function functionOf(name: string): LibraryFunction | undefined {
  const compute = findFunction(name);
  if (!compute) return undefined;
  const isOfTexts = Object.hasOwn(texts, name);
  const givesDay = Object.hasOwn(functionTable, name) && functionTable[name]![0] === 'date';
  return (...args) => {
    const result = compute(...(isOfTexts ? args.map(unmarked) : args));
    // A list that goes in and comes out again was computed one by one; a function that sums a list
    // up to one value leaves the flag alone. The assignment keeps a true from an earlier step of
    // the same formula.
    isSpread ||= isList(result) && args.some(isList);
    // The average of nothing is 0 in reports.
    if (result === 0 && name.includes('AVERAGE')) return errors.div0;
    // A day comes back as a text and becomes its serial number, so that further arithmetic works
    // on a number. A text that serialOf can't turn into one stays.
    return givesDay && typeof result === 'string' ? (serialOf(result) ?? result) : result;
  };
}

const language: Language = { dialect: REPORT, operators, functionOf };

type ReadCell = (data: DataProxy, cell: SheetCell, row: number, column: number) => FileCell;

/** A sheet with what the file has in its cells. */
class FileSheet implements FormulaSheet {
  readonly name: string;
  readonly reader: Pick<SheetReader, 'rowCount' | 'colCount' | 'getCell' | 'iterateRange'>;

  constructor(
    readonly data: DataProxy,
    readonly spreadsheet: FormulaWorkbook,
    read: ReadCell,
  ) {
    this.name = data.name;
    const own = createSheetConsumerView(data);
    // Gives a cell as the evaluation sees it. If the file holds a number for a formula, the
    // formula is computed from the report's own data: 1/3 then goes on as 0.3333333333333333 and
    // not as 0.333333. Any result but a number falls back to the file's value.
    const textOf = (cell: SheetCell, row: number, column: number): SheetCell => {
      const text = readFileCell(read(data, cell, row, column));
      // The file shows six decimals of a result, and computes with all.
      const result = typeof text === 'number' && formulaOf(cell.text) ? valueOfFormula(data, cell, row, column) : text;
      return { text: typeof result === 'number' ? result : text };
    };
    function* iterateRange(range: Parameters<SheetReader['iterateRange']>[0], walk?: Walk): Iterable<CellBatch> {
      for (const batch of own.iterateRange(range, walk)) {
        const cells = batch.cells.map(({ row, col, cell }) => ({ row, col, cell: textOf(cell, row, col) }));
        yield { ...batch, cells };
      }
    }
    const { rowCount, colCount } = own;
    const getCell = (row: number, column: number) => {
      const cell = own.getCell(row, column);
      return cell && textOf(cell, row, column);
    };
    this.reader = { rowCount, colCount, getCell, iterateRange };
  }

  getCellTextOrDefault(): string {
    return '';
  }
}

/** What becomes of a formula in the file. */
export type Fate = 'formula' | 'list formula' | 'value';

/** Tells which formulas give the same in other programs. */
export class OtherPrograms {
  private readonly sheets = new Map<DataProxy, FileSheet>();

  constructor(private readonly read: ReadCell) {}

  /**
   * Wraps a sheet once and keeps it for later formulas. Other sheets are wrapped only when a
   * formula asks for them by name, so sheets that refer to each other don't recurse here.
   */
  private sheetOf(data: DataProxy): FileSheet {
    const known = this.sheets.get(data);
    if (known) return known;
    const book = data.spreadsheet;
    const find = (name: string) => book?.getSheetByName(name);
    const spreadsheet: FormulaWorkbook = {
      datas: [],
      formulaLanguage: language,
      getSheetByName: (name) => {
        const found = find(name);
        return found && this.sheetOf(found);
      },
      getSheetIndexByName: () => -1,
    };
    const sheet = new FileSheet(data, spreadsheet, this.read);
    this.sheets.set(data, sheet);
    return sheet;
  }

  fateOf(data: DataProxy, cell: SheetCell, row: number, column: number, written: FileCell): Fate {
    isSpread = false;
    const { cacheResult: _, ...own } = cell;
    const found = unmarked(valueOfFormula(this.sheetOf(data), own, row, column));
    // Both sides lose their marks first, since a written "#DIV/0!" starts with no letter and got
    // one in readFileCell.
    if (!isSame(found, unmarked(readFileCell(written)))) return 'value';
    return isSpread ? 'list formula' : 'formula';
  }
}

/** Reports show six decimals of a result. */
const PLACES = 6;

function isSame(found: Value, shown: CellValue): boolean {
  // A formula that gives nothing shows 0 elsewhere.
  if (found === null || found === undefined) return false;
  // A computed 0.3333333333333333 equals a written 0.333333, but a number never equals a text with
  // the same digits.
  if (typeof found === 'number') return typeof shown === 'number' && roundTo(found, PLACES) === roundTo(shown, PLACES);
  if (typeof found === 'boolean') return String(found).toUpperCase() === String(shown).toUpperCase();
  return found instanceof Error ? found.message === shown : found === shown;
}
