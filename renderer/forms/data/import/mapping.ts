/** Which column of a worksheet goes into which field, and the records that come of it. */
import type { FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { sourcesOf } from '../../render/reactions/ruleIndex';
import { withFormulas } from '../../render/reactions/withFormulas';
import type { DisplayNames } from '../../render/registry';
import { applyBindOnSubmit } from '../../render/schema/bind';
import { flatSchemaOf } from '../../render/schema/flat';
import { flatKeyOf, readPath, writePath } from '../../render/schema/paths';
import type { UserSources } from '../../render/values/currentUser';
import { fillDefaults } from '../../render/values/defaults';
import { type CellProblem, toStoredValue } from '../../render/values/storedValue';
import { fieldIn, placeOf, type RecordField } from '../model/fields';

export type RawRow = readonly unknown[];

/** Whether a cell can fill it. */
export const isImportable = ({ widget, isSystem, nestedList }: RecordField): boolean =>
  !isSystem && nestedList === undefined && !/upload|linkedform|^html$/i.test(widget);

const isBlank = (cell: unknown): boolean => cell === undefined || cell === null || String(cell).trim() === '';

/** The first of the rows with the most filled cells: what stands above it is a title. */
export function proposeHeaderRow(rows: readonly RawRow[]): number {
  const filled = rows.slice(0, 20).map((row) => row.filter((cell) => !isBlank(cell)).length);
  return Math.max(0, filled.indexOf(Math.max(...filled)));
}

/** A name for each column, and none twice: "金额", "金额 (2)". */
export function columnHeaders(
  rows: readonly RawRow[],
  headerRow: number,
  fallback: (place: number) => string,
): string[] {
  const width = rows.reduce((most, row) => Math.max(most, row.length), 0);
  const taken = new Set<string>();
  return Array.from({ length: width }, (_, place) => {
    const cell = rows[headerRow]?.[place];
    const title = isBlank(cell) ? fallback(place + 1) : String(cell).trim();
    let name = title;
    for (let number = 2; taken.has(name); number++) name = `${title} (${number})`;
    taken.add(name);
    return name;
  });
}

/** By header the path of a field. */
export type FieldMapping = Readonly<Record<string, string | undefined>>;

/** Columns go into the fields of the same title; of two such columns the second one goes into the second such field. */
export function proposeMapping(headers: readonly string[], fields: readonly RecordField[]): FieldMapping {
  const taken = new Set<string>();
  return Object.fromEntries(
    headers.flatMap((header) => {
      const title = header.replace(/ \(\d+\)$/, '');
      const whole = ({ groups, title: own }: RecordField) => [...groups.map((group) => group.title), own].join('.');
      const field = fields.find(
        (one) => !taken.has(one.path) && [one.title, whole(one)].some((name) => name === header || name === title),
      );
      if (!field) return [];
      taken.add(field.path);
      return [[header, field.path]];
    }),
  );
}

export interface ImportRow {
  /** As the preview numbers it. */
  row: number;
  data: Json;
}

/** A cell that doesn't fit, or what the form has against the row. */
export type RowProblem = { row: number } & (
  | { header: string; cell: string; problem: CellProblem }
  | { message: string; problem?: undefined }
);

interface Conversion {
  rows: readonly RawRow[];
  headerRow: number;
  headers: readonly string[];
  mapping: FieldMapping;
  schema: FormSchema;
  fields: readonly RecordField[];
  names: DisplayNames;
  /** For the defaults of fields that the file has no column for. */
  sources?: UserSources;
  /** What the form has against a record, in words. */
  check?(values: Json): Promise<string[]>;
}

const AT_ONCE = 500;

/**
 * The records below the title row. A row with a cell that doesn't fit is none, nor is one that the form would refuse; it is
 * named. The page stays at hand.
 */
export async function convertRows(conversion: Conversion, signal?: AbortSignal) {
  const { rows, headerRow, schema, names, sources, check } = conversion;
  const columns = inOrder(mappedColumns(conversion));
  const flat = flatSchemaOf(schema);
  const begin = (data: Json): Json => {
    const blank = columns.map(({ field }) => placeOf(field)).filter((path) => readPath(data, path) === undefined);
    const filled = sources ? fillDefaults(data, schema, [], sources) : data;
    return blank.reduce(
      (values, path) => (readPath(values, path) === undefined ? values : writePath(values, path, undefined)),
      filled,
    );
  };
  const ready: ImportRow[] = [];
  const problems: RowProblem[] = [];
  for (let place = headerRow + 1; place < rows.length; place++) {
    if ((place - headerRow) % AT_ONCE === 0) await new Promise((resolve) => setTimeout(resolve));
    if (signal?.aborted) break;
    const cells = rows[place] ?? [];
    if (cells.every(isBlank)) continue;
    let data: Json = {};
    const wrong: RowProblem[] = [];
    for (const { header, place: column, field } of columns) {
      // A default may already say what can be chosen.
      const own = field.choiceRules ? fieldIn(field, withFormulas(begin(data), flat)) : field;
      const hasNone = own !== field && own.options.length === 0 && !isBlank(cells[column]);
      const stored = hasNone ? { problem: 'option' as const } : toStoredValue(own, cells[column], names);
      if (stored.problem) wrong.push({ row: place + 1, header, cell: String(cells[column]), problem: stored.problem });
      else if (stored.value !== undefined) data = writePath(data, placeOf(field), stored.value);
    }
    if (wrong.length) problems.push(...wrong);
    // What stands in columns that are left out makes no record.
    else if (Object.keys(data).length > 0) {
      const values = withFormulas(begin(data), flat);
      const against = (await check?.(values)) ?? [];
      problems.push(...against.map((message) => ({ row: place + 1, message })));
      if (against.length === 0) ready.push({ row: place + 1, data: applyBindOnSubmit(values, flat) });
    }
  }
  return { ready, problems };
}

interface Column {
  header: string;
  place: number;
  field: RecordField;
}

function mappedColumns({ headers, mapping, fields }: Pick<Conversion, 'headers' | 'mapping' | 'fields'>): Column[] {
  const byPath = new Map(fields.map((field) => [field.path, field]));
  return headers.flatMap((header, place) => {
    const field = byPath.get(mapping[header] ?? '');
    return field ? [{ header, place, field }] : [];
  });
}

/**
 * Rows that look like further lines of the record above them, and become records of their own: how many say the same but
 * for their lists, as an export writes them, and how many have nothing but a line.
 */
export function countLines(conversion: Omit<Conversion, 'schema' | 'names'>): { repeated: number; bare: number } {
  const columns = mappedColumns(conversion);
  const own = columns.filter(({ field }) => field.subTable === undefined);
  if (own.length === 0 || own.length === columns.length) return { repeated: 0, bare: 0 };
  const rows = conversion.rows.slice(conversion.headerRow + 1);
  const texts = rows.map((row) => own.map(({ place }) => String(row[place] ?? '')).join('\n'));
  const isBare = (row: RawRow, place: number) =>
    texts[place]!.trim() === '' && columns.some(({ place: column }) => !isBlank(row[column]));
  return {
    repeated: texts.filter((text, place) => text.trim() !== '' && text === texts[place - 1]).length,
    bare: rows.filter(isBare).length,
  };
}

/** Whether the choices of one column follow from what stands in the other. */
const dependsOn = ({ field }: Column, other: Column): boolean => {
  const source = flatKeyOf(placeOf(other.field));
  return (field.choiceRules ?? []).some(({ rule }) => sourcesOf(rule).some((one) => one.source === source));
};

/** First what the choices of others follow from. */
function inOrder(columns: readonly Column[]): Column[] {
  const open = [...columns];
  const sorted: Column[] = [];
  while (open.length > 0) {
    const free = open.findIndex((one) => !open.some((other) => other !== one && dependsOn(one, other)));
    sorted.push(...open.splice(Math.max(free, 0), 1));
  }
  return sorted;
}
