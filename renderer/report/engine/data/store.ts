import type { RawData, RawRows } from '../../../contracts/reportTemplate';
import type { CellValue } from '../../../contracts/sheet';
import { columnsOfReply } from '../../../kernel/frame/Cells';
import { Column } from '../../../kernel/frame/Column';
import { isRecord } from '../../../kernel/records';
import type { SheetModel } from '../read/model';
import { withOrigin } from './origins';
import { PeriodDates, recordField } from './periods';

/** How a frame finds the values of a field. After a join, two sources may have a field of the same name. */
type ReadField = (field: string, source?: string) => Column | undefined;

/**
 * Rows of data that nobody changes. Steps that leave out, order, join or group rows give frames that read the same
 * values where they stand: no step copies rows.
 */
export class ReadonlyDataFrame {
  readonly #columns = new Map<string, Column | undefined>();
  readonly #read: ReadField;

  constructor(
    readonly rowCount: number,
    /** The names that sort rules may mean; records may hold more. */
    readonly fields: readonly string[],
    read: ReadField,
  ) {
    this.#read = read;
  }

  /** Rows as they came, of a dataset if it is named. */
  static of(rows: RawRows, dataset?: string): ReadonlyDataFrame {
    const frame = Array.isArray(rows) ? ofRecords(rows) : ofLists(rows.columns, rows.data);
    return new ReadonlyDataFrame(frame.rowCount, frame.fields, (field) =>
      withOrigin(frame.column(field), dataset === undefined ? undefined : { dataset, field }),
    );
  }

  /** The values of a field; nothing when no row has it. */
  column(field: string, source?: string): Column | undefined {
    const key = source === undefined ? field : `${field}\0${source}`;
    if (!this.#columns.has(key)) this.#columns.set(key, this.#read(field, source));
    return this.#columns.get(key);
  }

  /** The same by a name that may have its source before it: "orders.amount". */
  find(name: string): Column | undefined {
    const point = name.indexOf('.');
    return this.column(name) ?? (point < 0 ? undefined : this.column(name.slice(point + 1), name.slice(0, point)));
  }

  /** The given rows, in this order. */
  take(rows: Int32Array): ReadonlyDataFrame {
    return new ReadonlyDataFrame(rows.length, this.fields, (field, source) => {
      const column = this.column(field, source);
      return column && withOrigin(column.take(rows), { column, rows });
    });
  }

  /** The same rows, which can also be grouped by the periods of their dates. */
  withPeriods(dates: PeriodDates): ReadonlyDataFrame {
    return new ReadonlyDataFrame(this.rowCount, this.fields, (field, source) => {
      const dateOf = dates.of(field);
      return dateOf ? this.column(recordField(field), source)?.map(dateOf) : this.column(field, source);
    });
  }

  /** The same rows with other columns in place of their own, or beside them. */
  with(columns: ReadonlyMap<string, Column>): ReadonlyDataFrame {
    return new ReadonlyDataFrame(
      this.rowCount,
      this.fields,
      (field, source) => columns.get(field) ?? this.column(field, source),
    );
  }
}

function ofRecords(records: readonly Record<string, CellValue>[]): ReadonlyDataFrame {
  const fields = Object.keys(records.find(Boolean) ?? {});
  return new ReadonlyDataFrame(records.length, fields, (field) => {
    // Servers leave out what has no value, so that the first record need not have all fields.
    const isThere = fields.includes(field) || records.some((record) => record && Object.hasOwn(record, field));
    return isThere ? Column.of(records.length, (row) => records[row]?.[field]) : undefined;
  });
}

function ofLists(names: readonly string[], rows: CellValue[][]): ReadonlyDataFrame {
  // All who show the same reply share what was read of it.
  const columns = columnsOfReply(rows, names.length);
  return new ReadonlyDataFrame(rows.length, names, (field) => columns[names.lastIndexOf(field)]);
}

/** The frames of one sheet, by every name that its data sources go by. */
export class DataStore {
  readonly #frames: ReadonlyMap<string, ReadonlyDataFrame>;
  /** Those of the months that its dates are grouped by. Other sheets may have the same. */
  dates = new PeriodDates(() => []);

  constructor(frames: Iterable<[string, ReadonlyDataFrame]>) {
    this.#frames = new Map(frames);
  }

  get sourceIds(): string[] {
    return [...this.#frames.keys()];
  }

  has(source: string): boolean {
    return this.#frames.has(source);
  }

  get(source: string): ReadonlyDataFrame {
    const frame = this.#frames.get(source);
    if (!frame) throw new Error(`DataSource "${source}" not found in store`);
    return frame;
  }
}

/**
 * Finds the rows of each data source. One without rows is left out, and so are its cells' values. Sheets of one report
 * share the `frames` that were made of its datasets.
 */
export function resolve(
  model: SheetModel,
  rawData: RawData,
  params: unknown,
  frames = new Map<string, ReadonlyDataFrame>(),
): DataStore {
  // The grid passes no values, so that a missing one is no fault.
  if (model.parameters && !isRecord(params)) throw new Error('Report parameters must be a record of values');
  const owned = new Set(model.dataSources.map(({ name }) => name));
  return new DataStore(
    model.dataSources.flatMap(({ name, sourceRef, id, displayName }) => {
      const names = [...new Set([name, sourceRef, id].filter((known) => known !== undefined))];
      const found = [...names, displayName ?? name].find((known) => Object.hasOwn(rawData, known) && rawData[known]);
      if (found === undefined) return [];
      const frame = frames.get(found) ?? ReadonlyDataFrame.of(rawData[found]!, found);
      frames.set(found, frame);
      // A source may refer to one whose name is another's by now.
      return names.flatMap((known): [string, ReadonlyDataFrame][] =>
        known === name || !owned.has(known) ? [[known, frame]] : [],
      );
    }),
  );
}
