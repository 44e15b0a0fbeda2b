import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';

/** Gets the new value, and the numbers of the rows around it; for "#" all values and what has changed of them. */
export type Watcher = (value: unknown, index: unknown) => void;

type Changes = Map<string, { value: unknown; index: unknown }>;

/** Tells those who watch a field, by its flat key, or the whole form as "#". */
export function runWatchers(changed: Json, values: Json, watch: Readonly<Record<string, Watcher>> = {}): void {
  const watchers = Object.entries(watch).filter(([, watcher]) => typeof watcher === 'function');
  if (watchers.length === 0) return;
  const changes: Changes = new Map([['#', { value: values, index: changed }]]);
  addRecord(changes, changed, values, '', []);
  for (const [key, watcher] of watchers) {
    const change = changes.get(key);
    if (!change) continue;
    try {
      watcher(change.value, change.index);
    } catch (error) {
      console.error(`The watcher of "${key}" has failed`, error);
    }
  }
}

function addRecord(
  changes: Changes,
  changed: Json,
  full: Json,
  prefix: string,
  index: number[],
  withLeaves = true,
): void {
  for (const [key, value] of Object.entries(changed)) {
    const flatKey = prefix ? `${prefix}.${key}` : key;
    if (Array.isArray(value)) {
      const list = Array.isArray(full[key]) ? full[key] : [];
      changes.set(flatKey, { value: [...list], index });
      addList(changes, value, list, flatKey, index);
    } else if (isRecord(value)) {
      changes.set(flatKey, { value, index });
      addRecord(changes, value, recordOf(full[key]), flatKey, index, withLeaves);
    } else if (withLeaves) {
      changes.set(flatKey, { value, index });
    }
  }
}

/** A change of one row tells its columns; one of all rows tells of rows; one of some rows only of the list. */
function addList(changes: Changes, changed: unknown[], full: unknown[], flatKey: string, index: number[]): void {
  const present = [...changed.entries()].filter(([place]) => place in changed);
  const count = present.filter(([, row]) => row !== undefined && (row || row === null)).length;
  const isSingle = count <= 1 || changed.length === 1;
  const tellsRows = isSingle || count >= full.length;
  const rowKey = `${flatKey}[]`;
  for (const [place, row] of present) {
    if (row === undefined) continue;
    if (tellsRows) changes.set(rowKey, { value: full[place], index });
    if (Array.isArray(row)) addList(changes, row, (full[place] as unknown[]) ?? [], rowKey, [...index, place]);
    else if (isRecord(row)) addRecord(changes, row, recordOf(full[place]), rowKey, [...index, place], isSingle);
  }
}
