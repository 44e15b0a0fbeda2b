import type { CellValue, FormulaBinding, FormulaReference, Rect } from '../../../contracts/sheet';
import { cellKey, parseCellKey } from '../../../kernel/cells/addresses';
import type { CellRef } from '../../formula/syntax/index';
import type { FilledCell } from '../layouts/cell';
import type { MergeIntervalIndex } from '../merges/MergeIntervalIndex';
import {
  chooseContextInstance,
  chooseDefaultScalar,
  chooseDefaultSet,
  chooseWholeRange,
  type FormulaPlace,
} from './choices';
import { Candidates } from './filter';
import { HierarchyReader } from './hierarchy';
import { cellsOf, countCells, type OutputCell, type RuntimeIndexes, rangesOfCells, singleCell } from './instances';
import { type FormulaRef, type ParsedFormula, parseFormulaAst } from './parse';
import type { ReferenceFilter, ReferenceSelector } from './selectors';

/** A set of more cells names them by ranges. */
const MOST_KEYS = 1000;

/** What a reference means: cells, or a value of its own. */
type Meaning = { ranges: readonly Rect[] } | { value: CellValue } | { error: string; message: string };

const keyOf = ({ row, col }: OutputCell) => cellKey(row, col);
const cellRange = ({ row, col }: OutputCell): Rect => ({ sr: row, sc: col, er: row, ec: col });
const cells = (found: readonly OutputCell[]): Meaning => ({ ranges: found.map(cellRange) });

/** Tells for each formula of a sheet which cells its references mean. Nothing is computed here. */
export class FormulaBinder {
  readonly #indexes: RuntimeIndexes;
  readonly #hierarchy: HierarchyReader;
  readonly #parsed = new Map<string, ParsedFormula>();
  readonly #candidates = new WeakMap<readonly Rect[], Candidates>();
  readonly #anchored = new WeakMap<readonly Rect[], readonly Rect[]>();

  constructor(
    indexes: RuntimeIndexes,
    readonly merges: MergeIntervalIndex,
  ) {
    this.#indexes = indexes;
    this.#hierarchy = new HierarchyReader(this.#indexes);
  }

  bind(cell: FilledCell): FormulaBinding {
    const source = cell.formula ?? '';
    let parsed = this.#parsed.get(source);
    if (!parsed) {
      parsed = parseFormulaAst(source);
      this.#parsed.set(source, parsed);
    }
    try {
      if (parsed.fault) throw new Error(parsed.fault);
      const place: FormulaPlace = { row: cell.row, col: cell.col, source: cell.source, item: cell.item };
      return { source, refs: parsed.refs.map((ref) => describe(ref, this.#anchor(this.#resolve(ref, place), ref))) };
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

  #resolve({ written, ref, last, selector, filters, wantsSet, isAligned }: FormulaRef, place: FormulaPlace): Meaning {
    if (last) return { ranges: this.#rangeOf(ref, last, place, isAligned) };
    const instances = this.#indexes.of(ref);
    if (filters.length > 0 && instances) {
      const candidates = selector ? this.#chosen(selector, ref, written.token, place) : { ranges: instances.all() };
      return 'ranges' in candidates ? { ranges: this.#filter(candidates.ranges, filters, place) } : candidates;
    }
    if (selector) return this.#chosen(selector, ref, written.token, place);
    // A cell that the template doesn't have is empty, whatever stands in its column.
    if (!instances) return cells([]);
    const one = wantsSet
      ? undefined
      : (chooseDefaultScalar(this.#indexes, ref, place) ?? chooseContextInstance(this.#indexes, ref, place));
    return one ? cells([one]) : { ranges: chooseDefaultSet(this.#indexes, ref, place) };
  }

  /** What a bracket or a mark chooses. */
  #chosen(selector: ReferenceSelector, ref: CellRef, token: string, place: FormulaPlace): Meaning {
    const instances = this.#indexes.of(ref);
    switch (selector.kind) {
      case 'context': {
        const cell = chooseContextInstance(this.#indexes, ref, place);
        return cells(cell ? [cell] : []);
      }
      case 'ordinal': {
        const cell = chooseDefaultScalar(this.#indexes, ref, place) ?? chooseContextInstance(this.#indexes, ref, place);
        return { value: cell ? this.#hierarchy.ordinal(ref, cell, place) : 1 };
      }
      case 'globalSequence': {
        if (!instances) return cells([]);
        const { selectorIndex, horizontalSelectorIndex } = selector;
        if (horizontalSelectorIndex === undefined) {
          if (selectorIndex === 0) return { ranges: instances.all() };
          return cells(instances.cells.slice(selectorIndex - 1, selectorIndex));
        }
        const onRow = instances.onRow(instances.rows[selectorIndex - 1] ?? -1);
        return cells(
          onRow.sort((one, other) => one.col - other.col).slice(horizontalSelectorIndex - 1, horizontalSelectorIndex),
        );
      }
      case 'hierarchical': {
        const { descriptor } = selector;
        if (!descriptor) return { error: '#REF!', message: `Invalid hierarchical reference ${token}.` };
        const { vertical = descriptor.layers?.[0] } = descriptor;
        const target = this.#indexes.near(ref, place, vertical?.dimension);
        return { ranges: target ? this.#hierarchy.resolve(target, ref, descriptor, place) : [] };
      }
    }
  }

  /** The default sets of all template cells between two corners; where their places count, also those that are empty. */
  #rangeOf(one: CellRef, other: CellRef, place: FormulaPlace, isAligned: boolean): readonly Rect[] {
    const range = {
      sr: Math.min(one.row, other.row),
      sc: Math.min(one.col, other.col),
      er: Math.max(one.row, other.row),
      ec: Math.max(one.col, other.col),
    };
    const whole = isAligned ? chooseWholeRange(this.#indexes, range, place) : undefined;
    return whole ?? this.#indexes.within(range).flatMap((ref) => chooseDefaultSet(this.#indexes, ref, place));
  }

  /**
   * Only the first cell of a merge shows its value, so that a reference to any of its cells means that one. Where values
   * belong to those of other cells, each row keeps its own.
   */
  #anchor(meaning: Meaning, { isAligned, last }: FormulaRef): Meaning {
    if (!('ranges' in meaning) || this.merges.size === 0) return meaning;
    const { ranges } = meaning;
    const cell = singleCell(ranges);
    if (cell) return cells([this.#anchorOf(cell)]);
    if (isAligned) return meaning;
    let anchored = this.#anchored.get(ranges);
    if (!anchored) {
      const isApart = ranges.every((range) => this.merges.query(range).next().done);
      // A title over all columns is no part of each.
      const left = last ? Math.min(...ranges.map(({ sc }) => sc)) : 0;
      const anchors = () => cellsOf(ranges).map((member) => this.#anchorOf(member));
      const keys = () => anchors().flatMap((cell) => (cell.col < left ? [] : keyOf(cell)));
      anchored = isApart ? ranges : rangesOfCells(Array.from(new Set(keys()), parseCellKey));
      this.#anchored.set(ranges, anchored);
    }
    return { ranges: anchored };
  }

  #anchorOf({ row, col }: OutputCell): OutputCell {
    const merge = this.merges.find(row, col);
    return merge ? { row: merge.sr, col: merge.sc } : { row, col };
  }

  #filter(ranges: readonly Rect[], filters: readonly ReferenceFilter[], place: FormulaPlace): readonly Rect[] {
    const targets = filters.map(({ right }) => {
      if (right.kind === 'literal') return right.value;
      const cell = chooseContextInstance(this.#indexes, right.ref, place);
      return cell && this.#indexes.valueAt(cell);
    });
    const candidates = this.#candidates.get(ranges) ?? new Candidates(this.#indexes, ranges);
    this.#candidates.set(ranges, candidates);
    return candidates.choose(filters, targets);
  }
}

type Members = Pick<Extract<FormulaReference, { kind: 'set' }>, 'runtimeKeys' | 'runtimeRanges'>;

/** Formulas that mean the same cells share the list of them. */
const membersOfRanges = new WeakMap<readonly Rect[], Members>();

function membersOf(ranges: readonly Rect[]): Members {
  let members = membersOfRanges.get(ranges);
  if (!members) {
    members =
      countCells(ranges) > MOST_KEYS
        ? { runtimeKeys: [], runtimeRanges: [...ranges] }
        : { runtimeKeys: cellsOf(ranges).map(keyOf) };
    membersOfRanges.set(ranges, members);
  }
  return members;
}

/**
 * The record that the grid reads. A reference that means nothing is 0. There may be one on each of a hundred thousand
 * rows, and assigned they are made ten times faster than spread.
 */
function describe({ written, last, selector, filters, wantsSet }: FormulaRef, meaning: Meaning): FormulaReference {
  if ('error' in meaning) return Object.assign({ kind: 'invalid' as const, ...meaning }, written);
  if ('value' in meaning) return Object.assign({ kind: 'literal' as const, value: meaning.value }, written);
  const { ranges } = meaning;
  const isNothing = ranges.length === 0 && !last && filters.length === 0;
  if (isNothing) return Object.assign({ kind: 'literal' as const, value: 0 }, written);
  const cell = singleCell(ranges);
  // What a formula adds up or counts stays a set, however many cells it has.
  const isSet = wantsSet && (!selector || filters.length > 0);
  if (!cell || isSet) return Object.assign({ kind: 'set' as const, ...membersOf(ranges) }, written);
  const { row: runtimeRow, col: runtimeCol } = cell;
  return Object.assign({ kind: 'scalar' as const, runtimeKey: keyOf(cell), runtimeRow, runtimeCol }, written);
}
