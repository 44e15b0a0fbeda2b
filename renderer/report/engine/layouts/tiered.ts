import type { Rect } from '../../../contracts/sheet';
import { holdsCell, holdsRange } from '../../../kernel/cells/addresses';
import { type CellRef, type FormulaNode, parseFormulaText, REPORT } from '../../formula/syntax/index';
import type { RowShape } from '../cells';
import { groupBy, totalsOf, valuesOf } from '../data/group';
import { layersOf } from '../data/layers';
import { isRowDimension, type RegionRows } from '../data/regionRows';
import type { ReadonlyDataFrame } from '../data/store';
import type { ModelRow, SheetModel, TemplateCell } from '../read/model';
import { beginsPages } from '../read/paging';
import { rangeToRect } from '../read/validate';
import type { FieldRef, RegionPlan } from '../records';
import { parseFormulaAst, takesSet } from '../references/parse';
import { CellSource, type ClosedGroups } from './cell';
import {
  type LayoutContext,
  onceSource,
  type RegionExpansion,
  RegionWriter,
  recordRows,
  repeats,
  rowsInRange,
} from './layout';

/** The layer of rows that close the whole region. */
export const ALL = -1;

/** A row below the data, and the dimension whose groups it closes. */
interface SummaryRow {
  row: ModelRow;
  layer: number;
}

/** A list of groups within groups. Below the row with the data stand rows that close the groups of a dimension, or all. */
export function expandTieredSubtotal(context: LayoutContext): RegionExpansion | undefined {
  const { model, rows, range, startRow, shift, cells } = context;
  const shape = tieredShape(model, rows.plan);
  if (!shape) return undefined;
  const { templateRows, dataRow, lastDataRow, dimensions, isAlone } = shape;

  const below = templateRows.filter(({ index }) => index > lastDataRow);
  const summaries = summaryRows(below, dimensions, outermostLayer(below, rows.plan, model));
  const layers = layersOf(rows, dimensions);
  const writer = new RegionWriter(cells, startRow);
  for (const row of templateRows.filter(({ index }) => index < dataRow.index)) {
    const sources = row.cells.map((cell) => onceSource(cell, row.index, cell.col + shift, rows));
    writer.put({ templateRow: row.index, sources });
  }

  const shapeOf = (row: ModelRow, frame: ReadonlyDataFrame, closes: ClosedGroups): RowShape => ({
    templateRow: row.index,
    sources: row.cells.map((cell) => {
      // What an author has left empty in a single total stays so, on whatever page it stands.
      const value = isAlone && !cell.binding ? undefined : subtotalOf(cell, rows.plan, frame);
      const filling = { frame, plan: rows.plan, closes, value };
      return new CellSource(cell, row.index, cell.col + shift, filling);
    }),
  });
  const tiers = dimensions.map((_, layer) => {
    const starts = new Int32Array(layers.groups[layer]!.count);
    const columns = dimensions.slice(0, layer + 1).map(({ col }) => col);
    const own = summaries.filter((summary) => summary.layer === layer).map(({ row }) => row);
    const frame = own.length > 0 ? layers.totals(layer) : layers.frame;
    return { starts, rows: own, shapes: own.map((row) => shapeOf(row, frame, { starts, columns })) };
  });
  const merges = new DimensionStretches(shape, model, rows, shift);
  const dataShapes = templateRows
    .filter(({ index }) => index >= dataRow.index && index <= lastDataRow)
    .map(({ index, cells: templateCells }) => ({
      templateRow: index,
      sources: templateCells.map(
        (cell) => new CellSource(cell, index, cell.col + shift, { frame: layers.frame, plan: rows.plan }),
      ),
    }));

  const firstRow = writer.nextRow;
  const groups: [number, number][] = [];
  const { rowCount } = layers.frame;
  for (let record = 0; record < rowCount; record++) {
    for (const [layer, { of }] of layers.groups.entries()) {
      if (record > 0 && of[record] === of[record - 1]) continue;
      tiers[layer]!.starts[of[record]!] = writer.nextRow;
      merges.open(layer, writer.nextRow);
    }
    for (const shape of dataShapes) writer.put(shape, record);
    for (let layer = dimensions.length - 1; layer >= 0; layer--) {
      const { of } = layers.groups[layer]!;
      if (record + 1 < rowCount && of[record + 1] === of[record]) break;
      const tier = tiers[layer]!;
      tier.shapes.forEach((shape, place) => {
        merges.cut(tier.rows[place]!, writer.nextRow);
        writer.put(shape, of[record]);
      });
      merges.close(layer, writer.nextRow);
      if (layer === 0) groups.push([tier.starts[of[record]!]!, writer.nextRow - 1]);
    }
  }

  const all = totalsOf(rows.sourceRows, groupBy(rows.sourceRows, []), [], rows.plan.measures);
  for (const { row } of summaries.filter(({ layer }) => layer === ALL)) {
    writer.put(shapeOf(row, all, { starts: [firstRow], columns: [] }));
  }
  const consumed = model.merges.filter((name) => {
    const merge = rangeToRect(name);
    const isOfRecord = merge.sr >= dataRow.index && merge.er <= lastDataRow;
    return holdsRange(range, merge) && merge.er > merge.sr && merge.er >= dataRow.index && !isOfRecord;
  });
  return {
    nextRow: writer.nextRow,
    coordinates: writer.coordinates,
    merges: merges.found,
    consumedMerges: new Set(consumed),
    groups,
  };
}

/**
 * Groups to close need at least two rows below the data, or a single total where each of them begins a page. A single
 * dimension has groups only where its records are listed: added up, each is one row.
 */
export function tieredShape(model: SheetModel, plan: RegionPlan) {
  const { range, layout, children, tree, noAggregate } = plan;
  if (!range || layout !== 'expand' || children?.length || tree) return undefined;
  const templateRows = rowsInRange(model, range);
  const dataRow = templateRows.find(repeats);
  if (!dataRow || plan.dimensions.some((dimension) => !isRowDimension(dimension))) return undefined;
  const dimensions = plan.dimensions.filter(({ row }) => row === dataRow.index);
  const lastDataRow = recordRows(templateRows, templateRows.indexOf(dataRow)).at(-1)!.index;
  const below = model.rows.filter(({ index }) => index > lastDataRow && index <= range.er);
  const hasTotal = () => templateRows.some(({ index, cells }) => index > lastDataRow && cells.some(isTotal));
  const isAlone = below.length < 2;
  if (isAlone && !(beginsPages(model, plan) && hasTotal())) return undefined;
  return dimensions.length >= (noAggregate ? 1 : 2)
    ? { templateRows, dataRow, lastDataRow, dimensions, isAlone }
    : undefined;
}

type TieredShape = NonNullable<ReturnType<typeof tieredShape>>;

const textIn = ({ text }: TemplateCell) => text !== undefined && text !== null && text !== '';
const isTotal = ({ formula, binding }: TemplateCell) => Boolean(formula || binding);

/**
 * The last row closes the dimension left of which its label stands, or the outermost layer when it stands first. Each row
 * above it closes the next inner dimension, or one further in when its label says so.
 */
export function summaryRows(
  rows: readonly ModelRow[],
  dimensions: readonly FieldRef[],
  outermost: number = ALL,
): SummaryRow[] {
  const summaries: SummaryRow[] = [];
  for (const row of rows.toReversed()) {
    const label = row.cells.find(textIn)?.col ?? 0;
    // A single total of an invoice is never that of a part of it.
    const isAlone = rows.length === 1 && outermost !== ALL;
    const own = isAlone ? outermost : dimensions.filter(({ col }) => col < label).length - 1;
    const outer = summaries.find(({ row: { cells } }) => cells.length > 0);
    const next = outer && outermost === ALL ? outer.layer + 1 : outermost;
    // A row without cells is a gap at the end, or above what stands on each page.
    const layer = row.cells.length === 0 ? (outer ? outermost : ALL) : Math.max(own, next);
    summaries.unshift({ row, layer: Math.min(layer, dimensions.length - 1) });
  }
  return summaries;
}

/** "Total: "&SUM(C2) shows what SUM(C2) shows. */
const partsOf = (node: FormulaNode): FormulaNode[] =>
  node.kind === 'binary' && node.operator === '&' ? [node.left, node.right].flatMap(partsOf) : [node];

const OF_ALL = 'all';

/**
 * What the rows below a group may close: all of it, or each of its values where these begin a page, as on invoices. Only a
 * total of totals, or one that another row has already, is then that of all.
 */
export function outermostLayer(rows: readonly ModelRow[], plan: RegionPlan, model: SheetModel): number {
  if (!beginsPages(model, plan)) return ALL;
  const merges = model.merges.map(rangeToRect);
  const isCovered = (row: number, col: number) =>
    merges.some((merge) => holdsCell(merge, row, col) && (merge.sr !== row || merge.sc !== col));
  const isBelow = ({ row }: CellRef) => row >= rows[0]!.index;
  const fieldAt = ({ row, col }: CellRef) =>
    model.rows.find(({ index }) => index === row)?.cells.find((cell) => cell.col === col)?.binding?.field;
  const totalIn = (part: FormulaNode, written: string): string | undefined => {
    if (part.kind === 'function' && takesSet(part.name) && part.args.length === 1) {
      const [of] = part.args;
      if (of?.kind === 'function' && of.name.toUpperCase() === 'GETFIELD') return OF_ALL;
      if (of?.kind === 'reference' && of.sheetName === undefined) {
        if (of.qualifiers.length > 0 || isBelow(of.ref)) return OF_ALL;
        const field = fieldAt(of.ref);
        if (field) return `${part.name.toLowerCase()} ${field}`;
      }
    }
    const addsUp = parseFormulaAst(written).refs.some((one) => (one.wantsSet || one.isAligned) && !isBelow(one.ref));
    return addsUp ? written : undefined;
  };
  const totalsIn = (row: number, cell: TemplateCell): (string | undefined)[] => {
    const { formula, binding } = cell;
    if (formula) {
      const parts = partsOf(parseFormulaText(formula, REPORT, true)!);
      return parts.map((part) => totalIn(part, formula.slice(part.start, part.end)));
    }
    if (binding ? binding.role !== 'measure' : textIn(cell) || isCovered(row, cell.col)) return [];
    const measure = binding ?? plan.measures.find(({ col }) => col === cell.col);
    return [measure && `${measure.aggregate ?? 'sum'} ${measure.field}`];
  };
  const totals = rows.flatMap(({ index, cells }) => [...new Set(cells.flatMap((cell) => totalsIn(index, cell)))]);
  const shown = totals.filter((total) => total !== undefined);
  return shown.includes(OF_ALL) || new Set(shown).size < shown.length ? ALL : 0;
}

/** An empty cell below a measure shows its subtotal, a bound one that of its own field. */
export function subtotalOf(cell: TemplateCell, { measures }: RegionPlan, frame: ReadonlyDataFrame) {
  if (cell.formula || textIn(cell)) return undefined;
  const measure = cell.binding ?? measures.find(({ col }) => col === cell.col);
  return measure && valuesOf(frame, measure);
}

/**
 * The values of dimensions that stand once for their group, the rows that close it included. A row with a label in the
 * dimension's own column cuts the merge, so that the label shows.
 */
class DimensionStretches {
  readonly found: Rect[] = [];
  readonly #columns: readonly (Pick<Rect, 'sc' | 'ec'> & { col: number; merges: boolean })[];
  readonly #starts: (number | undefined)[] = [];

  constructor({ dimensions, lastDataRow }: TieredShape, { merges }: SheetModel, { plan }: RegionRows, shift: number) {
    const ranges = merges.map(rangeToRect);
    this.#columns = dimensions.map(({ row, col, merge, hasSpan }, layer) => {
      const own = ranges.find(({ sr, sc }) => sr === row && sc === col);
      const isList = plan.noAggregate || layer < dimensions.length - 1;
      const isOneLine = own?.er === lastDataRow && own.ec === col;
      const asksForMerge = merge || (hasSpan && !isOneLine);
      return { col, sc: col + shift, ec: (own?.ec ?? col) + shift, merges: isList && Boolean(asksForMerge) };
    });
  }

  open(layer: number, row: number): void {
    this.#starts[layer] = row;
  }

  cut({ cells }: ModelRow, row: number): void {
    this.#columns.forEach(({ col }, layer) => {
      const hasLabel = cells.some((cell) => cell.col === col && (cell.formula || textIn(cell)));
      if (this.#starts[layer] === undefined || !hasLabel) return;
      this.close(layer, row);
      this.#starts[layer] = row + 1;
    });
  }

  /** The stretch ends above the given row. */
  close(layer: number, row: number): void {
    const start = this.#starts[layer];
    const { sc, ec, merges } = this.#columns[layer]!;
    if (merges && start !== undefined && row - start > 1) this.found.push({ sr: start, sc, er: row - 1, ec });
    this.#starts[layer] = undefined;
  }
}
