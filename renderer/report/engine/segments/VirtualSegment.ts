/*
 * Describes large regions by place and size instead of by stored cells, and answers totals over
 * them from the records. createSegment makes the description from a placed region. SegmentReader
 * turns a formula or a reference into a handle, a plain object that names the segment, the
 * template cell and at times a group or a column. Later the handle is resolved back into stretches
 * of instances, whose values are read one by one. A formula gets a reducer only if its handle
 * covers as many cells as its own reference.
 */
import type { CellValue, FormulaBinding, FormulaReference, Reducer, ValueHandle, Walk } from '../../../contracts/sheet';
import { cellKey, holdsCell, parseCellKey } from '../../../kernel/cells/addresses';
import type { CellRef } from '../../formula/syntax/index';
import type { FilledCell } from '../layouts/cell';
import type { PlacedRegion } from '../placement';
import {
  BLOCK_REPEAT_OPERATOR,
  COLUMNS_OPERATOR,
  CROSS_TABLE_OPERATOR,
  GROUP_DETAIL_OPERATOR,
  NESTED_GROUP_OPERATOR,
  type Operator,
} from '../plan/choose';
import { shouldUseVirtualExecution } from '../plan/estimate';
import type { OperatorDecision } from '../plan/plan';
import type { SheetModel } from '../read/model';
import { countCells, type InstanceSet, type Instances, lowerBound, type RuntimeIndexes } from '../references/instances';
import { readSummary } from './summaries';

/** The rows of one region that nobody stores. Formulas ask it for their totals, and no cell is made for them. */
export interface VirtualSegment {
  type: 'blockRepeat' | 'groupDetail' | 'detail' | 'nested' | 'crossTable' | 'columns';
  regionId: string;
  /**
   * Handles carry this id and find their segment by it, so no two segments of one reader may share
   * it.
   */
  operatorId: string;
  startRow: number;
  rowCount: number;
  colCount: number;
  /** The cells of the template that it repeats. */
  range: PlacedRegion['plan']['range'];
  /** Of groups within groups: the first output row of each outer one, and that behind the last. */
  groupRows?: readonly number[];
  compactIndexBytes: number;
}

const TYPES: Partial<Record<Operator, VirtualSegment['type']>> = {
  [BLOCK_REPEAT_OPERATOR]: 'blockRepeat',
  [GROUP_DETAIL_OPERATOR]: 'groupDetail',
  [NESTED_GROUP_OPERATOR]: 'nested',
  [CROSS_TABLE_OPERATOR]: 'crossTable',
  [COLUMNS_OPERATOR]: 'columns',
};

/** The segment of a finished region; nothing for one that is small after all, or that was to be stored. */
export function createSegment(
  { plan, startRow, nextRow, size, groups }: PlacedRegion,
  { regionId, selectedOperator }: OperatorDecision,
  colCount: number,
): VirtualSegment | undefined {
  const type = TYPES[selectedOperator];
  if (!type || !shouldUseVirtualExecution(size)) return undefined;
  // Groups come as pairs of first and last row, the last included. [0, 31] and [32, 63] become [0,
  // 32, 64], so the end of each group is simply the next entry.
  const groupRows =
    type === 'nested' && groups?.length ? [...groups.map(([first]) => first), groups.at(-1)![1] + 1] : undefined;
  return {
    type: type === 'groupDetail' && plan.isImplicitList ? 'detail' : type,
    regionId,
    operatorId: type === 'nested' ? `${regionId}:nested` : regionId,
    startRow,
    rowCount: nextRow - startRow,
    colCount,
    range: plan.range,
    ...(groupRows && { groupRows }),
    compactIndexBytes: (groupRows?.length ?? 0) * Float64Array.BYTES_PER_ELEMENT,
  };
}

type SetHandle = Extract<ValueHandle, { kind: 'instanceSet' }>;

const VERSION = 1;
/**
 * "12" and "-3.5" pass; "1e3", "+7", ".5" and " 7" don't.
 */
const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?$/;

/** Whether a total means the same by every way of counting: texts and dates don't. */
const isCountable = (value: unknown): boolean =>
  typeof value === 'number' || (typeof value === 'string' && PLAIN_NUMBER.test(value));
const isGap = (value: unknown): boolean => value === undefined || value === null || value === '';

/** Answers formulas from the values of segments. */
export class SegmentReader {
  readonly #indexes: () => RuntimeIndexes;
  /**
   * Filled on first use and never cleared, so what was found for a template cell holds as long as
   * the reader lives.
   */
  readonly #contents = new Map<string, { hasGaps: boolean; isCountable: boolean }>();
  readonly #summaries = new Map<string, ReturnType<typeof readSummary>>();

  constructor(
    readonly segments: readonly VirtualSegment[],
    indexes: () => RuntimeIndexes,
  ) {
    this.#indexes = indexes;
  }

  /** The total that a formula is, if a segment can tell it. */
  reducerOf({ formula = '', row, source }: FilledCell, { refs }: FormulaBinding): FormulaBinding['directReducer'] {
    const [reference, another] = refs;
    if (another || reference?.kind !== 'set' || this.segments.length === 0) return undefined;
    // A refusal is kept too, as the text of its reason, so a formula that stands in many rows is
    // parsed once.
    const summary = this.#summaries.get(formula) ?? readSummary(formula);
    this.#summaries.set(formula, summary);
    if (typeof summary === 'string') return undefined;
    const segment = this.segments.find(({ range }) => holdsCell(range, summary.ref.row, summary.ref.col));
    // A formula that was itself repeated for a record of columns adds up only the instances under
    // that same record.
    const colKeyIndex = source.filling?.colKeys?.record;
    const handle = segment && handleOf(segment, summary.ref, row, colKeyIndex);
    if (!handle || !this.#canReduce(summary)) return undefined;
    const { runtimeRanges, runtimeKeys } = reference;
    // The formula may mean other cells than those that the segment puts together.
    const count = runtimeRanges ? countCells(runtimeRanges) : runtimeKeys.length;
    // First and end are places among the instances, not rows, so their difference is a number of
    // cells. A formula inside a group of 30 whose reference means all 60000 cells fails here and
    // gets no reducer.
    const own = this.#parts(handle).reduce((sum, [, first, end]) => sum + end - first, 0);
    return own === count ? { name: summary.reducer, handle } : undefined;
  }

  /** Of numbers with gaps only the sum is the same whether a gap counts or not. */
  #canReduce({ ref, reducer }: { ref: CellRef; reducer: Reducer }): boolean {
    // With 2, a gap and 4 the sum is 6 either way, but the average is 3 or 2.
    const { hasGaps, isCountable: countable } = this.#contentOf(ref);
    return countable && (!hasGaps || reducer === 'SUM');
  }

  #contentOf(ref: CellRef) {
    const key = cellKey(ref.row, ref.col);
    let content = this.#contents.get(key);
    if (!content) {
      content = { hasGaps: false, isCountable: true };
      // Looks at all instances of the template cell, not at one group. A gap in one group
      // therefore turns away AVERAGE in the others as well.
      for (const instances of this.#indexes().of(ref)?.places ?? []) {
        if (instances.source.cell.formula) content.isCountable = false;
        for (const value of valuesOf(instances, 0, instances.rows.length)) {
          if (isGap(value)) content.hasGaps = true;
          else if (!isCountable(value)) content.isCountable = false;
        }
      }
      this.#contents.set(key, content);
    }
    return content;
  }

  /** Whether a formula counts cells of a region where some have no value. */
  readsGaps({ range }: VirtualSegment, { rows }: SheetModel): boolean {
    return rows.some(({ cells }) =>
      cells.some(({ formula }) => {
        const summary = formula ? readSummary(formula) : '';
        if (typeof summary === 'string' || summary.reducer === 'SUM') return false;
        return holdsCell(range, summary.ref.row, summary.ref.col) && this.#contentOf(summary.ref).hasGaps;
      }),
    );
  }

  resolveReference({ templateRow, templateCol }: FormulaReference, scope?: unknown): ValueHandle | undefined {
    const segment = this.segments.find(({ range }) => holdsCell(range, templateRow, templateCol));
    // A scope that is no number becomes row -1, which lies before all groups and so means the
    // whole segment.
    const row = typeof scope === 'number' ? scope : -1;
    return segment && handleOf(segment, { row: templateRow, col: templateCol }, row);
  }

  *iterateValues(handle: SetHandle, { signal }: Walk = {}): Iterable<CellValue> {
    for (const [instances, first, end] of this.#parts(handle)) {
      for (const value of valuesOf(instances, first, end)) {
        if (signal?.aborted) return;
        // Within a group null and undefined are read as 0; outside one they are passed on as they
        // are.
        yield value ?? (handle.groupIndex === undefined ? value : 0);
      }
    }
  }

  /** The cells that a handle means; none for one that doesn't fit. */
  #parts({ operatorId, operatorVersion, templateCellId, groupIndex, colKeyIndex }: SetHandle): Part[] {
    const segment = this.segments.find((candidate) => candidate.operatorId === operatorId);
    if (!segment || operatorVersion !== VERSION) return [];
    const { groupRows = [], startRow, rowCount } = segment;
    // Of groupRows [0, 32, 64] group 1 gives [32, 64]. Group 2 gives [64] alone, so end is
    // undefined and the handle has no cells.
    const [first, end] =
      groupIndex === undefined ? [startRow, startRow + rowCount] : groupRows.slice(groupIndex, groupIndex + 2);
    if (first === undefined || end === undefined) return [];
    const places = this.#indexes().of(parseCellKey(templateCellId))?.places ?? [];
    return places
      .filter(({ source }) => colKeyIndex === undefined || source.filling?.colKeys?.record === colKeyIndex)
      .map((instances) => [instances, lowerBound(instances.rows, first), lowerBound(instances.rows, end)]);
  }
}

type Part = [instances: InstanceSet['places'][number], first: number, end: number];

function handleOf(segment: VirtualSegment, ref: CellRef, row: number, colKeyIndex?: number): SetHandle {
  const { groupRows = [], operatorId } = segment;
  // Counts the starts at or before the row, less one. With [0, 32, 64] row 40 has two of them and
  // is in group 1. Row 64, the first behind the groups, gets -1 and so the whole segment, as does
  // a row before the first group.
  const group = row < (groupRows.at(-1) ?? 0) ? lowerBound(groupRows, row + 1) - 1 : -1;
  return {
    kind: 'instanceSet',
    operatorId,
    operatorVersion: VERSION,
    templateCellId: cellKey(ref.row, ref.col),
    scopeId: group < 0 ? segment.regionId : `nested-group:${group}`,
    ...(group >= 0 && { groupIndex: group }),
    ...(colKeyIndex !== undefined && { colKeyIndex }),
  };
}

/**
 * Reads a value only when it is asked for, so a walk that stops early spares the rest.
 */
function* valuesOf({ source, items }: Instances, first: number, end: number): Iterable<CellValue> {
  for (let place = first; place < end; place++) yield source.textOf(source.recordOf(items[place]!));
}
