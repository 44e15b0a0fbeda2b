import { Cells } from './Cells';
import { Column } from './Column';
import { Groupby } from './Groupby';
import { ofRows, readInput } from './inputShapes';
import { Series } from './Series';

/** A text, or the position of a column that came without a name. */
export type ColumnName = string | number;

interface Selection<Row, Name> {
  /** Labels or positions of rows, or one truth value per row. */
  rows?: readonly (Row | boolean)[];
  columns?: readonly Name[];
}

interface InPlace {
  inplace?: boolean;
}

/**
 * The rows of one dataset result under named columns. Each column can also be reached by its name as a member of the
 * frame, unless the frame has a member of that name. Only operations with `inplace` change a frame.
 */
export class DataFrame {
  readonly $isSeries = false;
  $columns: ColumnName[] = [];
  #cells = new Cells(0, []);
  /** Row labels; without them every row is labelled by its position. */
  #labels: Column | undefined;
  #rowsByLabel: Map<unknown, number[]> | undefined;
  #accessors: string[] = [];

  /** Takes rows, row records, a dictionary of column lists, or a record with `columns` and `data`. */
  constructor(data: unknown, options: { columns?: ColumnName[]; index?: readonly unknown[] } = {}) {
    if (data instanceof Cells) {
      this.#install(options.columns!, data);
    } else {
      const { columns, cells } = readInput(data, options.columns);
      this.#install(columns, cells);
    }
    if (options.index) this.#labels = checkedLabels(options.index, this.size);
  }

  /** A frame over the rows of a server's reply, which shares what was read of them with all other frames over it. */
  static ofReply(reply: { columns: ColumnName[]; data: unknown[][] }): DataFrame {
    return DataFrame.ofCells([...reply.columns], Cells.ofReply(reply.data, reply.columns.length));
  }

  /** A frame of equally long column lists, in their order. */
  static ofColumns(columns: readonly (readonly [ColumnName, readonly unknown[]])[]): DataFrame {
    const cells = columns.map(([, values]) => new Column(values));
    return DataFrame.ofCells(
      columns.map(([name]) => name),
      new Cells(columns[0]?.[1].length ?? 0, cells),
    );
  }

  private static ofCells(columns: ColumnName[], cells: Cells, labels?: Column): DataFrame {
    const frame = new DataFrame(cells, { columns });
    frame.#labels = labels;
    return frame;
  }

  get columns(): ColumnName[] {
    return this.$columns;
  }

  get size(): number {
    return this.#cells.size;
  }

  get $data(): unknown[][] {
    return this.#cells.rows;
  }

  get values(): unknown[][] {
    return this.#cells.rows;
  }

  get $index(): readonly unknown[] {
    return this.#labelColumn.values;
  }

  get index(): readonly unknown[] {
    return this.$index;
  }

  get #labelColumn(): Column {
    const { size } = this;
    this.#labels ??= new Column(() => Array.from({ length: size }, (_, row) => row));
    return this.#labels;
  }

  /** The values of every column, by column position. */
  get $dataIncolumnFormat(): (readonly unknown[])[] {
    return this.#cells.columns.map((column) => column.values);
  }

  /** The column of that name; of a repeated name the last one. */
  column(name: ColumnName): Series | undefined {
    const position = this.#lastPosition(name);
    if (position < 0) return undefined;
    const series = new Series(this.#cells.columns[position]!.values);
    series.$columns = this.$columns[position]!;
    return series;
  }

  /** Reads single cells of a column, without making the list of all its values. Nothing for a column that is not there. */
  reader(name: ColumnName): ((row: number) => unknown) | undefined {
    const column = this.#cells.columns[this.#lastPosition(name)];
    return column && ((row) => column.at(row));
  }

  /** The different values of a column as texts. */
  textsIn(name: ColumnName): readonly string[] {
    return this.#cells.columns[this.#lastPosition(name)]?.codes.texts ?? [];
  }

  /** The same as the column was before its values were changed. */
  sourceReader(name: ColumnName): ((row: number) => unknown) | undefined {
    const column = this.#cells.columns[this.#lastPosition(name)]?.source;
    return column && ((row) => column.at(row));
  }

  getColumnData(name?: ColumnName | null): readonly unknown[] {
    if (name === undefined || name === null || name === '') return this.$data;
    return this.#cells.columns[this.#position(name)]!.values;
  }

  /** From each row label to the rows that carry it. */
  getIndexMap(): Map<unknown, number[]> {
    if (!this.#rowsByLabel) {
      const rowsByLabel = new Map<unknown, number[]>();
      this.$index.forEach((label, row) => {
        const rows = rowsByLabel.get(label);
        if (rows) rows.push(row);
        else rowsByLabel.set(label, [row]);
      });
      this.#rowsByLabel = rowsByLabel;
    }
    return this.#rowsByLabel;
  }

  /** Rows by label and columns by name. */
  loc({ rows, columns = [] }: Selection<unknown, ColumnName> = { rows: [] }): DataFrame {
    if (!Array.isArray(rows)) throw new Error('rows must be an array of labels or booleans');
    if (!Array.isArray(columns)) throw new Error('columns must be an array of column names');
    const chosenRows = isMask(rows) ? rowsOfMask(rows, this.size) : this.#rowsOfLabels(rows);
    const missing = columns.filter((name) => !this.$columns.includes(name));
    if (missing.length > 0) throw new Error(`Columns not found: ${missing.join(', ')}`);
    return this.#select(
      chosenRows,
      columns.map((name) => this.$columns.indexOf(name)),
    );
  }

  /** The parts of the frame that `loc` makes. */
  _loc(options?: Selection<unknown, ColumnName>) {
    const { $data, $columns, $index } = this.loc(options);
    return { data: $data, option: { columns: $columns, index: $index } };
  }

  /** Rows and columns by position; without a list of rows, all of them. */
  iloc({ rows, columns = [] }: Selection<number, number> = { rows: [] }): DataFrame {
    if (rows && !Array.isArray(rows)) throw new Error('rows must be an array of indices or booleans');
    if (!Array.isArray(columns)) throw new Error('columns must be an array of column indices');
    const chosenRows = rows && (isMask(rows) ? rowsOfMask(rows, this.size) : checkedPositions(rows, this.size, 'row'));
    return this.#select(chosenRows ?? null, checkedPositions(columns, this.$columns.length, 'column'));
  }

  /** The rows that a series selects: by truth values, one per row, or by labels. */
  query(series: Series): DataFrame;
  query(series: Series, options: { inplace: true }): undefined;
  query(series: Series, { inplace = false }: InPlace = {}): DataFrame | undefined {
    if (!(series instanceof Series)) throw new Error('series must be a Series');
    const chosen = this.loc({ rows: series.$data });
    if (!inplace) return chosen;
    this.#install(chosen.$columns, chosen.#cells);
    this.#label(chosen.#labels);
    return undefined;
  }

  groupby(keys: ColumnName[]): Groupby {
    return new Groupby(
      this.#cells,
      this.$columns,
      keys,
      keys.map((name) => this.#position(name)),
    );
  }

  rename(names: Record<string, ColumnName | null | undefined>, { inplace = false }: InPlace = {}): DataFrame {
    if (!inplace) {
      const columns = this.$columns.map((name) => (Object.hasOwn(names, name) ? (names[name] ?? name) : name));
      return DataFrame.ofCells(columns, this.#cells);
    }
    try {
      for (const [name, newName] of Object.entries(names)) this.$columns[this.#position(name)] = newName!;
    } finally {
      this.#publishColumns();
    }
    return this;
  }

  /** Removes columns by name, or rows by label. */
  drop({
    index,
    columns,
    inplace = false,
  }: InPlace & { index?: readonly unknown[]; columns?: readonly ColumnName[] } = {}) {
    if (index?.length && columns?.length) throw new Error('Cannot specify both index and columns. Choose one.');
    if (columns?.length) {
      const missing = columns.filter((name) => !this.$columns.includes(name));
      if (missing.length > 0) throw new Error(`Columns not found: ${missing.join(', ')}`);
      const kept = [...this.$columns.keys()].filter((position) => !columns.includes(this.$columns[position]!));
      const names = kept.map((position) => this.$columns[position]!);
      const cells = this.#cells.takeColumns(kept);
      if (!inplace) return DataFrame.ofCells(names, cells);
      this.#install(names, cells);
      return this;
    }
    if (!index?.length) return inplace ? this : DataFrame.ofCells([...this.$columns], this.#cells, this.#labels);
    const dropped = new Set(index);
    const kept: number[] = [];
    this.$index.forEach((label, row) => {
      if (!dropped.has(label)) kept.push(row);
    });
    const remaining = this.#select(kept, []);
    if (!inplace) return remaining;
    this.#install(remaining.$columns, remaining.#cells);
    this.#label(remaining.#labels);
    return this;
  }

  /** Adds a column of the given values, or of one value for all rows. */
  addColumn(
    name: string,
    values: unknown,
    { inplace = false, override = false }: InPlace & { override?: boolean } = {},
  ) {
    if (typeof name !== 'string' || !name.trim()) throw new Error('Column name must be a non-empty string');
    const known = this.$columns.indexOf(name);
    if (known >= 0 && !override) throw new Error(`Column '${name}' already exists. Use override: true to replace it.`);
    const cells = [...this.#cells.columns];
    cells[known >= 0 ? known : cells.length] = this.#newColumn(values);
    const columns = known >= 0 ? [...this.$columns] : [...this.$columns, name];
    const extended = new Cells(this.size, cells);
    if (!inplace) return DataFrame.ofCells(columns, extended, this.#labels);
    this.#install(columns, extended);
    return this;
  }

  #newColumn(values: unknown): Column {
    const { size } = this;
    if (values instanceof Series) {
      if (values.size !== size) throw new Error(`Series size (${values.size}) must match DataFrame size (${size})`);
      return new Column(values.$data);
    }
    if (!Array.isArray(values)) return new Column(() => new Array(size).fill(values));
    if (values.length !== size)
      throw new Error(`Values array length (${values.length}) must match DataFrame size (${size})`);
    return new Column(values);
  }

  /** Adds the rows of another frame, or row records. */
  append(rows: unknown, index?: readonly unknown[] | null, { inplace = false }: InPlace = {}): DataFrame {
    if (rows === null || rows === undefined) throw new Error('Values cannot be null or undefined');
    if (typeof rows !== 'object')
      throw new Error('Invalid values type. Must be DataFrame, array of objects, or object.');
    const added = rows instanceof DataFrame ? rows : new DataFrame(Array.isArray(rows) ? rows : [rows]);
    if (index && !(Array.isArray(index) && index.length === added.size))
      throw new Error('Index must be an array with the same length as the number of rows being appended');

    // The rows join as records: columns go by the texts of their names, and a frame without rows adds none.
    const sources = [this, added].filter((frame) => frame.size > 0);
    const columns = [...new Set(sources.flatMap((frame) => frame.$columns.map(String)))];
    const cells = columns.map((name) =>
      sources.map((frame) => frame.#columnOrEmpty(name)).reduce((column, next) => column.concat(next)),
    );
    const labels = index ?? Array.from({ length: added.size }, (_, row) => this.size + row);
    const joined = new Cells(this.size + added.size, cells);
    const allLabels = this.#labelColumn.concat(new Column(labels));
    if (!inplace) return DataFrame.ofCells(columns, joined, allLabels);
    this.#install(columns, joined);
    this.#label(allLabels);
    return this;
  }

  #columnOrEmpty(name: string): Column {
    return this.#cells.columns[this.#lastPosition(name)] ?? new Column(() => new Array(this.size).fill(undefined));
  }

  print(): void {
    console.log('columns:', this.$columns);
    console.log('data:', this.$data);
    console.log('index:', this.$index);
  }

  /** Replaces rows and columns, and the row labels when some are given. */
  _update(rows: unknown[][], columns: ColumnName[], index?: readonly unknown[]): void {
    const next = ofRows(rows, columns);
    const labels = index && checkedLabels(index, rows.length);
    this.#install(next.columns, next.cells);
    if (labels) this.#label(labels);
  }

  /** The same rows with these columns, in this order and under these names. One that the frame lacks is empty. */
  pick(columns: readonly { from: ColumnName; to: ColumnName }[]): DataFrame {
    const empty = new Column(() => new Array(this.size).fill(null));
    const cells = columns.map(({ from }) => this.#cells.columns[this.$columns.indexOf(from)] ?? empty);
    return DataFrame.ofCells(
      columns.map(({ to }) => to),
      new Cells(this.size, cells),
      this.#labels,
    );
  }

  /** The same frame with the values of some columns changed, once somebody reads them. */
  mapColumns(change: (name: ColumnName, position: number) => ((value: unknown) => unknown) | undefined): DataFrame {
    const cells = this.#cells.columns.map((column, position) => {
      const changeValue = change(this.$columns[position]!, position);
      return changeValue ? column.map(changeValue) : column;
    });
    return DataFrame.ofCells([...this.$columns], new Cells(this.size, cells), this.#labels);
  }

  /** Of the last column whose name has this text. */
  #lastPosition(name: ColumnName): number {
    const text = String(name);
    return this.$columns.findLastIndex((column) => String(column) === text);
  }

  #position(name: ColumnName): number {
    const position = this.$columns.indexOf(name);
    if (position < 0) throw new Error(`${name} is not a column name`);
    return position;
  }

  #rowsOfLabels(labels: readonly unknown[]): number[] {
    const rowsByLabel = this.getIndexMap();
    return labels.flatMap((label) => {
      const rows = rowsByLabel.get(label);
      if (!rows) throw new Error(`Label '${label}' not found in index`);
      return rows;
    });
  }

  /** Null chooses all rows, an empty list of columns all columns. */
  #select(rows: ArrayLike<number> | null, columns: readonly number[]): DataFrame {
    const cells = columns.length > 0 ? this.#cells.takeColumns(columns) : this.#cells;
    const names = columns.length > 0 ? columns.map((position) => this.$columns[position]!) : [...this.$columns];
    if (!rows) return DataFrame.ofCells(names, cells, this.#labels);
    const labels = this.#labels?.take(rows) ?? new Column(() => Array.from(rows));
    return DataFrame.ofCells(names, cells.takeRows(rows), labels);
  }

  #install(columns: ColumnName[], cells: Cells): void {
    this.$columns = columns;
    this.#cells = cells;
    this.#rowsByLabel = undefined;
    this.#publishColumns();
  }

  #label(labels: Column | undefined): void {
    this.#labels = labels;
    this.#rowsByLabel = undefined;
  }

  #publishColumns(): void {
    for (const name of this.#accessors) Reflect.deleteProperty(this, name);
    this.#accessors = [...new Set(this.$columns.map(String))].filter((name) => !(name in this));
    for (const name of this.#accessors) {
      Object.defineProperty(this, name, { get: () => this.column(name), configurable: true });
    }
  }
}

/** A frame's rows may be labelled by anything, also twice by the same. */
function checkedLabels(index: unknown, size: number): Column {
  if (!Array.isArray(index)) throw new Error(`Invalid index: expected an array, got ${typeof index}`);
  if (index.length !== size) throw new Error(`Index length mismatch: expected ${size}, got ${index.length}`);
  return new Column(index);
}

function checkedPositions(positions: readonly unknown[], count: number, kind: 'row' | 'column'): readonly number[] {
  const wrong = positions.filter((position) => !((position as number) >= 0 && (position as number) < count));
  if (wrong.length > 0) throw new Error(`Invalid ${kind} indices: ${wrong.join(', ')}`);
  return positions as readonly number[];
}

const isMask = (rows: readonly unknown[]) => typeof rows[0] === 'boolean';

/** Nothing when every row is chosen: the frame can share its columns then. */
function rowsOfMask(mask: readonly unknown[], size: number): Int32Array | null {
  const rows = new Int32Array(Math.min(mask.length, size));
  let count = 0;
  for (let row = 0; row < rows.length; row++) if (mask[row]) rows[count++] = row;
  return count === size ? null : rows.subarray(0, count);
}
