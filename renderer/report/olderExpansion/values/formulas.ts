/*
 * Links the formulas of an expanded sheet to the output cells that they mean, without computing
 * them. A formula is parsed once per source text, its references are looked up from the place
 * where it stands, and each becomes a literal, a single cell, a set of cells or an error. Lists of
 * cells are cached by the identity of the array that the lookup returns, so such arrays must not
 * be changed afterwards. Separately, a template can be asked beforehand which of its cells are
 * referred to at all.
 */
import type { FormulaBinding, FormulaReference } from '../../../contracts/sheet';
import { cellKey, parseCellKey } from '../../../kernel/cells/addresses';
import type { MergeIntervalIndex } from '../../engine/merges/MergeIntervalIndex';
import type { SheetModel } from '../../engine/read/model';
import { countCells, rangesOfCells } from '../../engine/references/instances';
import { type FormulaRef, type ParsedFormula, parseFormulaAst } from '../../engine/references/parse';
import type { FormulaCell, Instance, SheetWriter } from '../expand/SheetWriter';
import { Lookup } from './lookup';

/** A set of more cells names them by ranges. */
const MOST_KEYS = 1000;

/** Tells whether any formula of a sheet, or any of its conditions, refers to a template cell. */
export function referredCells({ rows }: SheetModel): (row: number, col: number) => boolean {
  const cells = new Set<string>();
  // Ranges are kept as two corners and compared by position, so a large one needn't be listed cell
  // by cell.
  const ranges: Required<Pick<FormulaRef, 'ref' | 'last'>>[] = [];
  for (const { formula } of rows.flatMap((row) => row.cells)) {
    for (const { ref, last, filters, selector } of formula ? parseFormulaAst(formula).refs : []) {
      cells.add(cellKey(ref.row, ref.col));
      if (last) ranges.push({ ref, last });
      const { vertical, horizontal, layers = [] } = (selector?.kind === 'hierarchical' && selector.descriptor) || {};
      // Dimensions of a selector and both sides of a condition count as referred to as well; a
      // literal on the right names no cell.
      const others = [
        ...[vertical, horizontal, ...layers].flatMap((segment) => segment?.dimension ?? []),
        ...filters.flatMap(({ left, right }) => (right.kind === 'contextReference' ? [left, right.ref] : [left])),
      ];
      for (const { row, col } of others) cells.add(cellKey(row, col));
    }
  }
  // Corners may be written in either order: B3:A1 covers the same cells as A1:B3.
  const isBetween = (value: number, one: number, other: number) =>
    value >= Math.min(one, other) && value <= Math.max(one, other);
  return (row, col) =>
    cells.has(cellKey(row, col)) ||
    ranges.some(({ ref, last }) => isBetween(row, ref.row, last.row) && isBetween(col, ref.col, last.col));
}

type Members = Pick<Extract<FormulaReference, { kind: 'set' }>, 'runtimeKeys' | 'runtimeRanges'>;

/** Tells each formula of a sheet which cells its references mean. The grid computes them when it shows them. */
export class FormulaReader {
  readonly #lookup: Lookup;
  readonly #merges: MergeIntervalIndex;
  readonly #parsed = new Map<string, ParsedFormula>();
  readonly #members = new WeakMap<readonly Instance[], Members>();
  /**
   * Kept apart from the other members, because the same found cells give other keys when they are
   * aligned.
   */
  readonly #aligned = new WeakMap<readonly Instance[], Members>();

  constructor(sheet: SheetWriter, merges: MergeIntervalIndex) {
    this.#lookup = new Lookup(sheet);
    this.#merges = merges;
  }

  read(place: FormulaCell): FormulaBinding {
    const source = place.cell.formula ?? '';
    const parsed = this.#parsed.get(source) ?? parseFormulaAst(source);
    this.#parsed.set(source, parsed);
    const { refs, fault } = parsed;
    if (fault === undefined) return { source, refs: refs.map((ref) => this.#describe(ref, place)) };
    // One fault spoils the whole formula: each of its references becomes an error, and the source
    // is kept.
    return {
      source,
      refs: refs.map(({ written }) => ({ ...written, kind: 'invalid', error: '#REF!', message: fault })),
      diagnostics: [{ code: 'FORMULA_BINDING_FAILED', message: fault, severity: 'error' }],
    };
  }

  /**
   * The order of the cases matters: a range goes before conditions, and conditions before the
   * selector. With conditions the reference is first resolved without them, which also ends the
   * recursion, and then narrowed. Without a selector all instances of the cell are candidates.
   */
  #find(reference: FormulaRef, place: FormulaCell): readonly Instance[] {
    const { ref, last, selector, filters, wantsSet } = reference;
    const lookup = this.#lookup;
    if (last) return this.#between(ref, last).flatMap((cell) => lookup.nearest(cell, place));
    if (filters.length > 0) {
      const among = selector ? this.#find({ ...reference, filters: [] }, place) : lookup.instancesOf(ref).all;
      return lookup.filter(among, filters, place);
    }
    switch (selector?.kind) {
      case 'hierarchical':
        return lookup.byPosition(reference, place);
      case 'globalSequence': {
        const { all } = lookup.instancesOf(ref);
        // Positions count from 1, and 0 alone stands for all. Index 3 takes the third instance;
        // index 2 with column 3 takes the third instance on the second row that has any. Past the
        // end nothing is found.
        const { selectorIndex, horizontalSelectorIndex: column } = selector;
        if (column === undefined) return selectorIndex === 0 ? all : all.slice(selectorIndex - 1, selectorIndex);
        const row = [...new Set(all.map((instance) => instance.row))][selectorIndex - 1];
        return all.filter((instance) => instance.row === row).slice(column - 1, column);
      }
      case 'context':
        return lookup.context(ref, place);
      default:
        return wantsSet ? lookup.nearest(ref, place) : lookup.single(ref, place);
    }
  }

  #between(one: FormulaRef['ref'], other: FormulaRef['ref']) {
    const [top, bottom] = [Math.min(one.row, other.row), Math.max(one.row, other.row)];
    const [left, right] = [Math.min(one.col, other.col), Math.max(one.col, other.col)];
    // Goes by cells that the template has, so gaps in a range add nothing.
    return this.#lookup.sheet.model.rows
      .filter(({ index }) => index >= top && index <= bottom)
      .flatMap(({ index, cells }) =>
        cells.filter(({ col }) => col >= left && col <= right).map(({ col }) => ({ row: index, col })),
      );
  }

  /** There may be one on each of many thousand rows, and assigned they are made ten times faster than spread. */
  #describe(reference: FormulaRef, place: FormulaCell): FormulaReference {
    const { written, ref, last, selector, filters, wantsSet } = reference;
    if (selector?.kind === 'ordinal') {
      return { ...written, kind: 'literal', value: this.#lookup.ordinal(ref, place) };
    }
    if (selector?.kind === 'hierarchical' && !selector.descriptor) {
      return {
        ...written,
        kind: 'invalid',
        error: '#REF!',
        message: `Invalid hierarchical reference ${written.token}.`,
      };
    }
    const found = this.#find(reference, place);
    // A plain reference that finds nothing counts as 0, whereas a range or a condition without a
    // match stays an empty set.
    if (found.length === 0 && !last && filters.length === 0) return { ...written, kind: 'literal', value: 0 };
    // A single cell found without a selector, or through conditions, is still a set where one is
    // wanted. Several cells are a set in any case.
    const isSet = wantsSet && (!selector || filters.length > 0);
    // Copied into a new object, since the members are shared with other formulas.
    if (found.length !== 1 || isSet)
      return Object.assign({ kind: 'set' as const }, this.#membersOf(found, reference), written);
    // With A1:A2 merged, an instance on A2 is read from A1.
    const { row, col } = this.#anchorOf(found[0]!);
    return Object.assign(
      { kind: 'scalar' as const, runtimeKey: cellKey(row, col), runtimeRow: row, runtimeCol: col },
      written,
    );
  }

  /** Only the first cell of a merge has a value. */
  #anchorOf({ row, col }: Pick<Instance, 'row' | 'col'>) {
    const merge = this.#merges.size > 0 ? this.#merges.find(row, col) : undefined;
    return merge ? { row: merge.sr, col: merge.sc } : { row, col };
  }

  /** Formulas that mean the same cells share the list of them. */
  #membersOf(found: readonly Instance[], reference: FormulaRef): Members {
    // Aligned cells keep their own places. Three instances inside one merge give three keys here,
    // but a single key once they are moved to its first cell.
    const isAligned = reference.isAligned && found.length > 1;
    const known = isAligned ? this.#aligned : this.#members;
    let members = known.get(found);
    if (!members) {
      const cells = isAligned ? found : found.map((instance) => this.#anchorOf(instance));
      const keys = new Set(cells.map(({ row, col }) => cellKey(row, col)));
      const ranges = keys.size > MOST_KEYS ? rangesOfCells(Array.from(keys, parseCellKey)) : [];
      // With ranges the list of keys is empty, so readers have to look at both. Up to 1000
      // different cells, or if no ranges come out, the keys themselves are given.
      members = countCells(ranges) > 0 ? { runtimeKeys: [], runtimeRanges: ranges } : { runtimeKeys: [...keys] };
      known.set(found, members);
    }
    return members;
  }
}
