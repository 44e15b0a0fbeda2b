/*
 * Tells from a formula's syntax, without computing it, whether it gives a date, a number or a
 * text. An Inference walks the parsed tree from the leaves up and asks the caller's
 * resolveReference about cells; a cell with a formula of its own is walked by the same Inference,
 * which shares its depth and its known cells. Undefined means unknown and passes upwards, except
 * where an operator or function settles the type by itself.
 */
import type { SheetCell, TypeName } from '../../contracts/sheet';
import { amountOf } from '../../kernel/numbers';
import { functionTable } from './library/functionTable';
import { serialOf } from './serials';
import { type FormulaNode, parseFormulaText, REPORT } from './syntax';

/** The type of what a formula gives. */
export type FormulaType = 'date' | 'number' | 'text';
type Inferred = FormulaType | undefined;

/**
 * Object keys are texts, so the number 1 and the text '1' find the same entry.
 */
const TYPES: Record<string, FormulaType> = {
  1: 'date',
  2: 'number',
  3: 'text',
  string: 'text',
  date: 'date',
  number: 'number',
  text: 'text',
};

/** Reads the codes and names by which cells and fields tell their type. */
export function normalizeFormulaDataType(type: unknown): Inferred {
  const key = typeof type === 'string' || typeof type === 'number' ? String(type).toLowerCase() : '';
  // Only own keys count; a name such as 'constructor' would otherwise find something inherited.
  return Object.hasOwn(TYPES, key) ? TYPES[key] : undefined;
}

interface ResolvedReference {
  sheetName?: string | null;
  row: number;
  col: number;
}

export interface InferenceOptions {
  /** A cell, or the code or name of its type. */
  resolveReference?(reference: ResolvedReference): SheetCell | TypeName | number | null | undefined;
  /**
   * The sheet meant by references that name none.
   */
  currentSheetName?: string;
  /** Cells that count as unknown, since the formula comes from them: "Sales!3,1". */
  seenReferences?: Set<string>;
  /**
   * Longer formulas are not parsed and count as unknown.
   */
  maxLength?: number;
  maxDepth?: number;
}

const MAX_LENGTH = 10_000;
const MAX_DEPTH = 50;

/** The type of what a formula gives; nothing where it can be any, or where only computing would tell. */
export function inferFormulaDataType(formula: unknown, options: InferenceOptions = {}): FormulaType | undefined {
  if (typeof formula !== 'string' || formula.length > (options.maxLength ?? MAX_LENGTH)) return undefined;
  const inference = new Inference(options);
  const type = inference.ofFormula(formula, options.currentSheetName);
  // Once the depth ran out anywhere, even a type that was found is dropped.
  return inference.isTooDeep ? undefined : type;
}

/** Names without their point. */
const aliases = new Map(
  Object.keys(functionTable)
    .map((name) => [name.replaceAll('.', ''), name] as const)
    .filter(([alias]) => !Object.hasOwn(functionTable, alias)),
);

/** Of functions that give one of their arguments: which, counted from 1. */
const CHOSEN: Record<string, (count: number) => number[]> = {
  // IF(A1,1,2) is a number. With the third argument left out its place is undefined, so the whole
  // is unknown.
  IF: () => [2, 3],
  IFERROR: () => [1, 2],
  IFNA: () => [1, 2],
  CHOOSE: (count) => from(2, count, 1),
  IFS: (count) => from(2, count, 2),
  // An even count means that a default stands last: of 6 arguments the results are 3, 5 and 6, of
  // 5 only 3 and 5.
  SWITCH: (count) => [...from(3, count, 2), ...(count % 2 === 0 ? [count] : [])],
  INDEX: () => [1],
  OFFSET: () => [1],
  $PAGE: () => [1],
  XLOOKUP: () => [3],
};

/**
 * Counts up to last at most: from(2, 5, 2) gives 2 and 4. Where first lies beyond last the list
 * can be empty, and merge then gives unknown.
 */
function from(first: number, last: number, step: number): number[] {
  return Array.from({ length: Math.max(0, Math.floor((last - first) / step) + 1) }, (_, place) => first + place * step);
}

/** The type that all have. */
const merge = (types: readonly Inferred[]): Inferred =>
  types.length > 0 && types.every((type) => type === types[0]) ? types[0] : undefined;

class Inference {
  isTooDeep = false;
  /**
   * Goes on counting through the formulas of referenced cells, so a long chain of cells meets the
   * limit just as deep nesting does.
   */
  #depth = 0;
  /** What cells gave, since formulas name some again and again. One that is still being looked at counts as unknown. */
  readonly #known: Map<string, Inferred>;
  readonly #most: number;

  constructor(readonly options: InferenceOptions) {
    this.#known = new Map([...(options.seenReferences ?? [])].map((key) => [key, undefined]));
    this.#most = Number.isFinite(options.maxDepth) ? options.maxDepth! : MAX_DEPTH;
  }

  ofFormula(formula: string, sheetName: string | undefined): Inferred {
    // The nodes' start positions are used on this same trimmed text later, so both must stay the
    // same string.
    const text = formula.trim();
    const tree = text.startsWith('=') ? parseFormulaText(text, REPORT) : null;
    return tree ? this.#ofNode(tree, text, sheetName) : undefined;
  }

  #ofNode(node: FormulaNode, text: string, sheetName: string | undefined): Inferred {
    if (this.#depth >= this.#most) {
      this.isTooDeep = true;
      return undefined;
    }
    this.#depth++;
    const type = this.#visit(node, text, sheetName);
    this.#depth--;
    return type;
  }

  #visit(node: FormulaNode, text: string, sheetName: string | undefined): Inferred {
    const infer = (child: FormulaNode) => this.#ofNode(child, text, sheetName);
    switch (node.kind) {
      case 'literal':
        return typeof node.value === 'number' ? 'number' : 'text';
      case 'unary':
        // A minus before a date gives no type.
        return infer(node.argument) === 'number' ? 'number' : undefined;
      case 'binary':
        return typeOfOperation(node.operator, infer(node.left), infer(node.right));
      case 'function':
        return typeOfCall(node.name.toUpperCase(), node.args.map(infer));
      case 'reference': {
        // Chinese names of sheets are known by their quotes only.
        const isKnown = node.sheetName === undefined || /^(?:'|\w+!)/.test(text.slice(node.start));
        return isKnown ? this.#ofReference({ ...node.ref, sheetName: node.sheetName ?? sheetName }) : undefined;
      }
      default:
        return undefined;
    }
  }

  #ofReference(reference: ResolvedReference): Inferred {
    // Must keep the form of seenReferences, "Sales!3,1", or the cells excluded there would be
    // looked up after all.
    const key = `${reference.sheetName ?? ''}!${reference.row},${reference.col}`;
    if (!this.#known.has(key)) {
      // Set before the lookup, so that a circle ends: if A1 names B1 and B1 names A1, the second
      // visit to A1 finds unknown. Otherwise the circle would use up the depth and void the whole
      // answer.
      this.#known.set(key, undefined);
      this.#known.set(key, this.#lookUp(reference));
    }
    return this.#known.get(key);
  }

  #lookUp(reference: ResolvedReference): Inferred {
    try {
      const found = this.options.resolveReference?.(reference);
      // Null needs its own test, since typeof calls it an object, too.
      if (found === null) return undefined;
      return typeof found === 'object'
        ? this.#ofCell(found, reference.sheetName ?? undefined)
        : normalizeFormulaDataType(found);
    } catch {
      // Whoever can't find a cell knows nothing of it.
      return undefined;
    }
  }

  /**
   * The type of the bound field goes first, then what the cell's formula gives, then the declared
   * type, and last the look of its text. References in the formula that name no sheet mean the
   * sheet of this cell.
   */
  #ofCell(cell: SheetCell & { data_type?: unknown; value?: unknown }, sheetName: string | undefined): Inferred {
    const bound = normalizeFormulaDataType(
      cell.binding?.fieldType ??
        (cell.bindObj as { fieldType?: unknown } | undefined)?.fieldType ??
        cell.bindObj?.data_type,
    );
    if (bound) return bound;
    const formula = [cell.formula, cell.text].find(
      (text): text is string => typeof text === 'string' && text.startsWith('='),
    );
    const type = formula && this.ofFormula(formula, sheetName);
    if (type) return type;
    const declared = normalizeFormulaDataType(cell.dataType ?? cell.data_type);
    // A formula of unknown type stays unknown; its own text, "=A1", would otherwise be taken for a
    // text.
    return declared ?? (formula ? undefined : typeOfValue(cell.text ?? cell.value));
  }
}

/** Texts that formulas take for numbers and dates count as such. */
export function typeOfValue(value: unknown): Inferred {
  // NaN and the infinities have no type.
  if (typeof value === 'number') return Number.isFinite(value) ? 'number' : undefined;
  if (value instanceof Date) return 'date';
  if (typeof value !== 'string') return undefined;
  return amountOf(value) !== undefined ? 'number' : serialOf(value) !== undefined ? 'date' : 'text';
}

/**
 * Functions that pass on an argument have a type only if all candidates share it. For others the
 * first entry in the function table decides, and a name that is in neither table is unknown.
 */
function typeOfCall(name: string, args: readonly Inferred[]): Inferred {
  const chosen = Object.hasOwn(CHOSEN, name) ? CHOSEN[name] : undefined;
  if (chosen) return merge(chosen(args.length).map((place) => args[place - 1]));
  const known = aliases.get(name) ?? name;
  return Object.hasOwn(functionTable, known) ? normalizeFormulaDataType(functionTable[known]![0]) : undefined;
}

function typeOfOperation(operator: string, left: Inferred, right: Inferred): Inferred {
  // Comparing and joining count as text whatever the operands are, so this comes before the test
  // for unknown ones.
  if (/[=<>&]/.test(operator)) return 'text';
  if (!left || !right) return undefined;
  if (operator === '+' && (left === 'text' || right === 'text')) return 'text';
  const pair = `${left} ${right}`;
  if (pair === 'number number') return 'number';
  // A date plus or minus a number is a date, a number plus a date as well, and a date minus a date
  // is a number of days. Pairs not named here are unknown.
  if (pair === 'date number') return /[+-]/.test(operator) ? 'date' : undefined;
  if (pair === 'number date') return operator === '+' ? 'date' : undefined;
  return pair === 'date date' && operator === '-' ? 'number' : undefined;
}
