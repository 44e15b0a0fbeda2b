import type { CellValue, Rect, SheetCell } from '../../../contracts/sheet';
import type { CurrentCell, FormulaSheet, ValueGetter } from '../contracts';
import { withDatasets } from '../library';
import { share } from '../lists';
import { errors, readCellText, type Value } from '../values';
import { cacheOf, placeKey, type SheetCache } from './cache';
import { type Formula, formulaOf, type Place, type ReferenceNode } from './compile';
import { type Cell, type Cells, placeOf, readable, type Subject, targetOf } from './references';
import { shownValue } from './shown';

/** What a formula came to. */
interface Outcome {
  value: Value;
  /** Holds until a cell or the datasets change. */
  isLasting: boolean;
  /** Nothing could be computed: the cell shows its text. */
  isFailure?: boolean;
  /** Since it led back to itself. */
  isCircle?: boolean;
}

const FAILURE: Outcome = { value: errors.name, isLasting: true, isFailure: true };
const CIRCLE: Outcome = { value: errors.name, isLasting: false, isFailure: true, isCircle: true };
/** A cell that leads back to itself counts as 0 there. */
const OWN: Outcome = { value: 0, isLasting: true };

const isFormula = (text: unknown): text is string => typeof text === 'string' && text.charCodeAt(0) === 61;

/** The formula of a cell, which may stand beside the text that it shows. */
export const formulaTextOf = ({ formula, text }: SheetCell): string | undefined =>
  isFormula(formula) ? formula : isFormula(text) ? text : undefined;

/** Lists of fewer cells are read quicker than they are found again. */
const LONG_LIST = 200;
const MANY_AREAS = 20;
/** Larger areas are read as the sheet has them stored. */
const LARGE_AREA = 1000;

/** A value that is missing among others: the formula that gives it was never computed. */
interface Gap {
  line: Value[];
  place: number;
  subject: Subject;
}

/** A formula on its way. */
interface Frame {
  subject: Subject;
  formula: Formula;
  /** Of its references, as far as they are read. */
  values: Value[];
  gaps: Gap[];
  /** The gap for which another formula is being computed. */
  gap?: Gap;
  isLasting: boolean;
}

interface SheetState {
  cache: SheetCache;
  /** Formula cells that wait for another one. */
  waiting: Set<number>;
  /** Results that don't last, for as long as this evaluation does. */
  results: Map<number, Outcome>;
}

/**
 * Computes one formula and all that it needs. What a formula refers to comes first, from a list of open formulas: a running
 * total may be as long as it likes.
 */
class Evaluation {
  readonly #sheets = new Map<FormulaSheet, SheetState>();
  #sheet: FormulaSheet | undefined;
  #state: SheetState | undefined;
  /** Some formula has led back to itself. */
  #hasCircle = false;

  constructor(
    readonly getter: ValueGetter | undefined,
    /** Cells that count as 0: whoever asks is computing them. "sales,2,0" */
    readonly chain: ReadonlySet<string> | undefined,
  ) {}

  run(subject: Subject): Outcome {
    const open: Frame[] = [];
    let outcome = this.#begin(subject, open);
    for (let frame = open.at(-1); frame; frame = open.at(-1)) {
      if (outcome && frame.gap) {
        frame.gap.line[frame.gap.place] = outcome.value;
        frame.isLasting &&= outcome.isLasting;
      }
      frame.gap = this.#nextGap(frame);
      if (frame.gap) {
        const wanted = frame.gap.subject;
        const known = this.#recall(wanted);
        outcome = known ?? this.#begin(wanted, open);
        if (outcome && !known) this.#finish(wanted, outcome);
      } else {
        open.pop();
        outcome = computeWith(frame);
        if (open.length > 0) this.#finish(frame.subject, outcome);
      }
    }
    return this.#hasCircle && subject.sheet.spreadsheet?.formulaLanguage?.failsInCircle ? CIRCLE : outcome!;
  }

  /** What is known of a formula cell by now. One that waits for others counts as 0 for them. */
  #recall(subject: Subject): Outcome | undefined {
    const { sheet, row, col } = subject;
    const state = this.#stateOf(sheet);
    const place = placeKey(row, col);
    const known = state.results.get(place);
    if (known) return known;
    if (state.waiting.has(place) || this.chain?.has(`${sheet.name.toLowerCase()},${row},${col}`)) {
      return this.#own(sheet);
    }
    return undefined;
  }

  /** What a cell counts as for itself. Where that fails, nothing that was computed with it lasts. */
  #own(sheet: FormulaSheet): Outcome {
    this.#hasCircle = true;
    return sheet.spreadsheet?.formulaLanguage?.failsInCircle ? { ...OWN, isLasting: false } : OWN;
  }

  #finish({ sheet, row, col, text }: Subject, outcome: Outcome): void {
    const { waiting, results, cache } = this.#stateOf(sheet);
    const place = placeKey(row, col);
    waiting.delete(place);
    const cell = outcome.isLasting && !outcome.isFailure && !this.getter && sheet.reader.getCell(row, col);
    if (cell) cache.set(cell, row, col, text, outcome.value);
    else results.set(place, outcome);
  }

  /** Nearly all references of a formula lead to one sheet. */
  #stateOf(sheet: FormulaSheet): SheetState {
    if (this.#sheet === sheet && this.#state) return this.#state;
    let state = this.#sheets.get(sheet);
    if (!state) {
      state = { cache: cacheOf(sheet), waiting: new Set(), results: new Map() };
      this.#sheets.set(sheet, state);
    }
    this.#sheet = sheet;
    this.#state = state;
    return state;
  }

  /** The outcome of a formula that needs nothing; otherwise it is open from now on. */
  #begin(subject: Subject, open: Frame[]): Outcome | undefined {
    const { sheet, text, binding } = subject;
    const reducer = binding?.directReducer;
    if (reducer && sheet.rowProvider?.reduce && !sheet.rows?.hasStored) {
      return { value: sheet.rowProvider.reduce(reducer.handle, reducer.name), isLasting: true };
    }
    if (text.length === 1) return { value: null, isLasting: true };
    const formula = formulaOf(text, sheet.spreadsheet?.formulaLanguage);
    if (!formula) return FAILURE;
    const hasRevision = Number.isFinite(sheet.spreadsheet?.formulaDatasetRevision);
    const isLasting = !formula.isVolatile && (formula.datasetReads.length === 0 || hasRevision);
    if (open.length > 0) this.#stateOf(sheet).waiting.add(placeKey(subject.row, subject.col));
    open.push({ subject, formula, values: [], gaps: [], isLasting });
    return undefined;
  }

  /** Reads the references of a formula up to the next value that isn't there. */
  #nextGap(frame: Frame): Gap | undefined {
    const { references } = frame.formula;
    while (frame.gaps.length === 0 && frame.values.length < references.length) {
      this.#read(frame, references[frame.values.length]!);
    }
    return frame.gaps.pop();
  }

  #read({ subject, values, gaps }: Frame, node: ReferenceNode): void {
    const target = targetOf(node, subject);
    if ('value' in target) {
      values.push(target.value);
    } else if ('areas' in target) {
      values.push(this.#readList(subject, target, gaps));
    } else {
      const found = this.#readCell(subject, target, node);
      if (isSubject(found)) gaps.push({ line: values, place: values.length, subject: found });
      values.push(isSubject(found) ? null : found);
    }
  }

  /** The value of a cell, or the formula that gives it. */
  #find(
    subject: Subject,
    sheet: FormulaSheet,
    cache: SheetCache,
    cell: SheetCell,
    row: number,
    col: number,
  ): Value | Subject {
    const text = formulaTextOf(cell);
    if (text === undefined) return readCellText(cell.cacheResult === undefined ? cell.text : cell.cacheResult);
    if (sheet === subject.sheet && row === subject.row && col === subject.col) return this.#own(sheet).value;
    const known = this.getter ? undefined : cache.get(cell, row, col, text);
    return known ? known.value : { sheet, row, col, text, binding: cell.formulaBinding };
  }

  #readCell(subject: Subject, { sheet, row, col }: Cell, { start, end }: ReferenceNode): Value | Subject {
    const cell = sheet.reader.getCell(row, col);
    const found = cell && this.#find(subject, sheet, this.#stateOf(sheet).cache, cell, row, col);
    if (found !== null && found !== undefined) return found;
    const given = this.getter?.(row, col, subject.text.slice(start, end));
    return readCellText(given === undefined || given === null ? sheet.getCellTextOrDefault(row, col) : given);
  }

  /** The cells of a reference as a list of rows, one sheet after the other. */
  #readList(subject: Subject, { sheets, areas }: Cells, gaps: Gap[]): readonly Value[] {
    const parts = sheets.map((sheet) => {
      const limits = areas.map((area) => readable(area, sheet));
      const size = limits.reduce((sum, area) => sum + sizeOf(area), 0);
      const isScattered = limits.length > MANY_AREAS;
      if (size < (isScattered ? LARGE_AREA : LONG_LIST) || this.getter) {
        return this.#readAreas(subject, sheet, limits, gaps);
      }
      const cache = this.#stateOf(sheet).cache;
      // All formulas of a report that mean the same thousands of cells share the list of their areas.
      const key = isScattered ? areas : JSON.stringify(limits);
      const known = cache.list(key);
      if (known) return known;
      const before = gaps.length;
      const rows = this.#readAreas(subject, sheet, limits, gaps);
      // The formula's own cell counts as 0 for itself only.
      const isWhole = gaps.length === before && !(sheet === subject.sheet && holds(limits, subject));
      return isWhole ? cache.keepList(key, rows, size) : rows;
    });
    return parts.length === 1 ? parts[0]! : parts.flat();
  }

  /** A line for each row that any of the areas has. Formulas without a value are noted as gaps. */
  #readAreas(subject: Subject, sheet: FormulaSheet, areas: readonly Rect[], gaps: Gap[]): Value[][] {
    const columns = indexesOf(areas, ({ sc, ec }) => [sc, ec]);
    const rows = indexesOf(areas, ({ sr, er }) => [sr, er]);
    // Most rows of a long reference may be empty: they share one line.
    const blank = share(new Array<Value>(columns.size).fill(null)) as Value[];
    const lines = new Array<Value[]>(rows.size).fill(blank);
    const cache = this.#stateOf(sheet).cache;
    const read = (row: number, col: number, cell: SheetCell) => {
      const place = rows.at(row);
      if (lines[place] === blank) lines[place] = [...blank];
      const line = lines[place]!;
      const column = columns.at(col);
      const found = this.#find(subject, sheet, cache, cell, row, col);
      if (isSubject(found)) gaps.push({ line, place: column, subject: found });
      else line[column] = found;
    };
    // Rows that are made on demand would be made whole for a single cell.
    const isScattered = areas.length > MANY_AREAS && sheet.rowProvider !== undefined;
    for (const area of areas) {
      if (isScattered || sizeOf(area) > LARGE_AREA) iterateCells(sheet, area, read);
      else visitCells(sheet, area, read);
    }
    return lines;
  }
}

const isSubject = (found: Value | Subject): found is Subject =>
  typeof found === 'object' && found !== null && 'sheet' in found;

const holds = (areas: readonly Rect[], { row, col }: Subject) =>
  areas.some(({ sr, sc, er, ec }) => row >= sr && row <= er && col >= sc && col <= ec);

/** The places of rows, or columns, among all that the areas have. */
function indexesOf(areas: readonly Rect[], endsOf: (area: Rect) => [first: number, last: number]) {
  const [only] = areas;
  if (only && areas.length === 1) {
    const [first, last] = endsOf(only);
    return { size: last - first + 1, at: (index: number) => index - first };
  }
  const found = new Set<number>();
  for (const area of areas) {
    const [first, last] = endsOf(area);
    for (let index = first; index <= last; index++) found.add(index);
  }
  const places = new Map([...found].sort((one, other) => one - other).map((index, place) => [index, place]));
  return { size: places.size, at: (index: number) => places.get(index)! };
}

const sizeOf = ({ sr, sc, er, ec }: Rect) => (er - sr + 1) * (ec - sc + 1);

type Visit = (row: number, col: number, cell: SheetCell) => void;

function iterateCells({ reader }: FormulaSheet, area: Rect, visit: Visit): void {
  for (const { cells } of reader.iterateRange(area)) for (const { row, col, cell } of cells) visit(row, col, cell);
}

function visitCells({ reader }: FormulaSheet, { sr, sc, er, ec }: Rect, visit: Visit): void {
  for (let row = sr; row <= er; row++) {
    for (let col = sc; col <= ec; col++) {
      const cell = reader.getCell(row, col);
      if (cell) visit(row, col, cell);
    }
  }
}

function computeWith({ formula, subject, values, isLasting }: Frame): Outcome {
  const own: Place = { row: subject.row, col: subject.col, rows: 1, columns: 1 };
  try {
    const value = formula.compute({
      values,
      locate: (reference) => (reference ? (placeOf(targetOf(reference, subject)) ?? own) : own),
    });
    return { value, isLasting };
  } catch {
    return FAILURE;
  }
}

/** What a cell shows of an outcome, in the language of its workbook. */
function shownIn({ spreadsheet }: FormulaSheet, text: string, { value, isFailure, isCircle }: Outcome): CellValue {
  const { failed, shown = shownValue } = spreadsheet?.formulaLanguage ?? {};
  return isFailure ? (failed?.(text, isCircle) ?? text) : shown(value);
}

function evaluate(subject: Subject, getter?: ValueGetter, chain?: ReadonlySet<string>): Outcome {
  return withDatasets(subject.sheet.spreadsheet?.formulaDatasets, () => new Evaluation(getter, chain).run(subject));
}

/** What a text shows in a cell: a formula its value, another text itself. */
export function renderFormulaText(
  sheet: FormulaSheet,
  text: string,
  current?: CurrentCell,
  valueGetter?: ValueGetter,
  chain?: ReadonlySet<string>,
): CellValue {
  if (!isFormula(text)) return text;
  const { row = -1, col = -1, formulaBinding: binding } = current ?? {};
  return shownIn(sheet, text, evaluate({ sheet, row, col, text, binding }, valueGetter, chain));
}

/** What a formula cell shows. It is computed once, until something changes. */
export function renderFormulaCell(
  sheet: FormulaSheet,
  cell: SheetCell,
  row: number,
  col: number,
  text: string,
  valueGetter?: ValueGetter,
  chain?: ReadonlySet<string>,
): CellValue {
  const formula = formulaTextOf(cell) ?? text;
  if (!isFormula(formula)) return formula;
  const cache = valueGetter ? undefined : cacheOf(sheet);
  let result = cache?.get(cell, row, col, formula);
  if (!result) {
    const subject = { sheet, row, col, text: formula, binding: cell.formulaBinding };
    const outcome = evaluate(subject, valueGetter, chain);
    if (!cache || !outcome.isLasting || outcome.isFailure) return shownIn(sheet, formula, outcome);
    result = cache.set(cell, row, col, formula, outcome.value);
  }
  result.shown ??= shownIn(sheet, formula, { value: result.value, isLasting: true });
  return result.shown;
}

/** What a formula cell comes to, with all its digits. */
export function valueOfFormula(sheet: FormulaSheet, cell: SheetCell, row: number, col: number): Value {
  const text = formulaTextOf(cell) ?? '';
  const known = cacheOf(sheet).get(cell, row, col, text);
  return (known ?? evaluate({ sheet, row, col, text, binding: cell.formulaBinding })).value;
}
