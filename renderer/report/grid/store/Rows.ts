import { isEqual } from 'lodash';
import type {
  CellArea,
  CellBatch,
  CellBinding,
  CellStyle,
  CellValue,
  Rect,
  RowProvider,
  RowRecord,
  SheetCell,
  Walk,
} from '../../../contracts/sheet';
import { toRect } from '../../../kernel/cells/addresses';
import { type StructureChange, shiftRun } from '../../../kernel/cells/shift';
import { MeasuredSizes, overlay, type Run } from './Axis';
import type { Draft } from './Draft';
import { type LineRecords, LineState } from './LineState';
import { append, Lines } from './Lines';

export interface RowDefaults {
  len: number;
  height: number;
  minHeight: number;
}

/** Rows that were hidden or shown together, so that none of them has to be copied out of the provider. */
export interface RowBand {
  first: number;
  end: number;
  hide: boolean;
}

const BATCH = 200;

/**
 * The cells of a sheet. Those of a large one come from a provider, and stored rows lie over it: a stored row counts
 * instead of the provider's, with all its cells.
 */
export class Rows extends Lines<RowRecord> {
  height: number;
  minHeight: number;
  provider: RowProvider | undefined;
  private hiddenBands: readonly RowBand[] = [];
  private fitted: Run[] = [];
  private measure: (() => ReadonlyMap<number, number>) | undefined;

  constructor({ len, height, minHeight }: RowDefaults, draft?: Draft) {
    super(len, draft);
    this.height = height;
    this.minHeight = minHeight;
  }

  /** The sizes of rows that have none of their own. */
  use({ height, minHeight }: Omit<RowDefaults, 'len'>): void {
    if (this.height !== height) this.resized();
    this.height = height;
    this.minHeight = minHeight;
  }

  /** The former provider ends here, except when it stays. */
  setProvider(provider: RowProvider | undefined): void {
    if (this.provider !== provider) this.provider?.destroy();
    this.provider = provider;
    this.bands = [];
    if (!provider) return;
    const lines: (RowRecord | undefined)[] = [];
    this.state.each((index, row) => {
      lines[index] = row;
    });
    this.state = new LineState(provider.rowCount, lines, true);
  }

  // ---- sizes

  /** Over the provider's rows, and under the stored ones. */
  get bands(): readonly RowBand[] {
    return this.hiddenBands;
  }

  set bands(bands: readonly RowBand[]) {
    this.hiddenBands = bands;
    this.resized();
  }

  protected ownSize({ hide, height }: RowRecord, index: number): number | undefined {
    if (hide ?? (this.provider && this.isHiddenBelow(index))) return 0;
    return height || undefined;
  }

  /**
   * Takes heights for rows that have none of their own, as soon as somebody asks where rows are. They are no part of any
   * record.
   */
  fit(measure: () => ReadonlyMap<number, number>): void {
    this.measure = measure;
    this.resized();
  }

  /** Other rows have other heights. */
  override setData(records: LineRecords<RowRecord>): void {
    this.measure = undefined;
    this.fitted = [];
    super.setData(records);
  }

  private fittedRuns(): Run[] {
    const { measure } = this;
    if (measure) {
      this.measure = undefined;
      this.fitted = [...measure()].map(([first, size]) => ({ first, end: first + 1, size }));
    }
    return this.fitted;
  }

  protected baseRuns(): Run[] {
    const whole = { first: 0, end: this.len, size: this.height };
    const { provider } = this;
    const fitted = this.fittedRuns();
    if (!provider) return overlay([whole], fitted);
    const bands = this.bands.flatMap(({ first, end, hide }) =>
      hide ? [{ first, end, size: 0 }] : overlay(this.shownRuns(provider, first, end), fitted),
    );
    const shown = fitted.filter(({ first }) => !provider.isRowHidden?.(first));
    return overlay(overlay(this.providerRuns(provider, whole), shown), bands);
  }

  private providerRuns(provider: RowProvider, whole: Run): Run[] {
    const { len, height } = this;
    if (provider.rangeReduceIf(0, len, 0, height)) return [whole];
    const sizeOf = (row: number) =>
      provider.isRowHidden?.(row) ? 0 : (provider.getRowHeight?.(row, height) ?? height);
    return [{ ...whole, size: new MeasuredSizes(len, sizeOf) }];
  }

  /** Rows that the provider hides have no height there: it is that of their template row. */
  private shownRuns(provider: RowProvider, first: number, end: number): Run[] {
    const heights = new Map<number, number>();
    const runs: Run[] = [];
    for (let row = first; row < end; row++) {
      const template = provider.getTemplateRow(row);
      const height = heights.get(template) ?? (provider.getRow(row)?.height || this.height);
      heights.set(template, height);
      append(runs, row, height);
    }
    return runs;
  }

  /** Whether a row that the provider may hide was shown since, together with others. */
  isShownAnew(ri: number): boolean {
    return !this.line(ri) && this.bands.some(({ first, end, hide }) => !hide && ri >= first && ri < end);
  }

  private isHiddenBelow(ri: number): boolean {
    const band = this.bands.find(({ first, end }) => ri >= first && ri < end);
    if (band) return band.hide;
    return this.provider?.isRowHidden
      ? this.provider.isRowHidden(ri) === true
      : Boolean(this.provider?.getRow(ri)?.hide);
  }

  override isHide(ri: number): boolean {
    return this.line(ri)?.hide ?? (this.provider !== undefined && this.isHiddenBelow(ri));
  }

  override setHide(first: number, hide: boolean, last = first): void {
    if (!this.provider) {
      super.setHide(first, hide, last);
      return;
    }
    this.state.each((index, row) => {
      if (index >= first && index <= last && row.hide !== hide) this.getOrNew(index).hide = hide;
    });
    const band = { first, end: last + 1, hide };
    const { bands } = this;
    const before = this.totalHeight();
    this.bands = [...this.bands.flatMap((known) => without(known, band)), band].sort(
      (one, other) => one.first - other.first,
    );
    if (this.totalHeight() === before) this.bands = bands;
  }

  getHeight(ri: number): number {
    return this.axis.size(ri);
  }

  setHeight(ri: number, height: number): void {
    this.getOrNew(ri).height = Math.max(height, this.minHeight);
    this.resized();
  }

  sumHeight(min: number, max: number): number {
    return this.axis.start(max) - this.axis.start(min);
  }

  totalHeight(): number {
    return this.axis.total();
  }

  /** The row at a distance below the top of `min`: the row after it, its top from there, and its height. */
  rangeReduceIf(min: number, max: number, distance: number): [next: number, top: number, height: number] {
    if (max <= min) return [min, 0, this.height];
    const top = this.axis.start(min);
    const row = Math.min(this.axis.at(top + distance).index, max - 1);
    return [row + 1, this.axis.start(row) - top, this.axis.size(row)];
  }

  // ---- cells

  /** Whether any row lies over those of the provider. */
  get hasStored(): boolean {
    return this.state.lines.length > 0;
  }

  get(ri: number): RowRecord | undefined {
    return this.line(ri) ?? this.provider?.getRow(ri);
  }

  getCell(ri: number, ci: number): SheetCell | null {
    const row = this.line(ri);
    if (row) return row.cells[ci] ?? null;
    return this.provider?.getCell?.(ri, ci) ?? this.provider?.getRow(ri)?.cells[ci] ?? null;
  }

  protected copyOf(row: RowRecord | undefined, ri: number): RowRecord {
    const known = row ?? this.provider?.getRow(ri);
    const copy = { ...known, cells: { ...known?.cells } };
    // What was folded away or opened in the provider stays so.
    if (!row && this.provider && this.isHide(ri) !== Boolean(known?.hide)) copy.hide = this.isHide(ri);
    return copy;
  }

  protected override isSame(before: RowRecord | undefined, now: RowRecord | undefined): boolean {
    const { cells: cellsBefore = {}, ...lineBefore } = before ?? {};
    const { cells = {}, ...line } = now ?? {};
    if (!isEqual(lineBefore, line)) return false;
    for (const key in { ...cellsBefore, ...cells }) {
      const column = Number(key);
      // An empty cell is as good as none.
      if (cells[column] !== cellsBefore[column] && !isEqual(cellsBefore[column] ?? {}, cells[column] ?? {}))
        return false;
    }
    return true;
  }

  /** A cell to write to for as long as the change lasts. The records and lists in it are shared: replace them. */
  getCellOrNew(ri: number, ci: number): SheetCell {
    const { cells } = this.getOrNew(ri);
    const cell = cells[ci];
    if (cell && this.draft.owns(cell)) return cell;
    const own = this.draft.adopt({ ...cell });
    cells[ci] = own;
    return own;
  }

  /** Puts a cell in the place of another, or only its text or its look. */
  setCell(ri: number, ci: number, cell: SheetCell, what: 'all' | 'text' | 'format' = 'all'): void {
    if (what === 'all') {
      this.getOrNew(ri).cells[ci] = cell;
      return;
    }
    const target = this.getCellOrNew(ri, ci);
    if (what === 'text') {
      writeText(target, cell.text);
      return;
    }
    target.styleRef = cell.styleRef;
    if ((cell.rowSpan ?? 0) > 1) target.rowSpan = cell.rowSpan;
    if ((cell.colSpan ?? 0) > 1) target.colSpan = cell.colSpan;
  }

  removeCell(ri: number, ci: number): void {
    if (this.getCell(ri, ci)) delete this.getOrNew(ri).cells[ci];
  }

  setCellText(ri: number, ci: number, text: CellValue): void {
    writeText(this.getCellOrNew(ri, ci), text);
  }

  setCellPlaceholder(ri: number, ci: number, text: string): void {
    this.getCellOrNew(ri, ci).placeholder = text;
  }

  /** `value` names source and field in one: "orders.amount". */
  setCellBinding(ri: number, ci: number, binding: SheetCell['binding']): void {
    const [, source, field] = (!binding?.source && /^([^.]*)\.(.*)$/s.exec(binding?.value ?? '')) || [];
    this.getCellOrNew(ri, ci).binding = binding && source !== undefined ? { ...binding, source, field } : binding;
  }

  /** The stored rows, from top to bottom. */
  each(visit: (ri: number, row: RowRecord) => void): void {
    this.state.each(visit);
  }

  /** The cells of a stored row, from left to right. */
  eachCells(ri: number, visit: (ci: number, cell: SheetCell) => void): void {
    const cells = this.line(ri)?.cells ?? {};
    for (const key in cells) visit(Number(key), cells[Number(key)]!);
  }

  /** The cells of a column that are stored, or that the provider has at hand. */
  getCols(ci: number): Map<number, SheetCell> {
    const cells = new Map<number, SheetCell>();
    const add = (ri: number, row: RowRecord) => {
      const cell = row.cells[ci];
      if (cell) cells.set(ri, cell);
    };
    this.provider?.eachCachedRow?.((ri, row) => {
      if (!this.line(ri)) add(ri, row);
    });
    this.state.each(add);
    return cells;
  }

  /** Reads an area in batches, wherever its cells come from. A signal ends the walk before the next row. */
  *iterateRange(area: Rect | CellArea, options: Walk = {}): Iterable<CellBatch> {
    const range = toRect(area);
    if (this.provider) {
      yield* this.overProvider(this.provider, range, options);
      return;
    }
    const batchSize = Math.max(1, options.batchSize ?? BATCH);
    for (let first = range.sr; first <= range.er; first += batchSize) {
      const batch = { ...range, sr: first, er: Math.min(first + batchSize - 1, range.er) };
      const cells: CellBatch['cells'] = [];
      for (let row = batch.sr; row <= batch.er; row++) {
        if (options.signal?.aborted) return;
        this.addStored(cells, row, range);
      }
      yield { range: batch, cells };
    }
  }

  private addStored(cells: CellBatch['cells'], row: number, { sc, ec }: Rect): void {
    const stored = this.line(row)?.cells;
    if (!stored) return;
    for (let col = sc; col <= ec; col++) {
      const cell = stored[col];
      if (cell) cells.push({ row, col, cell });
    }
  }

  private *overProvider(provider: RowProvider, range: Rect, options: Walk): Iterable<CellBatch> {
    const stored: number[] = [];
    this.state.each((ri) => ri >= range.sr && ri <= range.er && stored.push(ri));
    for (const batch of provider.iterateRange(range, options)) {
      if (options.signal?.aborted) return;
      const above = stored.filter((ri) => ri >= batch.range.sr && ri <= batch.range.er);
      if (above.length === 0) {
        yield batch;
        continue;
      }
      const cells = batch.cells.filter(({ row }) => !this.line(row));
      for (const row of above) this.addStored(cells, row, range);
      yield { range: batch.range, cells: cells.sort((one, other) => one.row - other.row || one.col - other.col) };
    }
  }

  /** The last row and column that anything shows in; -1 and 0 in an empty sheet. Merged cells count whole. */
  maxCell(styles: readonly CellStyle[]): [row: number, column: number] {
    const { provider } = this;
    // One that can't tell counts as full.
    const whole = provider ? [provider.rowCount - 1, provider.colCount - 1] : [-1, 0];
    let [lastRow = -1, lastColumn = 0] = provider?.maxCell?.([...styles]) ?? whole;
    // It has all rows of the template, also those that were emptied.
    const isEmpty = (ri: number) => !Object.values(this.get(ri)?.cells ?? {}).some((cell) => isUsed(cell, styles));
    while (provider && lastRow >= 0 && isEmpty(lastRow)) lastRow--;
    this.state.each((ri, { cells }) => {
      for (const key in cells) {
        const cell = cells[Number(key)]!;
        if (!isUsed(cell, styles)) continue;
        const [moreRows, moreColumns] = cell.merge ?? [0, 0];
        lastRow = Math.max(lastRow, ri + moreRows);
        lastColumn = Math.max(lastColumn, Number(key) + moreColumns);
      }
    });
    return [lastRow, lastColumn];
  }

  // ---- coming and going

  /** The same as `restructure` for the columns of all rows. */
  restructureColumns(change: StructureChange): void {
    const moved = this.withRows(this.state, (row) => {
      const cells: RowRecord['cells'] = {};
      let isMoved = false;
      for (const key in row.cells) {
        const ci = Number(key);
        const place = shiftRun(ci, ci, change);
        isMoved ||= place?.[0] !== ci;
        if (place) cells[place[0]] = row.cells[ci]!;
      }
      return isMoved ? { ...row, cells } : row;
    });
    if (moved !== this.state) this.state = this.draft.adopt(moved);
  }

  /**
   * The same rows with other cells in place of those that hold a formula or a warning. `columns`: how many there are at
   * most.
   */
  withCells(
    state: LineState<RowRecord>,
    columns: number,
    rewrite: (cell: SheetCell) => SheetCell,
  ): LineState<RowRecord> {
    return this.withRows(state, (row) => {
      let cells: RowRecord['cells'] | undefined;
      for (let ci = 0; ci < columns; ci++) {
        const cell = row.cells[ci];
        if (cell === undefined || !namesCells(cell)) continue;
        const rewritten = rewrite(cell);
        if (rewritten !== cell) {
          cells ??= { ...row.cells };
          cells[ci] = rewritten;
        }
      }
      return cells ? { ...row, cells } : row;
    });
  }

  private withRows(state: LineState<RowRecord>, replace: (row: RowRecord) => RowRecord): LineState<RowRecord> {
    let replaced: typeof state | undefined;
    state.each((ri, row) => {
      const next = replace(row);
      if (next === row) return;
      replaced ??= state.copy();
      replaced.lines[ri] = next;
    });
    return replaced ?? state;
  }
}

/** The text by which a template cell shows its field. */
const nameOfField = ({ source, field, value }: CellBinding) => (source ? `${source}.${field}` : value);

/** What was known of the former text goes with it: its field, its formula, where that led, and its result. */
function writeText(cell: SheetCell, text: CellValue): void {
  cell.text = text;
  if (cell.binding?.field && text !== nameOfField(cell.binding)) delete cell.binding;
  for (const key of ['formula', 'formulaBinding', 'cacheResult', 'error'] as const) delete cell[key];
}

const isFormula = (text: unknown) => typeof text === 'string' && text.charCodeAt(0) === 61;
const namesCells = ({ text, formula, warn, links }: SheetCell) =>
  isFormula(text) || formula !== undefined || warn !== undefined || links !== undefined;

function isUsed(cell: SheetCell, styles: readonly CellStyle[]): boolean {
  const { text, binding, formula, slash, type, valueType, styleRef } = cell;
  if (String(text ?? '').trim() !== '' || formula || slash?.text) return true;
  return (
    Boolean(binding) || type === 10 || valueType === 10 || Boolean(styleRef !== undefined && styles[styleRef]?.bgcolor)
  );
}

function without(band: RowBand, { first, end }: RowBand): RowBand[] {
  const left = [
    { ...band, end: Math.min(band.end, first) },
    { ...band, first: Math.max(band.first, end) },
  ];
  return left.filter((part) => part.first < part.end);
}
