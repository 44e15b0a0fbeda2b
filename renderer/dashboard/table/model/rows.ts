/*
 * Builds table cells on demand from a source of raw values and from the rules of the chart.
 * CellMaker prepares the rules by column once, and a ModelRow holds little more than its position
 * and its details. Reading a cell goes from the row to make, which layers warnings, bars, shapes,
 * alignment, click styles and a readable text colour over the source's value. Cells are not kept,
 * so a second read makes a new one.
 */
import { type PlainRecord, recordOf } from '../../../kernel/records';
import { ALIGNED, columnAlignment, normalizeTextAlign, valueAlignment } from '../rules/alignment';
import { type ProgressRange, progressNumber, progressOf } from '../rules/progress';
import { shapeOf } from '../rules/shapes';
import { textColours } from '../rules/textColour';
import { warningsOf } from '../rules/warnings';
import type { CellProgress, CellShape, CellStyle, TableCell, TableColumn, TableRow, TableSource } from './contracts';
import type { LabelSpan } from './spans';

/** What a row is besides its place among all rows. Rows of a detail table need none of it. */
export interface RowDetails extends Partial<Omit<TableRow, 'position' | 'cells' | 'cell'>> {
  /** What a cell has before any rule. */
  special?(column: number): Partial<TableCell> | undefined;
}

const NO_DETAILS: RowDetails = {};

interface CellSettings {
  source: TableSource;
  columns: readonly TableColumn[];
  chartConfig: PlainRecord;
  /** What clicks make of a column; nothing else of a cell wins over it. */
  clickStyle?(column: TableColumn): CellStyle | undefined;
  /** Of all texts that have none of their own. */
  textColour?: string;
  /** Totals are no part of the range of a bar. */
  isData?(row: number): boolean;
}

/** Makes the cells of a table with all that its rules add, each when somebody reads it. */
export class CellMaker {
  /**
   * A column number picks from the source as well as from the lists built below, so the columns
   * passed in must stand in the order of the source.
   */
  readonly source: TableSource;
  readonly #isData: (row: number) => boolean;
  readonly #colourOn: ReturnType<typeof textColours>;
  readonly #clickStyles: (CellStyle | undefined)[];
  readonly #warnings: ReturnType<typeof warningsOf>;
  readonly #bars: (((row: number) => CellProgress | undefined) | undefined)[];
  readonly #shapes: (((row: number) => CellShape | undefined) | undefined)[];
  readonly #alignments: (keyof typeof ALIGNED | undefined)[];

  constructor({ source, columns, chartConfig, clickStyle, textColour, isData = () => true }: CellSettings) {
    this.source = source;
    this.#isData = isData;
    this.#colourOn = textColours(textColour);
    this.#clickStyles = columns.map((column) => clickStyle?.(column));
    const context = { columns, source };
    const body = recordOf(chartConfig.body);
    this.#warnings = warningsOf(context);
    // The range is handed over as a function, so the scan through all rows waits until the bar
    // rules ask for it.
    this.#bars = columns.map((column) => progressOf(column, context, () => this.#rangeOf(column.index)));
    this.#shapes = columns.map((column) => shapeOf(column, context));
    this.#alignments = columns.map((column) => columnAlignment(column, body));
  }

  /**
   * Rows that are not data are skipped, or a total would stretch the range: with 3, 8 and a total
   * of 11 it is 3 to 8.
   */
  #rangeOf(column: number): ProgressRange | undefined {
    const range = { min: Number.POSITIVE_INFINITY, max: Number.NEGATIVE_INFINITY };
    for (let row = 0; row < this.source.rowCount; row++) {
      const number = this.#isData(row) ? progressNumber(this.source.value(row, column)) : undefined;
      if (number === undefined) continue;
      if (number < range.min) range.min = number;
      if (number > range.max) range.max = number;
    }
    // With no usable number the bounds are still infinite and crossed, and there is no range.
    return range.min > range.max ? undefined : range;
  }

  /**
   * The order of the steps decides who wins: a warning overrides the special style, and a click
   * style overrides both. What special holds replaces even the value and text of the source.
   */
  make({ position, type }: TableRow, column: number, special: Partial<TableCell> | undefined): TableCell {
    const { source } = this;
    const value = source.value(position, column);
    const warned = this.#warnings?.(position, column);
    const cell: TableCell = { value, text: source.text(position, column), style: NO_STYLE, ...special };
    if (warned) {
      cell.style = { ...cell.style, ...warned.style };
      if (warned.writing) cell.writing = warned.writing;
    }
    // Totals and other rows that are not data get neither a bar nor a shape.
    if (type === 'data') {
      cell.progress = this.#bars[column]?.(position);
      cell.shape = this.#shapes[column]?.(position);
    }
    // An alignment in the style so far comes first, then that of the column, then one that fits
    // the value.
    const aligned = normalizeTextAlign(cell.style.textAlign) ?? this.#alignments[column] ?? valueAlignment(value);
    // Cells without a style of their own share one object per alignment. Those objects must not be
    // changed in place, which is why later steps copy the style.
    cell.style = cell.style === NO_STYLE ? ALIGNED[aligned] : { ...cell.style, textAlign: aligned };
    const clicked = this.#clickStyles[column];
    if (clicked) cell.style = { ...cell.style, ...clicked };
    // Read after the click style, which may bring a background or a text colour. A colour is
    // worked out only for a background that has no text colour yet.
    const { backgroundColor, color } = cell.style;
    const readable = backgroundColor && !color ? this.#colourOn(backgroundColor) : undefined;
    if (readable) cell.style = { ...cell.style, color: readable };
    return cell;
  }
}

/**
 * Compared by identity in make, so another empty object would not count as having no style.
 */
const NO_STYLE: Readonly<CellStyle> = {};

export class ModelRow implements TableRow {
  constructor(
    private readonly maker: CellMaker,
    readonly position: number,
    readonly details: RowDetails = NO_DETAILS,
  ) {}

  get key(): string {
    return this.details.key ?? String(this.position);
  }

  get type(): TableRow['type'] {
    return this.details.type ?? 'data';
  }

  get source(): unknown {
    const { columns, value } = this.maker.source;
    return (
      this.details.source ?? Object.fromEntries(columns.map((name, column) => [name, value(this.position, column)]))
    );
  }

  get label(): LabelSpan | undefined {
    return this.details.label;
  }

  get sourceIndex(): number | undefined {
    return this.details.sourceIndex;
  }

  get dimensionTuple(): readonly unknown[] | undefined {
    return this.details.dimensionTuple;
  }

  get totalScopeLevel(): number | undefined {
    return this.details.totalScopeLevel;
  }

  get isGrandTotal(): boolean {
    return this.details.isGrandTotal ?? false;
  }

  get groupKey(): string | undefined {
    return this.details.groupKey;
  }

  get level(): number | undefined {
    return this.details.level;
  }

  cell(column: number): TableCell {
    return this.maker.make(this, column, this.details.special?.(column));
  }

  /**
   * Makes the whole row anew at each read; for a single column, cell is cheaper.
   */
  get cells(): TableCell[] {
    return this.maker.source.columns.map((_, column) => this.cell(column));
  }
}
