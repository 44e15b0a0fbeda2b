import type { CellStyle, GroupRange, RowRecord, SheetCell, SheetRecord, SpreadData } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { present } from '../engine/read/styles';
import type { SheetOption } from '../grid/legacy/converters';
import { cellToV2, extractMerges } from '../template/cells';
import { pageFreezeConfigToFreeze } from '../template/groups';
import { renamedBack, SHEET_KEYS } from './keys';

/** A sheet that somebody designs has room around what is in it. */
const DESIGN_SIZE = { rows: 100, columns: 26 };

/** Parts of an option that stand elsewhere in a record. */
const CONVERTED = new Set<string>([
  ...Object.values(SHEET_KEYS),
  'stylesConfig',
  'pageFreezeConfig',
  'print',
  'columnHead',
]);

/** Members that only say where a cell stands or what its text is. */
const PLACE = ['row', 'column', 'value', 'type', 'styleIndex', 'rowSpan', 'columnSpan', 'dataConfig', 'expansion'];

function toSheetCell(cell: Json): SheetCell {
  const { col: _, text, formula, binding, barcodeType, rowSpan = 1, colSpan = 1, ...settings } = cellToV2(cell);
  const own = Object.fromEntries(Object.entries(cell).filter(([name]) => !PLACE.includes(name)));
  return present({
    ...own,
    ...settings,
    // A field shows its name until there are rows for it.
    text: text ?? formula ?? (binding && `${binding.source}.${binding.field}`),
    binding,
    barCodeType: barcodeType,
    merge: rowSpan > 1 || colSpan > 1 ? [rowSpan - 1, colSpan - 1] : undefined,
  }) as SheetCell;
}

/** The rows that the older expansion has made, beside the records that it gives to others. */
export const FINISHED = Symbol('finished');

interface FinishedRows {
  rows: readonly RowRecord['cells'][];
  merges: string[];
  hasWarnings: boolean;
}

/**
 * The sheets that `converters` or the older expansion has written, as the grid loads them, whether any row needs to grow
 * with its text, and whether any cell carries a warning. `count`: the least number of rows.
 * @public
 */
export function ptox(
  options: readonly SheetOption[],
  count = 0,
  sheetType?: string,
): [records: SpreadData, hasAutoHeight: boolean, hasWarnings: boolean] {
  const isDesign = sheetType === undefined || sheetType === 'design';
  const found = { wraps: false, warns: false };
  const records = options.map((option) => toRecord(option, count, isDesign, found));
  const wraps = records.some(({ styles }) => styles.some(({ textwrap }) => textwrap));
  return [records, wraps || found.wraps, found.warns];
}

const WRAPS = 2;

/** `found` learns what any cell has. */
function toRecord(
  option: SheetOption,
  count: number,
  isDesign: boolean,
  found: { wraps: boolean; warns: boolean },
): SheetRecord {
  const finished = (option as { [FINISHED]?: FinishedRows })[FINISHED];
  const cells = finished ? [] : (option.CellConfig ?? []);
  const rows: SheetRecord['rows'] = { len: Math.max(count, isDesign ? DESIGN_SIZE.rows : 1) };
  const cols: SheetRecord['cols'] = { len: isDesign ? DESIGN_SIZE.columns : 1 };
  for (const { Row, Column: _, ...head } of option.RowHead ?? []) {
    const index = Number(Row);
    rows[index] = { cells: finished?.rows[index] ?? {}, ...head };
    rows.len = Math.max(rows.len, index + 1);
  }
  for (const { Column, Row: _, ...head } of option.ColumnHead ?? []) {
    const index = Number(Column);
    cols[index] = head;
    cols.len = Math.max(cols.len, index + 1);
  }
  if (finished?.hasWarnings) found.warns = true;
  const merged: Json[] = [];
  for (const cell of cells) {
    const [row, column] = [Number(cell.Row), Number(cell.Column)];
    const [rowSpan, columnSpan] = [Number(cell.RowSpan) || 1, Number(cell.ColumnSpan) || 1];
    rows[row] ??= { cells: {} };
    const shown = toSheetCell(renamedBack(cell));
    rows[row].cells[column] = shown;
    if (shown.warnStyle?.length) found.warns = true;
    if (Number(shown.wrapType) === WRAPS) found.wraps = true;
    rows.len = Math.max(rows.len, row + rowSpan);
    cols.len = Math.max(cols.len, column + columnSpan);
    if (rowSpan > 1 || columnSpan > 1) merged.push({ row, column, rowSpan, columnSpan });
  }
  return {
    ...Object.fromEntries(Object.keys(option).flatMap((name) => (CONVERTED.has(name) ? [] : [[name, option[name]]]))),
    name: option.name,
    styles: (option.stylesConfig ?? []) as CellStyle[],
    merges: finished?.merges ?? extractMerges(merged),
    rows,
    cols,
    freeze: pageFreezeConfigToFreeze(option.pageFreezeConfig) ?? 'A1',
    ...(option.GroupConfig && { groupConfig: option.GroupConfig as unknown as GroupRange[] }),
    ...(option.print ? { printOptions: option.print as SheetRecord['printOptions'] } : {}),
  };
}
