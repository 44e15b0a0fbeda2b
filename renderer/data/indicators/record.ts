/** An indicator in its dialog, and as it is saved. */
import type { Id } from '../../contracts/widget';
import type { CaliberItem, CaliberRecord } from '../../services/caliber';
import type { SheetSummary } from '../../services/datasheet';

export interface CaliberForm {
  indicator_name?: string;
  definition?: string;
  description?: string;
  tables?: string[];
  /** Joined by commas. */
  aliases?: string;
  folder?: Id;
}

export const formOf = ({
  indicator_name,
  definition,
  description,
  target_tables,
  aliases,
}: Partial<CaliberItem>): CaliberForm => ({
  ...{ indicator_name, definition: definition ?? '', description },
  tables: (target_tables ?? []).map(({ table_id }) => String(table_id)),
  aliases: (aliases ?? []).join(', '),
});

/** What a save sends. A sheet that the user may not see keeps the name that the record has for it. */
export function caliberRecord(
  { indicator_name = '', definition = '', description = '', tables = [], aliases = '' }: CaliberForm,
  sheets: readonly SheetSummary[],
  before?: Partial<CaliberItem>,
): CaliberRecord {
  return {
    ...{ indicator_name, definition, description },
    target_tables: tables.map((key) => {
      const sheet = sheets.find(({ id }) => String(id) === key);
      const known = before?.target_tables?.find(({ table_id }) => String(table_id) === key);
      return { table_id: sheet?.id ?? known?.table_id ?? key, table_name: sheet?.name ?? known?.table_name ?? '' };
    }),
    aliases: aliases.split(',').flatMap((name) => name.trim() || []),
  } satisfies Record<'target_tables' | Exclude<keyof CaliberForm, 'tables' | 'folder'>, unknown>;
}

/** The sheets that hold an indicator, by name. */
export function tableNames(tables: CaliberItem['target_tables']): string {
  const names = (Array.isArray(tables) ? tables : []).flatMap(
    ({ table_name, alias, table_id }) => table_name || alias || (table_id ? String(table_id) : []),
  );
  return names.join(', ') || '-';
}
