import type { RawData, RawRows, ReportV2Config, TemplateGroup } from '../../contracts/reportTemplate';
import type { CellValue } from '../../contracts/sheet';
import { listed } from '../engine/read/parse';

/** As many rows are looked at, and more different values than this among them stand for thousands. */
const SAMPLE = 4000;
const MANY = 2500;
/** Fewer rows are ready before the page could send them. */
const LEAST_ROWS = 20_000;
/** The worker's copy has to fit into the memory of the page beside the rows themselves. */
const MOST_CELLS = 25_000_000;

/**
 * Whether a report is better expanded beside the page. Sending the rows holds the page up as well, and for most reports
 * longer than the work itself: only those that put thousands of different values in order take several times as long.
 */
export function sortsManyValues({ sheets }: ReportV2Config, rawData: RawData): boolean {
  if (Object.values(rawData).reduce((sum, rows) => sum + cellCount(rows), 0) > MOST_CELLS) return false;
  return sheets.some(({ rows = [], groups = [] }) => {
    const bindings = rows.flatMap(({ cells }) => cells.flatMap(({ binding }) => binding ?? []));
    const sorted = bindings.filter(({ role, sort }) => role === 'dimension' || sort).map(({ field }) => field);
    const fields = [...new Set([...sorted, ...groups.flatMap(sortedFields)])];
    const sources = new Set(bindings.map(({ source }) => source));
    return [...sources].some((source) => {
      const values = Object.hasOwn(rawData, source) ? readerOf(rawData[source]!) : undefined;
      return values !== undefined && fields.some((field) => hasMany(values(field)));
    });
  });
}

const cellCount = (rows: RawRows): number =>
  Array.isArray(rows) ? rows.length * Object.keys(rows[0] ?? {}).length : rows.data.length * rows.columns.length;

/** Sort rules name a field with its source before it, and the cell of its column behind it. */
const sortedFields = ({ sort, repeat, children }: TemplateGroup): string[] => [
  ...listed(sort).map(({ field }) => field.slice(field.indexOf('.') + 1).replace(/_[a-z]+\d+$/i, '')),
  ...(repeat?.isRepeat && repeat.repeatKey ? [repeat.repeatKey] : []),
  ...listed(children).flatMap(sortedFields),
];

/** Reads some values of a field from all over a dataset; nothing for a small one. */
function readerOf(rows: RawRows): ((field: string) => CellValue[]) | undefined {
  const records = Array.isArray(rows) ? rows : rows.data;
  if (records.length < LEAST_ROWS) return undefined;
  const places = Array.from({ length: SAMPLE }, (_, place) => Math.floor((place * records.length) / SAMPLE));
  return (field) => {
    if (Array.isArray(rows)) return places.map((place) => rows[place]?.[field]);
    const column = rows.columns.lastIndexOf(field);
    return column < 0 ? [] : places.map((place) => rows.data[place]?.[column]);
  };
}

const hasMany = (values: readonly CellValue[]) => new Set(values).size > MANY;
