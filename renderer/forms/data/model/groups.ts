import type { DisplayRow, DisplayRules, RecordRow } from './displayRows';
import { cellValue, fieldOf } from './displayRows';
import type { RecordField } from './fields';

export interface GroupRule {
  id: string;
  field: string;
  /** "option" sorts the groups; else they come as their first record does. */
  sortType: 'record' | 'option';
}

/** What people read of a value. */
export type GroupLabel = (field: RecordField, value: unknown) => string;

const MOST_LEVELS = 2;

const textOf = (value: unknown): string =>
  value === undefined || value === null ? '' : typeof value === 'object' ? JSON.stringify(value) : String(value);

/** Puts the records, each with its rows, under group rows. */
export function groupRows(records: readonly RecordRow[][], { fields, groups, labelOf }: DisplayRules): DisplayRow[] {
  const rules = groups.flatMap((rule) => {
    const field = fields.find(({ path }) => path === rule.field);
    return field ? [{ ...rule, field }] : [];
  });
  const group = (parts: readonly RecordRow[][], level: number, above: string): DisplayRow[] => {
    const rule = level < MOST_LEVELS ? rules[level] : undefined;
    if (!rule) return parts.flat();
    const { field } = rule;
    const buckets = new Map<string, RecordRow[][]>();
    for (const rows of parts) {
      const text = textOf(cellValue(rows[0]!, field));
      const bucket = buckets.get(text);
      if (bucket) bucket.push(rows);
      else buckets.set(text, [rows]);
    }
    const found = [...buckets].map(([text, rows]) => ({ text, rows, value: cellValue(rows[0]![0]!, field) }));
    if (rule.sortType === 'option') found.sort((one, other) => compare(one.text, other.text, field));
    return found.map(({ text, rows, value }) => {
      const key = `${above}|${field.path}:${text}`;
      const label = `${field.title}：${text === '' ? '' : labelOf(fieldOf(rows[0]![0]!, field), value)}`;
      return { key: `group${key}`, group: { level, label, count: rows.length }, children: group(rows, level + 1, key) };
    });
  };
  return group(records, 0, '');
}

/** In the order of the field's options; without any, by the value itself. */
function compare(one: string, other: string, { options }: RecordField): number {
  const place = (text: string) => options.findIndex(({ value }) => textOf(value) === text);
  return options.length ? place(one) - place(other) : one.localeCompare(other, 'zh', { numeric: true });
}

/** The rows in their order, without what lies in closed groups. */
export function openRows(rows: readonly DisplayRow[], folded: ReadonlySet<string>): DisplayRow[] {
  if (!rows.some(({ group }) => group)) return rows as DisplayRow[];
  return rows.flatMap((row) => {
    if (!row.group) return [row];
    return folded.has(row.key) ? [row] : [row, ...openRows(row.children, folded)];
  });
}
