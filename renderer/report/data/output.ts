import type { CellStyle, GroupRange, RowRecord, SheetCell, SheetRecord, SpreadData } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { present } from '../engine/read/styles';
import type { OlderCell, SheetOption } from '../grid/legacy/converters';
import { cellToV2, extractMerges } from '../template/cells';
import { pageFreezeConfigToFreeze } from '../template/groups';
import { CELL_KEYS, SHEET_KEYS } from './keys';

/** A sheet that somebody designs has room around what is in it. */
const DESIGN_SIZE = { rows: 100, columns: 26 };

const OWN_NAMES = new Map<string, string>(Object.entries(CELL_KEYS).map(([name, older]) => [older, name]));
/** Parts of an option that stand elsewhere in a record. */
const CONVERTED = new Set<string>([
  ...Object.values(SHEET_KEYS),
  'stylesConfig',
  'pageFreezeConfig',
  'print',
  'columnHead',
]);

/** A cell under the names that templates have for its members. What expansion has added keeps its own. */
const renamedBack = ({ DataConfig, ...cell }: OlderCell): Json => ({
  ...Object.fromEntries(Object.entries(cell).map(([name, value]) => [OWN_NAMES.get(name) ?? name, value])),
  ...(DataConfig && { dataConfig: DataConfig }),
});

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

/**
 * The sheets that `converters` or the older expansion has written, as the grid loads them, whether any row needs to grow
 * with its text, and whether any cell carries a warning. `count`: the least number of rows.
 */
export function ptox(
  options: readonly SheetOption[],
  count = 0,
  sheetType?: string,
): [records: SpreadData, hasAutoHeight: boolean, hasWarnings: boolean] {
  const isDesign = sheetType === undefined || sheetType === 'design';
  const records = options.map((option) => toRecord(option, count, isDesign));
  const cells = records.flatMap(({ rows }) =>
    Object.values(rows).flatMap((row) => (isRecord(row) ? Object.values(row.cells as RowRecord['cells']) : [])),
  );
  const stylesOf = new Set(records.flatMap(({ styles }) => styles.filter(({ textwrap }) => textwrap)));
  const wraps = cells.some(({ wrapType }) => Number(wrapType) === 2) || stylesOf.size > 0;
  return [records, wraps, cells.some(({ warnStyle }) => Boolean(warnStyle?.length))];
}

function toRecord(option: SheetOption, count: number, isDesign: boolean): SheetRecord {
  const cells = (option.CellConfig ?? []).map(renamedBack);
  const rows: SheetRecord['rows'] = { len: Math.max(count, isDesign ? DESIGN_SIZE.rows : 1) };
  const cols: SheetRecord['cols'] = { len: isDesign ? DESIGN_SIZE.columns : 1 };
  for (const { Row, Column: _, ...head } of option.RowHead ?? []) {
    const index = Number(Row);
    rows[index] = { cells: {}, ...head };
    rows.len = Math.max(rows.len, index + 1);
  }
  for (const { Column, Row: _, ...head } of option.ColumnHead ?? []) {
    const index = Number(Column);
    cols[index] = head;
    cols.len = Math.max(cols.len, index + 1);
  }
  for (const cell of cells) {
    const [row, column] = [Number(cell.row), Number(cell.column)];
    rows[row] ??= { cells: {} };
    rows[row].cells[column] = toSheetCell(cell);
    rows.len = Math.max(rows.len, row + (Number(cell.rowSpan) || 1));
    cols.len = Math.max(cols.len, column + (Number(cell.columnSpan) || 1));
  }
  return {
    ...Object.fromEntries(Object.entries(option).filter(([name]) => !CONVERTED.has(name))),
    name: option.name,
    styles: (option.stylesConfig ?? []) as CellStyle[],
    merges: extractMerges(cells),
    rows,
    cols,
    freeze: pageFreezeConfigToFreeze(option.pageFreezeConfig) ?? 'A1',
    ...(option.GroupConfig && { groupConfig: option.GroupConfig as unknown as GroupRange[] }),
    ...(option.print ? { printOptions: option.print as SheetRecord['printOptions'] } : {}),
  };
}
