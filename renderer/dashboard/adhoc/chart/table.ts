import { isGiven, isRecord, type PlainRecord } from '../../../kernel/records';
import type { AnyField } from '../query/fields';

export type TableWidthMode = 'fixed' | 'equal' | 'custom';

/** The code of each mode among the settings of tables. */
export const WIDTH_TYPES: Readonly<Record<TableWidthMode, number>> = { fixed: 1, equal: 2, custom: 3 };
const MODES: Readonly<Record<string, TableWidthMode>> = {
  ...{ 1: 'fixed', fixed: 'fixed' },
  ...{ 2: 'equal', equal: 'equal', auto: 'equal' },
  ...{ 3: 'custom', custom: 'custom' },
};

/** How the columns of a table get their widths, in any form in which it was saved. */
export function normalizeTableWidthMode(stored: unknown, hasOwnWidths = false): TableWidthMode {
  const name = String(stored);
  if (Object.hasOwn(MODES, name)) return MODES[name]!;
  return hasOwnWidths ? 'custom' : 'equal';
}

/** The names under which the width of a column may have been saved. */
export const getTableColumnKeys = ({ key, field, columnId, o_name, name, id, uuid }: AnyField): string[] => [
  ...new Set([key, field, columnId, o_name, name, id, uuid].filter(isGiven).map(String)),
];

const LEAST_WIDTH = 40;
const normalizeTableColumnWidth = (width: unknown): number => Math.max(LEAST_WIDTH, Math.round(Number(width)) || 0);

interface WidthRequest {
  chartProperties?: PlainRecord;
  componentStyle?: PlainRecord;
  fields?: readonly AnyField[];
}

/** The columns with a width of their own, as tables read them. */
export function getTableColumnWidthSettings({ chartProperties = {}, componentStyle = {}, fields = [] }: WidthRequest) {
  const maps = [componentStyle.tableColumnWidths, chartProperties.tableColumnWidths].filter(isRecord);
  if (maps.length === 0) return [];
  const taken = new Set<string>();
  const distinct = fields.map(getTableColumnKeys).filter((keys) => {
    const isNew = keys.length > 0 && !keys.some((key) => taken.has(key));
    if (isNew) for (const key of keys) taken.add(key);
    return isNew;
  });
  return distinct.flatMap((columns, place) => {
    const width = maps.flatMap((map) => columns.map((key) => map[key])).find(isGiven);
    if (width === undefined) return [];
    return [{ name: `列宽${place + 1}`, value: 1, width: normalizeTableColumnWidth(width), columns }];
  });
}
