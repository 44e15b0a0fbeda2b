import type { CellValue } from '../../../contracts/sheet';
import { findFunction } from '../library';
import type { LibraryFunction } from '../library/adapter';
import { fieldsOf } from '../library/getfield';
import { type Dialect, type FormulaNode, parseFormulaText, REPORT } from '../syntax';
import { errorOf, type Value } from '../values';
import { type Operators, operators, signs } from './operators';

export type ReferenceNode = Extract<FormulaNode, { kind: 'reference' | 'range' }>;

/** Where a reference leads, for functions that ask for the place and not for the value. */
export interface Place {
  row: number;
  col: number;
  rows: number;
  columns: number;
}

/** What a formula is given for one cell. */
export interface Inputs {
  /** The values of its references, in their order. */
  values: readonly Value[];
  /** Where a reference leads; without one the cell itself. */
  locate(reference?: ReferenceNode): Place;
}

/** A call of GETFIELD. What is computed instead of written there isn't known. */
export interface DatasetRead {
  dataset: string;
  fields: readonly string[];
}

/** A formula that is ready to be computed for any number of cells. */
export interface Formula {
  references: readonly ReferenceNode[];
  datasetReads: readonly DatasetRead[];
  isVolatile: boolean;
  compute(inputs: Inputs): Value;
}

/** They give another value each time. */
const VOLATILE = new Set(['NOW', 'TODAY', 'RAND', 'RANDBETWEEN']);

/** The formula can't be computed at all. Its cell shows its text. */
export class FormulaFailure extends Error {}

type Step = (inputs: Inputs) => Value;

const lines = (count: number, first: number) => Array.from({ length: count }, (_, place) => first + place + 1);

/** ROW, COLUMN and the like: what they tell of a place. */
const ofPlace: Record<string, (place: Place) => Value> = {
  ROW: ({ row, rows }) => (rows === 1 ? row + 1 : lines(rows, row).map((line) => [line])),
  COLUMN: ({ col, columns }) => (columns === 1 ? col + 1 : [lines(columns, col)]),
  ROWS: ({ rows }) => rows,
  COLUMNS: ({ columns }) => columns,
};

class Compiler {
  readonly references: ReferenceNode[] = [];
  readonly datasetReads: DatasetRead[] = [];
  isVolatile = false;

  constructor(readonly language: Partial<Language>) {}

  step(node: FormulaNode): Step {
    switch (node.kind) {
      case 'literal': {
        const { value } = node;
        return () => value;
      }
      case 'empty':
        return () => null;
      case 'error': {
        const error = errorOf(node.value);
        return () => error;
      }
      case 'array': {
        const rows = node.rows.map((row) => row.map((entry) => (entry.kind === 'literal' ? entry.value : null)));
        return () => rows;
      }
      case 'reference':
      case 'range': {
        const place = this.references.push(node) - 1;
        return ({ values }) => values[place];
      }
      case 'unary': {
        const argument = this.step(node.argument);
        const sign = signs[node.operator]!;
        return (inputs) => sign(argument(inputs));
      }
      case 'binary': {
        const [left, right] = [this.step(node.left), this.step(node.right)];
        const operate = (this.language.operators ?? operators)[node.operator]!;
        return (inputs) => operate(left(inputs), right(inputs));
      }
      case 'function':
        return this.call(node.name.toUpperCase(), node.args);
      default:
        throw new FormulaFailure();
    }
  }

  private call(name: string, args: readonly FormulaNode[]): Step {
    const [first] = args;
    const tell = args.length < 2 && Object.hasOwn(ofPlace, name) ? ofPlace[name] : undefined;
    if (tell && !first && !name.endsWith('S')) return ({ locate }) => tell(locate());
    if (tell && (first?.kind === 'reference' || first?.kind === 'range')) return ({ locate }) => tell(locate(first));

    this.isVolatile ||= VOLATILE.has(name);
    if (name === 'GETFIELD') {
      const [dataset, fields] = args.map((argument) => (argument.kind === 'literal' ? String(argument.value) : ''));
      this.datasetReads.push({ dataset: dataset ?? '', fields: fieldsOf(fields) });
    }
    const steps = args.map((argument) => this.step(argument));
    const { functionOf = findFunction } = this.language;
    return (inputs) => {
      const compute = functionOf(name);
      if (!compute) throw new FormulaFailure();
      return compute(...steps.map((step) => step(inputs))) ?? null;
    };
  }
}

/** Reads a formula, one of reports unless another language is given; nothing when the text is none. */
export function compile(text: string, language: Partial<Language> = {}): Formula | undefined {
  const tree = parseFormulaText(text, language.dialect ?? REPORT);
  if (!tree) return undefined;
  const compiler = new Compiler(language);
  try {
    const compute = compiler.step(tree);
    const { references, datasetReads, isVolatile } = compiler;
    return { references, datasetReads, isVolatile, compute };
  } catch (failure) {
    // A sum of ten thousand terms is too deep for the stack.
    if (failure instanceof FormulaFailure || failure instanceof RangeError) return undefined;
    throw failure;
  }
}

/** How the formulas of a workbook are written and computed. */
export interface Language {
  dialect: Dialect;
  operators: Operators;
  /** The functions by their names in capital letters, if they aren't those of the library. */
  functionOf?(name: string): LibraryFunction | undefined;
  /** Formulas that lead back to themselves can't be computed. In reports such a cell counts as 0. */
  failsInCircle?: boolean;
  /** What a cell shows of a formula that can't be computed; else the formula itself. */
  failed?(text: string, isCircle?: boolean): string;
  /** What a cell shows of a value, if that differs from reports. */
  shown?(value: Value): CellValue;
}

/** A running total has a text of its own in each row. */
const MOST_FORMULAS = 25_000;

/** The formulas of one language by their texts. */
class KnownFormulas {
  #recent = new Map<string, Formula | undefined>();
  #older: Map<string, Formula | undefined> = new Map();

  constructor(readonly language?: Language) {}

  of(text: string): Formula | undefined {
    const known = this.#recent.get(text);
    if (known || this.#recent.has(text)) return known;
    const formula = this.#older.has(text) ? this.#older.get(text) : compile(text, this.language);
    // What nobody has asked for since the last time goes.
    if (this.#recent.size >= MOST_FORMULAS) {
      this.#older = this.#recent;
      this.#recent = new Map();
    }
    this.#recent.set(text, formula);
    return formula;
  }
}

const ofReports = new KnownFormulas();
const ofOthers = new WeakMap<Language, KnownFormulas>();

/** The formula of a text. The cells of an expanded report share one. */
export function formulaOf(text: string, language?: Language): Formula | undefined {
  if (!language) return ofReports.of(text);
  const known = ofOthers.get(language) ?? new KnownFormulas(language);
  ofOthers.set(language, known);
  return known.of(text);
}
