/** The column list of an import: what its source has, joined with what the user has set. */
import type { EtlColumn } from '../../../../contracts/jobs';
import { FieldType } from '../../../../contracts/widget';

const EXTENDED = 4;

export const isExtended = ({ produce_type }: Pick<EtlColumn, 'produce_type'>): boolean => produce_type === EXTENDED;

type ReadColumn = string | (Partial<EtlColumn> & Record<string, unknown>);

/**
 * After the source was read again: columns that are still there keep their type and target, and extended columns stay
 * even where the source doesn't name them.
 */
export function mergeColumns(present: readonly EtlColumn[], read: readonly ReadColumn[]): EtlColumn[] {
  const known = new Map(present.map((column) => [column.o_name, column]));
  const merged = new Map<string, EtlColumn>();
  for (const column of read) {
    const {
      o_name = '',
      name,
      produce_type = 1,
      data_type = FieldType.text,
    } = typeof column === 'string' ? { o_name: column } : column;
    const key = String(o_name || name || '');
    if (!key || merged.has(key)) continue;
    const before = known.get(key);
    if (before && isExtended(before) && produce_type === EXTENDED) merged.set(key, before);
    else if (before && !isExtended(before)) merged.set(key, before);
    else merged.set(key, { o_name: key, name: key, data_type, produce_type });
  }
  for (const column of present) if (isExtended(column) && !merged.has(column.o_name)) merged.set(column.o_name, column);
  return [...merged.values()];
}

const plain = (name: string) => name.toLowerCase().replace(/[\s_]/g, '');

/**
 * Gives each free column the column of the target table that has its name, however that is written. The others keep
 * their place, also one that the table no longer has.
 */
export function mapColumns(
  columns: readonly EtlColumn[],
  targets: readonly string[] | undefined,
  isFree: (column: EtlColumn) => boolean,
): readonly EtlColumn[] {
  if (!targets?.length) return columns; // not known yet
  const free = new Set(targets);
  for (const { name } of columns) free.delete(name);
  const byName = new Map([...free].toReversed().map((name) => [plain(name), name]));
  return columns.map((column) => {
    if (!isFree(column) || targets.includes(column.name)) return column;
    const name = byName.get(plain(column.o_name)) ?? '';
    byName.delete(plain(column.o_name));
    return name === column.name ? column : { ...column, name };
  });
}
