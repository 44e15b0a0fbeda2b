import type { Rect } from '../../../contracts/sheet';
import { holdsCell, holdsRange } from '../../../kernel/cells/addresses';
import { growsRight } from '../analyze/groups';
import type { RowShape } from '../cells';
import { type ColumnKeys, columnKeysOf, NestedRows } from '../data/nesting';
import { aggregateRegion, isRowDimension } from '../data/regionRows';
import { runsOf } from '../merges/dimensions';
import { joinMerges } from '../merges/index';
import type { ModelRow, TemplateCell } from '../read/model';
import { rangeToRect } from '../read/validate';
import type { FieldRef, RegionPlan } from '../records';
import { ColumnPlaces } from './ColumnPlaces';
import { CellSource, type Filling } from './cell';
import { columnSpans, isAcross } from './crossTable';
import {
  isBlank,
  type Layout,
  type LayoutContext,
  type RegionExpansion,
  RegionWriter,
  recordRows,
  repeats,
  rowsInRange,
} from './layout';
import { ALL, outermostLayer, subtotalOf, summaryRows } from './tiered';

const NO_RECORD = -1;

/** A group of the template with what stands around its lines and in each of them: rows, and the groups within it. */
interface NestedGroup {
  rows: NestedRows;
  before: readonly RowShape[];
  body: readonly (RowShape | NestedGroup)[];
  after: readonly RowShape[];
  /** Of an innermost group: its values that stand once for all lines that repeat them. */
  dimensions: readonly FieldRef[];
  /** Of a group around others: its values that stand on the rows of an inner one. */
  labels: readonly FieldRef[];
  /** The first output row of each line, and the one behind its last. */
  lineRows: number[];
  lineEnds: number[];
  plan: RegionPlan;
}

const isGroup = (part: RowShape | NestedGroup): part is NestedGroup => 'body' in part;

/** The groups inside a group that list anything. */
export const innerGroups = ({ children = [] }: RegionPlan): (RegionPlan & { range: Rect })[] =>
  children
    .filter((child): child is RegionPlan & { range: Rect } => child.range !== null && listsRows(child))
    .sort((one, other) => one.range.sr - other.range.sr || one.range.sc - other.range.sc);

const listsRows = ({ dimensions, measures, details }: RegionPlan) =>
  [...dimensions, ...measures, ...details].some(({ expansion }) => expansion === 'down' || expansion === 'both');

/**
 * Groups within groups, to any depth: for each value of the outer group the inner ones list theirs, each of them in columns
 * of their own if they grow to the right too.
 */
export const expandNested =
  (layOut: (context: LayoutContext) => RegionExpansion): Layout =>
  (context) => {
    const { plan, sourceRows } = context.rows;
    if (!plan.children?.length) return undefined;
    const isTreeByIds = Boolean(plan.tree?.idField && plan.tree.parentField);
    if (plan.layout === 'columns' || isTreeByIds || innerGroups(plan).length === 0) {
      return layOut({ ...context, rows: aggregateRegion({ ...plan, children: undefined }, sourceRows) });
    }
    return new NestedLayout(context).expand();
  };

class NestedLayout {
  readonly #context: LayoutContext;
  readonly #templateRows: readonly ModelRow[];
  readonly #merges: readonly Rect[];
  readonly #keys = new Map<RegionPlan, ColumnKeys>();
  readonly #columns: ColumnPlaces;
  readonly #writer: RegionWriter;
  readonly #found: Rect[] = [];

  constructor(context: LayoutContext) {
    const { model, range, rows, cells, startRow } = context;
    this.#context = context;
    this.#templateRows = rowsInRange(model, range);
    this.#merges = model.merges.map(rangeToRect).filter((merge) => holdsRange(range, merge));
    this.#readColumnKeys(rows.plan);
    const copies = Math.max(1, ...Array.from(this.#keys.values(), ({ frame }) => frame.rowCount));
    this.#columns = new ColumnPlaces(this.#templateRows, range, copies);
    this.#writer = new RegionWriter(cells, startRow);
  }

  expand(): RegionExpansion {
    const { model, range, rows, shift } = this.#context;
    const all = NestedRows.all(rows.sourceRows, rows.plan.measures);
    const outer = this.#groupOf(rows.plan, all, range);
    const writer = this.#writer;
    this.#write(outer, 0);
    this.#mergeValues(outer);
    return {
      nextRow: writer.nextRow,
      coordinates: writer.coordinates,
      columns: this.#keys.size > 0 ? [...this.#columns.templateColumns] : undefined,
      merges: joinMerges(this.#found, this.#carriedMerges()).map(({ sr, sc, er, ec }) => ({
        sr,
        sc: sc + shift,
        er,
        ec: ec + shift,
      })),
      consumedMerges: new Set(model.merges.filter((name) => holdsRange(range, rangeToRect(name)))),
      groups: outer.lineRows.map((first, line) => [first, outer.lineEnds[line]! - 1]),
    };
  }

  /** Each innermost group has column keys of its own, and what stands around it follows those of the first one. */
  #readColumnKeys(plan: RegionPlan): ColumnKeys | undefined {
    const { sourceRows } = this.#context.rows;
    const inner = innerGroups(plan).map((child) => this.#readColumnKeys(child));
    const across = plan.dimensions.filter((dimension) => !isRowDimension(dimension));
    const keys =
      inner.find(Boolean) ??
      (across.length > 0 && sourceRows.rowCount > 0 ? columnKeysOf(sourceRows, across, plan) : undefined);
    if (keys) this.#useColumnKeys(plan, keys);
    return keys;
  }

  /** A table may have its heads in the group around it. */
  #useColumnKeys(plan: RegionPlan, keys: ColumnKeys): void {
    this.#keys.set(plan, keys);
    for (const child of innerGroups(plan)) {
      if (!this.#keys.has(child) && child.measures.some(growsRight)) this.#useColumnKeys(child, keys);
    }
  }

  /** Reads a group of the template. `around` are the lines that it stands in. */
  #groupOf(plan: RegionPlan, outer: NestedRows, range: Rect, siblings: readonly Rect[] = []): NestedGroup {
    // The filter of the region itself has been there already.
    const around = plan === this.#context.rows.plan ? outer : outer.filtered(plan);
    const inner = innerGroups(plan);
    const isInside = ({ row, col }: { row: number; col: number }) =>
      inner.some((child) => holdsCell(child.range, row, col));
    const fields = [...plan.dimensions.filter(isRowDimension), ...plan.details].filter((field) => !isInside(field));
    const isList = inner.length === 0 && plan.noAggregate && !this.#keys.has(plan);
    const rows = around.within(fields, plan, isList);
    const own = this.#templateRows
      .filter(({ index }) => index >= range.sr && index <= range.er)
      .map(({ index, cells }) => ({
        index,
        cells: cells.filter(({ col }) => !siblings.some((sibling) => holdsCell(sibling, index, col))),
      }));
    const shapes = (found: readonly ModelRow[], lines: NestedRows, kind: RowKind) =>
      found.map((row) => this.#shapeOf(row, lines, kind, plan));
    const group = { rows, lineRows: [], lineEnds: [], plan };
    if (inner.length === 0) {
      const isData = ({ index, cells }: ModelRow) =>
        repeats({ index, cells: cells.filter(({ col }) => holdsCell(range, index, col)) });
      const [first, lastData] = [own.findIndex(isData), own.findLastIndex(isData)];
      const last = lastData + recordRows(own, lastData).length - 1;
      return {
        ...group,
        before: shapes(own.slice(0, first), around, 'above'),
        body: shapes(own.slice(first, last + 1), rows, 'data'),
        after: shapes(own.slice(last + 1), around, 'below'),
        dimensions: fields.filter(({ row }) => row === own[first]?.index),
        labels: [],
      };
    }

    const [top, bottom] = [inner[0]!.range.sr, Math.max(...inner.map((child) => child.range.er))];
    const above = own.filter(({ index }) => index < top);
    // What stands above the first value of the group has nothing to do with it.
    const head = above.findIndex(({ index }) => fields.some(({ row }) => row === index));
    const once = head < 0 ? above : above.slice(0, head);
    const isBetween = ({ index }: ModelRow) =>
      index > top && index < bottom && !inner.some((child) => index >= child.range.sr && index <= child.range.er);
    const parts = [
      ...own.filter(isBetween).map((row) => ({ at: row.index, part: this.#shapeOf(row, rows, 'above', plan) })),
      ...inner.map((child) => {
        const others = inner.filter((other) => other !== child).map((other) => other.range);
        return { at: child.range.sr, part: this.#groupOf(child, rows, child.range, [...siblings, ...others]) };
      }),
    ].sort((one, other) => one.at - other.at);
    // Behind totals that the inner groups have of their own stands that of all.
    const hasTotals = parts.some(({ part }) => isGroup(part) && part.after.length > 0);
    const closers = own.filter(({ index }) => index > bottom);
    const below = summaryRows(closers, fields, hasTotals ? ALL : outermostLayer(closers, plan, this.#context.model));
    const closing = below.filter(({ layer }) => layer !== ALL).map(({ row }) => row);
    return {
      ...group,
      before: shapes(once, around, 'above'),
      body: [
        ...shapes(above.slice(once.length), rows, 'above'),
        ...parts.map(({ part }) => part),
        ...shapes(closing, rows, 'below'),
      ],
      after: shapes(
        below.filter(({ layer }) => layer === ALL).map(({ row }) => row),
        around,
        'below',
      ),
      dimensions: [],
      labels: fields.filter(({ row, merge, hasSpan }) => row >= top && (merge || hasSpan)),
    };
  }

  #shapeOf(row: ModelRow, lines: NestedRows, kind: RowKind, plan: RegionPlan): RowShape {
    const { shift } = this.#context;
    const keys = this.#keys.get(plan);
    const rowKeys = kind === 'data' ? { dimensions: lines.keys, frame: lines.frame } : undefined;
    const source = (cell: TemplateCell, filling: Filling, copy = 0) => {
      const value = kind === 'below' ? subtotalOf(cell, plan, filling.frame) : undefined;
      const place = this.#columns.place(cell.col, copy) + shift;
      return new CellSource(cell, row.index, place, { ...filling, plan, rowKeys, value });
    };
    const sources = row.cells.flatMap((cell) => {
      const isRepeated = this.#columns.isRepeated(cell.col) && (growsRight(cell) || isBlank(cell));
      if (!keys || !isRepeated) return source(cell, { frame: lines.frame });
      return Array.from({ length: this.#columns.copies }, (_, copy) => {
        const width = keys.frame.rowCount;
        if (copy >= width) return source(cell, { frame: keys.frame, record: NO_RECORD }, copy);
        const colKeys = { dimensions: keys.dimensions, frame: keys.frame, record: copy };
        if (isAcross(cell)) return source(cell, { frame: keys.frame, record: copy, colKeys }, copy);
        const { frame, table } = lines.crossedBy(keys);
        return source(cell, { frame, record: { table, width, place: copy }, colKeys }, copy);
      });
    });
    return { templateRow: row.index, sources: sources.sort((left, right) => left.col - right.col) };
  }

  /** Writes what a group has for one line of the group around it. */
  #write(group: NestedGroup, around: number): void {
    const writer = this.#writer;
    const { before, body, after, rows, lineRows, lineEnds } = group;
    for (const shape of before) writer.put(shape, around);
    // Without any data the rows that would show them stand once.
    if (rows.lines.count === 0) this.#writeEmpty(group);
    for (let line = rows.starts[around]!; line < rows.starts[around + 1]!; line++) {
      const first = writer.nextRow;
      lineRows.push(first);
      for (const part of body) {
        if (isGroup(part)) this.#write(part, line);
        else writer.put(part, line);
      }
      lineEnds.push(writer.nextRow);
    }
    for (const shape of after) writer.put(shape, around);
  }

  #writeEmpty({ body }: NestedGroup): void {
    for (const part of body) {
      if (!isGroup(part)) continue;
      if (part.body.some(isGroup)) this.#writeEmpty(part);
      else for (const shape of [...part.body, ...part.after] as RowShape[]) this.#writer.put(shape, NO_RECORD);
    }
  }

  /** Lets formulas know the lines of each group, and merges its values: those of the innermost group come first. */
  #mergeValues({ rows, lineRows, lineEnds, body, dimensions, labels, plan }: NestedGroup): void {
    const inner = body.filter(isGroup);
    for (const part of inner) this.#mergeValues(part);
    if (inner.length > 0) {
      this.#context.cells.addRepeated({ plan, range: this.#bodyRange(body), starts: lineRows, keys: rows.keys });
    }
    for (const [level, { col, merge, hasSpan }] of dimensions.entries()) {
      if (!merge && !hasSpan) continue;
      const outer = rows.keys.slice(0, rows.keys.length - dimensions.length);
      for (const [first, last] of runsOf(rows.frame, [...outer, ...dimensions.slice(0, level + 1)])) {
        if (first < last) this.#merge(col, lineRows[first]!, lineRows[last]! + body.length - 1);
      }
    }
    for (const label of labels) {
      lineRows.forEach((first, line) => {
        this.#mergeLabel(label, first, lineEnds[line]!);
      });
    }
  }

  #bodyRange(body: NestedGroup['body']): Rect {
    const rowsOf = (part: RowShape | NestedGroup): number[] =>
      isGroup(part) ? [...part.before, ...part.body, ...part.after].flatMap(rowsOf) : [part.templateRow];
    const rows = body.flatMap(rowsOf);
    const { sc, ec } = this.#context.range;
    return { sr: Math.min(...rows), sc, er: Math.max(...rows), ec };
  }

  /** A value beside the rows of inner groups stands once for all of them, also beside rows below that are free there. */
  #mergeLabel({ row, col }: FieldRef, first: number, end: number): void {
    let start = -1;
    for (let place = first; place <= end; place++) {
      const templateRow = place < end ? this.#templateRowAt(place) : -1;
      if (templateRow === row) start = start < 0 ? place : start;
      else if (start >= 0 && !this.#isFree(templateRow, col)) {
        if (place - start > 1) this.#merge(col, start, place - 1);
        start = -1;
      }
    }
  }

  /** Other regions may have cells on the row. Those of this one were written last. */
  #templateRowAt(row: number): number {
    for (const [shape] of this.#context.cells.shapesOf(row)) return shape.templateRow;
    return -1;
  }

  #isFree(templateRow: number, col: number): boolean {
    const row = this.#templateRows.find(({ index }) => index === templateRow);
    const cell = row?.cells.find((candidate) => candidate.col === col);
    return row !== undefined && (!cell || isBlank(cell));
  }

  #merge(col: number, sr: number, er: number): void {
    const own = this.#merges.find(({ sc }) => sc === col);
    const sc = this.#columns.place(col);
    this.#found.push({ sr, sc, er, ec: sc + (own && own.er > own.sr ? own.ec - own.sc : 0) });
  }

  /** A merge of the template stands wherever its rows stand together. */
  *#carriedMerges(): Iterable<Rect> {
    for (const merge of this.#merges) {
      const spans = columnSpans(merge, this.#columns);
      const height = merge.er - merge.sr;
      for (const row of this.#writer.coordinates.getExpandedRows(merge.sr)) {
        if (height > 0 && this.#templateRowAt(row + height) !== merge.er) continue;
        for (const [sc, ec] of spans) yield { sr: row, sc, er: row + height, ec };
      }
    }
  }
}

/** Where a row stands: above the lines of a group, in each of them, or below them. */
type RowKind = 'above' | 'data' | 'below';
