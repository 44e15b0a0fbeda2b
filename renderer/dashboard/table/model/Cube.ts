import type { TableField } from './contracts';
import type { Group, Grouping } from './Grouping';
import type { FrameSource } from './source';

/** The combinations along one side of a cross table, with the fields that they are made of. */
export interface Axis {
  grouping: Grouping;
  fields: readonly TableField[];
}

/** The measures of a cross table for any rows and columns, folded ones too. Each is aggregated from the rows of the dataset. */
export class Cube {
  /** By the levels of both sides where the values of each pair of groups stand. */
  readonly #levels = new Map<string, { source: FrameSource; places: ReadonlyMap<number, number> }>();

  constructor(
    private readonly data: FrameSource,
    private readonly rows: Axis,
    private readonly columns: Axis,
  ) {}

  value(row: Group, column: Group, measure: number): unknown {
    const { source, places } = this.#level(row.level, column.level);
    const place = places.get(row.start * this.columns.grouping.count + column.start);
    return place === undefined ? null : source.value(place, measure);
  }

  #level(row: number, column: number) {
    const key = `${row}:${column}`;
    let known = this.#levels.get(key);
    if (!known) {
      const [down, across] = [this.rows.fields.slice(0, row + 1), this.columns.fields.slice(0, column + 1)];
      const isWhole = down.length === this.rows.fields.length && across.length === this.columns.fields.length;
      const source = isWhole ? this.data : this.data.groupBy([...down, ...across]);
      const [rowItems, columnItems] = [itemsOf(source, this.rows, down), itemsOf(source, this.columns, across)];
      const places = new Map<number, number>();
      for (let place = 0; place < source.rowCount; place++) {
        places.set(rowItems(place) * this.columns.grouping.count + columnItems(place), place);
      }
      known = { source, places };
      this.#levels.set(key, known);
    }
    return known;
  }
}

/** By row of the source the first item of the group that has its values: down to the last of these fields of the axis. */
export function itemsOf(
  source: FrameSource,
  { grouping, fields: all }: Axis,
  fields: readonly TableField[] = all,
): (row: number) => number {
  const { of, firstRows } = source.groupsOf(fields);
  const columns = fields.map(({ uuid }) => source.columns.indexOf(uuid));
  const items = Array.from(firstRows, (row) => grouping.find(columns.map((column) => source.value(row, column))));
  return (row) => items[of[row]!]!;
}
