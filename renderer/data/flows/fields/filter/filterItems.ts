import { isRecord } from '../../../../kernel/records';

/** One condition on a column. */
export interface FilterLeaf {
  column: string;
  type: string;
  value: unknown;
}

/** Conditions that hold together, or of which one has to. */
export interface FilterGroup {
  logic: string;
  params: FilterItem[];
}

export type FilterItem = FilterLeaf | FilterGroup;

export const isGroup = (item: FilterItem): item is FilterGroup => 'params' in item;

/** What is kept of a stored filter: of a condition its column, comparison and value. */
export function convertValueToList(value: unknown): FilterItem[] {
  if (!Array.isArray(value)) return [];
  return value
    .filter(isRecord)
    .map((item) =>
      Array.isArray(item.params)
        ? { logic: String(item.logic ?? 'and'), params: convertValueToList(item.params) }
        : { column: String(item.column ?? ''), type: String(item.type ?? ''), value: item.value ?? '' },
    );
}

export const newLeaf = (type = ''): FilterLeaf => ({ column: '', type, value: '' });

export function countLeaves(items: readonly FilterItem[]): number {
  return items.reduce((sum, item) => sum + (isGroup(item) ? countLeaves(item.params) : item.column ? 1 : 0), 0);
}
