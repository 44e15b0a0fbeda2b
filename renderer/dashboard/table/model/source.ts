import { getColumnName } from '../../../charts/core/base/texts';
import type { DataHandler } from '../../../charts/core/data/DataHandler';
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import { tidyText } from '../../../kernel/numbers';
import type { TableField, TableSource } from './contracts';

/** What is written of a value that has no format. */
export function toDisplayText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (value instanceof Date) return value.toLocaleString();
  return typeof value === 'object' ? JSON.stringify(value) : tidyText(value);
}

/** The dimensions as they are drawn. One that was drilled into has the levels of the bound one. */
export const drawnDimensions = ({ renderIndexs, bindDimensions }: DataHandler): TableField[] =>
  renderIndexs.map((level, place) => ({ ...level, drill: (bindDimensions[place] ?? level).drill }));

const NO_GROUPS = { of: new Int32Array(), firstRows: new Int32Array() };

/** The rows of the data layer as they stand there: nothing is copied, and only what is shown is formatted. */
export class FrameSource implements TableSource {
  readonly columns: readonly string[];
  readonly #readers: readonly ((row: number) => unknown)[];
  /** What was written for them: an amount without a format shows as "1,399.48". */
  readonly #written: readonly ((row: number) => unknown)[];

  constructor(
    private readonly handler: DataHandler,
    readonly fields: readonly TableField[],
    private readonly frame: DataFrame | null = handler.df,
    /** The drawn rows that count; nothing where all do. */
    private readonly counted?: number[],
  ) {
    this.columns = fields.map(({ uuid }) => uuid);
    this.#readers = this.columns.map((name) => frame?.reader(name) ?? (() => undefined));
    this.#written = this.columns.map((name) => frame?.sourceReader(name) ?? (() => undefined));
  }

  get rowCount(): number {
    return this.frame?.size ?? 0;
  }

  value(row: number, column: number): unknown {
    return this.#readers[column]!(row);
  }

  /** Gives the values of a column. */
  reader(column: number): (row: number) => unknown {
    return this.#readers[column]!;
  }

  text(row: number, column: number): string {
    const value = this.value(row, column);
    const shown = this.handler.formatValue(this.fields[column]!, value);
    return toDisplayText(shown === value ? this.#written[column]!(row) : shown);
  }

  /** Any value of a column, as that column shows its own. */
  write(column: number, value: unknown): string {
    return toDisplayText(this.handler.formatValue(this.fields[column]!, value));
  }

  /** The same columns for some of the dimensions alone, from the rows behind the drawn ones. */
  groupBy(dimensions: readonly TableField[]): FrameSource {
    const ids = dimensions.map(({ uuid }) => uuid);
    return new FrameSource(this.handler, this.fields, this.handler.groupBy(ids, this.counted), this.counted);
  }

  /** Some of the rows, as if the dataset had no others. */
  only(rows: number[]): FrameSource {
    return new FrameSource(this.handler, this.fields, this.frame?.iloc({ rows }), rows);
  }

  /** The first row of each combination of these dimensions. */
  distinct(dimensions: readonly TableField[]): FrameSource {
    const rows = Array.from(this.groupsOf(dimensions).firstRows).sort((one, other) => one - other);
    return new FrameSource(this.handler, this.fields, this.frame?.iloc({ rows }) ?? null);
  }

  /** By row the number of its combination of these dimensions. */
  groupsOf(dimensions: readonly TableField[]): Pick<RowGroups, 'of' | 'firstRows'> {
    return this.frame?.groupby(dimensions.map(({ uuid }) => uuid)).rowGroups ?? NO_GROUPS;
  }

  labelOf(field: TableField): string {
    return this.handler.renames[field.uuid] ?? getColumnName(field);
  }
}
