/*
 * Turns the text of a formula into records of the output cells it reads. Each reference goes
 * through two steps: it is resolved to ranges, a value or an error, and that meaning is then
 * shaped into the record for the grid. Parsed formulas and filtered sets are kept for the life of
 * the binder, so a binder belongs to one grid whose values no longer change.
 */
import type { CellValue, FormulaBinding, FormulaReference, Rect } from '../../../contracts/sheet';
import { cellKey } from '../../../kernel/cells/addresses';
import { textOf } from '../../../kernel/frame/Column';
import type { GridCells } from '../cells';
import type { FilledCell } from '../layouts/cell';
import { chooseContextInstance, chooseDefaultScalar, chooseDefaultSet, type FormulaPlace } from './choices';
import { HierarchyReader } from './hierarchy';
import { cellsOf, countCells, type OutputCell, RuntimeIndexes } from './instances';
import { type FormulaRef, type ParsedFormula, parseFormulaAst } from './parse';
import type { ReferenceFilter } from './selectors';

/** A set of more cells names them by ranges. */
const MOST_KEYS = 1000;

type Common = Omit<FormulaReference, 'kind'>;
/** What a reference means: cells, or a value of its own. */
type Meaning = { ranges: readonly Rect[] } | { value: CellValue } | { error: string; message: string };

const cellRange = ({ row, col }: OutputCell): Rect => ({ sr: row, sc: col, er: row, ec: col });
/**
 * An empty list is no error here; a plain reference without cells ends up as the value 0.
 */
const cells = (found: readonly OutputCell[]): Meaning => ({ ranges: found.map(cellRange) });

/** Tells for each formula of a sheet which cells its references mean. Nothing is computed here. */
export class FormulaBinder {
  readonly #indexes: RuntimeIndexes;
  readonly #hierarchy: HierarchyReader;
  /**
   * Output rows repeat the formula of their template cell, so each text is parsed once. A text
   * with a fault is kept too and fails again for each cell that has it.
   */
  readonly #parsed = new Map<string, ParsedFormula>();
  /** Filtered sets by what their conditions compare with: many formulas ask for the same ones. */
  readonly #filtered = new Map<string, readonly Rect[]>();

  constructor(grid: GridCells) {
    this.#indexes = new RuntimeIndexes(grid);
    this.#hierarchy = new HierarchyReader(this.#indexes);
  }

  /**
   * A failure does not leave this method: it becomes a diagnostic, and all references turn
   * invalid, even those that could be resolved.
   */
  bind(cell: FilledCell): FormulaBinding {
    const source = cell.formula ?? '';
    let parsed = this.#parsed.get(source);
    if (!parsed) {
      parsed = parseFormulaAst(source);
      this.#parsed.set(source, parsed);
    }
    try {
      // Thrown inside the try so that a parse fault takes the same way out as a failed reference.
      if (parsed.fault) throw new Error(parsed.fault);
      const place: FormulaPlace = { row: cell.row, col: cell.col, source: cell.source, item: cell.item };
      return { source, refs: parsed.refs.map((ref) => describe(ref, this.#resolve(ref, place))) };
    } catch (failure) {
      // Without its references the formula would read the cells that stand at these addresses by chance.
      const message = failure instanceof Error ? failure.message : String(failure);
      return {
        source,
        refs: parsed.refs.map((ref) => describe(ref, { error: '#REF!', message })),
        diagnostics: [{ code: 'FORMULA_BINDING_FAILED', message, severity: 'error' }],
      };
    }
  }

  /**
   * The order of the cases decides: a range between corners comes first, then filters, then a
   * selector. A bare reference tries the default single cell, then the one in the formula's
   * context, and falls back to the default set.
   */
  #resolve({ token, ref, last, selector, filters, wantsSet }: FormulaRef, place: FormulaPlace): Meaning {
    if (last) return { ranges: this.#rangeOf(ref, last, place) };
    const instances = this.#indexes.of(ref);
    if (filters.length > 0 && instances) {
      // Filters narrow what the selector chose, or all instances where there is none. A selector
      // that gives a value or an error has no cells to narrow, so its answer passes through.
      const candidates = selector ? this.#chosen({ token, ref, selector }, place) : { ranges: instances.all() };
      return 'ranges' in candidates ? { ranges: this.#filter(candidates.ranges, filters, place, token) } : candidates;
    }
    if (selector) return this.#chosen({ token, ref, selector }, place);
    const one = wantsSet
      ? undefined
      : (chooseDefaultScalar(this.#indexes, ref, place) ?? chooseContextInstance(this.#indexes, ref, place));
    return one ? cells([one]) : { ranges: chooseDefaultSet(this.#indexes, ref, place) };
  }

  /** What a bracket or a mark chooses. */
  #chosen(
    { token, ref, selector }: Required<Pick<FormulaRef, 'token' | 'ref' | 'selector'>>,
    place: FormulaPlace,
  ): Meaning {
    const instances = this.#indexes.of(ref);
    switch (selector.kind) {
      case 'context': {
        const cell = chooseContextInstance(this.#indexes, ref, place);
        return cells(cell ? [cell] : []);
      }
      case 'ordinal': {
        const cell = chooseContextInstance(this.#indexes, ref, place);
        // The position among the values of the dimension; 1 where there is no cell in context or
        // no position.
        return { value: cell ? (this.#hierarchy.lineOf(ref)?.ordinal(cell.row) ?? 1) : 1 };
      }
      case 'globalSequence': {
        if (!instances) return cells([]);
        const { selectorIndex, horizontalSelectorIndex } = selector;
        // Index 0 without a horizontal index means all instances.
        if (selectorIndex === 0 && horizontalSelectorIndex === undefined) return { ranges: instances.all() };
        const all = cellsOf(instances.all());
        // Indexes count from one: 2 takes slice(1, 2), the second cell. Beyond the end the slice
        // is empty.
        if (horizontalSelectorIndex === undefined) return cells(all.slice(selectorIndex - 1, selectorIndex));
        // With two indexes the first counts the distinct rows that hold an instance, and the
        // second counts cells on that row. So 2 and 3 mean the third cell of the second such row.
        const row = [...new Set(all.map((cell) => cell.row))][selectorIndex - 1];
        return cells(
          all.filter((cell) => cell.row === row).slice(horizontalSelectorIndex - 1, horizontalSelectorIndex),
        );
      }
      case 'hierarchical': {
        const { descriptor } = selector;
        // A descriptor that is missing must show as an error, since an empty result would pass for
        // 0.
        if (!descriptor) return { error: '#REF!', message: `Invalid hierarchical reference ${token}.` };
        return cells(instances ? this.#hierarchy.resolve(instances, ref, descriptor, place) : []);
      }
    }
  }

  /** The default sets of all template cells between two corners. */
  #rangeOf(one: { row: number; col: number }, other: { row: number; col: number }, place: FormulaPlace): Rect[] {
    const ranges: Rect[] = [];
    // The corners may come in either order. The loop walks template cells, and each adds the
    // output cells of its own default set.
    for (let row = Math.min(one.row, other.row); row <= Math.max(one.row, other.row); row++) {
      for (let col = Math.min(one.col, other.col); col <= Math.max(one.col, other.col); col++) {
        ranges.push(...chooseDefaultSet(this.#indexes, { row, col }, place));
      }
    }
    return ranges;
  }

  #filter(
    ranges: readonly Rect[],
    filters: readonly ReferenceFilter[],
    place: FormulaPlace,
    token: string,
  ): readonly Rect[] {
    // The right sides depend on the formula's place and not on the candidate, so they are worked
    // out once, before the candidates are walked.
    const targets = filters.map(({ right }) => {
      if (right.kind === 'literal') return right.value;
      const cell = chooseContextInstance(this.#indexes, right.ref, place);
      return cell && this.#indexes.valueAt(cell);
    });
    // The compared values belong in the key: the same token keeps other cells when the formula
    // stands beside another value.
    const key = JSON.stringify([token, targets, ranges.length, ranges[0]]);
    let kept = this.#filtered.get(key);
    if (!kept) {
      kept = joinCells(
        cellsOf(ranges).filter((cell) =>
          filters.every(({ left, operator }, index) => {
            const peer = this.#peerOf(left, cell);
            // Without a peer the left side is undefined, which meets no condition, so the
            // candidate is dropped.
            return compareValues(peer && this.#indexes.valueAt(peer), operator, targets[index]);
          }),
        ),
      );
      this.#filtered.set(key, kept);
    }
    return kept;
  }

  /** The cell that a condition looks at for one of the candidates: the one beside it. */
  #peerOf(ref: { row: number; col: number }, { row }: OutputCell): OutputCell | undefined {
    // Takes the first instance on the candidate's row, whatever its column.
    return this.#indexes.of(ref)?.onRow(row)[0];
  }
}

/** Cells that stand below one another become one range. */
function joinCells(found: readonly OutputCell[]): Rect[] {
  // One range per column stays open. Rows 3, 4 and 6 of a column give the ranges 3-4 and 6-6,
  // provided they arrive in rising order.
  const lastOfColumn = new Map<number, Rect>();
  const ranges: Rect[] = [];
  for (const cell of found) {
    const last = lastOfColumn.get(cell.col);
    // Widening in place touches no range of the caller, because each one here was made by this
    // function.
    if (last?.er === cell.row - 1) last.er = cell.row;
    else {
      const range = cellRange(cell);
      lastOfColumn.set(cell.col, range);
      ranges.push(range);
    }
  }
  return ranges;
}

/** A missing value meets no condition, and what is compared by size must be a number. */
export function compareValues(left: CellValue, operator: string, right: CellValue): boolean {
  if (left === undefined || left === null) return false;
  const isSame = right !== undefined && right !== null && textOf(left) === textOf(right);
  // Sizes compare as numbers, so '10' is greater than '9'. Text that is no number becomes NaN,
  // which makes all four size comparisons false, whereas null on the right counts as 0.
  const [one, other] = [Number(left), right === undefined ? Number.NaN : Number(right)];
  switch (operator) {
    case '=':
      return isSame;
    case '<>':
      // A present value differs from a missing one, so this holds when the right side is null or
      // undefined.
      return !isSame;
    case '>':
      return one > other;
    case '<':
      return one < other;
    case '>=':
      return one >= other;
    case '<=':
      return one <= other;
    default:
      return false;
  }
}

/** The record that the grid reads. A reference that means nothing is 0. */
function describe(reference: FormulaRef, meaning: Meaning): FormulaReference {
  const { token, sourceSpan, ref, last, selector, filters, wantsSet } = reference;
  // A selector without filters may still end as a single cell, even where the formula wants a set.
  const isSet = wantsSet && (!selector || filters.length > 0);
  const common: Common = {
    token,
    templateRow: ref.row,
    templateCol: ref.col,
    ...(last && { endTemplateRow: last.row, endTemplateCol: last.col }),
    sourceSpan,
    ...(selector && { selector }),
  };
  if ('error' in meaning) return { ...common, kind: 'invalid', ...meaning };
  if ('value' in meaning) return { ...common, kind: 'literal', value: meaning.value };
  const { ranges } = meaning;
  // Counting before listing spares building a cell for each place in a huge range. Exactly 1000
  // cells are still named by keys.
  if (countCells(ranges) > MOST_KEYS) return { ...common, kind: 'set', runtimeKeys: [], runtimeRanges: [...ranges] };
  const found = cellsOf(ranges);
  const [cell] = found;
  // Only a plain reference becomes 0 when it finds nothing. An empty range or filter result stays
  // a set without keys, so that counting it does not see a zero.
  if (!cell && !last && filters.length === 0) return { ...common, kind: 'literal', value: 0 };
  // What a formula adds up or counts stays a set, however many cells it has.
  if (!cell || isSet || found.length > 1) {
    return { ...common, kind: 'set', runtimeKeys: found.map(({ row, col }) => cellKey(row, col)) };
  }
  const { row, col } = cell;
  return { ...common, kind: 'scalar', runtimeKey: cellKey(row, col), runtimeRow: row, runtimeCol: col };
}
