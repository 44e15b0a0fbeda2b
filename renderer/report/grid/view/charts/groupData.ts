import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import type { Rect, SheetCell } from '../../../../contracts/sheet';
import { holdsCell, parseRange } from '../../../../kernel/cells/addresses';
import { amountOf } from '../../../../kernel/numbers';
import { formatValue } from '../../formats';
import type { DataProxy } from '../../model/DataProxy';
import { valueOfCell } from '../../reader';

/** The fields of a data group by what they do in it: one row for each, one column for each, and the numbers. */
export interface ChartFields {
  indexs: string[];
  columns: string[];
  values: string[];
}

/** As sheets of the older pipeline name a group, with its first cell and how far it reaches. */
interface PivotRecord extends ChartFields {
  s_r: number;
  s_c: number;
  expand_rows: number;
  expand_cols: number;
}

interface Group extends ChartFields {
  /** Whether a cell of the finished sheet belongs to it. */
  holds(cell: SheetCell, row: number, column: number): boolean;
}

const NUMBER = '2';

function pivotOf(data: DataProxy, group: string): PivotRecord | undefined {
  const known = (data as { PivotConfig?: Record<string, PivotRecord> }).PivotConfig;
  return known?.[group];
}

/** A group by its key, "A3-E5": the cells of the template that it is made of. */
function groupOf(data: DataProxy, key: string, template: ReportV2Config | null | undefined): Group | undefined {
  const pivot = pivotOf(data, key);
  if (pivot) {
    const { s_r: sr, s_c: sc, expand_rows, expand_cols, indexs, columns, values } = pivot;
    const range: Rect = { sr, sc, er: sr + expand_rows, ec: sc + expand_cols };
    return { indexs, columns, values, holds: (_, row, column) => holdsCell(range, row, column) };
  }
  const range = parseRange(key.replace('-', ':'));
  const sheet = template?.sheets.find(({ name }) => name === data.name);
  if (!range || !sheet?.rows) return undefined;
  const fields: ChartFields = { indexs: [], columns: [], values: [] };
  /** The row of each field: subtotals of it stand in others. */
  const rows = new Map<string, number>();
  for (const { index, cells } of sheet.rows) {
    for (const { col, binding, expandDown, expandRight, expansion } of cells) {
      if (!binding?.field || !holdsCell(range, index, col)) continue;
      const name = `${binding.source}.${binding.field}`;
      if (rows.has(name)) continue;
      rows.set(name, index);
      const isAcross = (expandRight && !expandDown) || expansion === 'right';
      const list = binding.role === 'measure' ? 'values' : isAcross ? 'columns' : 'indexs';
      fields[list].push(name);
    }
  }
  if (rows.size === 0) return undefined;
  return { ...fields, holds: ({ bindObj, o_r }) => o_r === undefined || rows.get(bindObj!.value) === o_r };
}

/** One number of the sheet, with the texts of the rows and columns that it stands in. */
export interface Observation {
  value: number;
  /** Where it stands in the sheet. */
  row: number;
  /** The field of the number. */
  field: string;
  texts: Record<string, string>;
}

export interface GroupData extends ChartFields {
  observations: Observation[];
}

/** How a row or column is called: a month by what its cell shows, and not by the day that stands for it. */
function labelOf(data: DataProxy, { styleRef = -1 }: SheetCell, value: unknown): string {
  const format = data.styles[styleRef]?.format;
  const shown = typeof format === 'object' && format.date ? formatValue(value, { date: format.date }, 'date') : value;
  return String(shown ?? '');
}

/** The numbers of a data group as they stand in the finished sheet; nothing when the group is gone. */
export function readGroup(
  data: DataProxy,
  key: string,
  template: ReportV2Config | null | undefined,
): GroupData | undefined {
  const group = groupOf(data, key, template);
  if (!group) return undefined;
  const bound: { cell: SheetCell; row: number; column: number; field: string }[] = [];
  const whole = { sr: 0, sc: 0, er: data.rows.len - 1, ec: data.cols.len - 1 };
  for (const { cells } of data.rows.iterateRange(whole)) {
    for (const { cell, row, col } of cells) {
      const field = cell.bindObj?.value;
      if (field && group.holds(cell, row, col)) bound.push({ cell, row, column: col, field });
    }
  }
  const { indexs, columns, values } = group.values.length > 0 ? group : flatFields(bound, group);
  const inRow = new Map<string, { text: string; last: number }>();
  const inColumn = new Map<string, string>();
  const observations: Observation[] = [];
  for (const { cell, row, column, field } of bound) {
    const value = valueOfCell(data, cell, row, column);
    const [moreRows, moreColumns] = cell.merge ?? [0, 0];
    if (indexs.includes(field)) {
      inRow.set(field, { text: labelOf(data, cell, value), last: row + moreRows });
    } else if (columns.includes(field)) {
      for (let at = column; at <= column + moreColumns; at++)
        inColumn.set(`${field} ${at}`, labelOf(data, cell, value));
    } else if (values.includes(field)) {
      const texts: Record<string, string> = {};
      for (const name of indexs) texts[name] = inRow.get(name)?.text ?? '';
      for (const name of columns) texts[name] = inColumn.get(`${name} ${column}`) ?? '';
      observations.push({ value: amountOf(value) ?? 0, row, field, texts });
    }
  }
  return { indexs, columns, values, observations };
}

/** A list names no numbers: its last columns are, as long as they hold some. */
function flatFields(bound: readonly { cell: SheetCell; field: string }[], group: ChartFields): ChartFields {
  const types = new Map(bound.map(({ cell, field }) => [field, String(cell.bindObj!.data_type)]));
  const fields = [...types.keys()];
  const first = fields.findLastIndex((field) => types.get(field) !== NUMBER) + 1;
  return { indexs: fields.slice(0, first), columns: group.columns, values: fields.slice(first) };
}

export const nameOfField = (field: string): string => field.slice(field.indexOf('.') + 1);
