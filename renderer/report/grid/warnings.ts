import type { CellStyle, ColumnRecord, RowRecord, SheetCell, SheetRecord, WarnRule } from '../../contracts/sheet';
import { isRecord } from '../../kernel/records';
import { placeStyle, styleKey } from './model/styles';

type WarnStyle = NonNullable<WarnRule['stylesConfig']>;
type Lines<Line> = { [index: number]: Line };

/** On what a rule acts: 1 the cell, 2 and 4 its row, 3 and 5 its column. */
const isOfRow = (act: unknown) => act === 2 || act === 4;
const isOfColumn = (act: unknown) => act === 3 || act === 5;

/** The style of a cell below that of a rule; made once for all cells that share both. */
const known = new WeakMap<CellStyle, Map<CellStyle, CellStyle>>();
const NO_STYLE: CellStyle = {};

function withRule(style: CellStyle, rule: WarnStyle): CellStyle {
  const ofStyle = known.get(style) ?? new Map<CellStyle, CellStyle>();
  known.set(style, ofStyle);
  let joined = ofStyle.get(rule);
  if (!joined) {
    const { height: _, width: __, ...look } = rule;
    joined = { ...style, ...look };
    if (rule.font) joined.font = { ...style.font, ...rule.font };
    if (isRecord(rule.format) && isRecord(style.format)) joined.format = { ...style.format, ...rule.format };
    ofStyle.set(rule, joined);
  }
  return joined;
}

/** Lays the style of a rule over that of a cell, and sets the sizes that it names. */
export function set_warn_style(
  rule: WarnStyle | undefined,
  rowKey: number,
  rows: Lines<RowRecord>,
  colKey: number,
  cols: Lines<ColumnRecord>,
  cell: SheetCell | undefined,
  styles: CellStyle[],
): void {
  if (!rule || !cell) return;
  // Authors type sizes, which are stored as they were typed.
  const [height, width] = [Number(rule.height), Number(rule.width)];
  if (height) rows[rowKey] = { cells: {}, ...rows[rowKey], height };
  if (width) cols[colKey] = { ...cols[colKey], width };
  cell.styleRef = placeStyle(styles, withRule(styles[cell.styleRef ?? -1] ?? NO_STYLE, rule));
}

/** Rules in the order in which they were found. Of equal ones only the last matters, since it covers the others. */
class RuleList {
  private readonly rules = new Map<string, { rule: WarnStyle; order: number }>();

  add(rule: WarnStyle, order: number): void {
    const key = styleKey(rule);
    this.rules.set(key, { rule: this.rules.get(key)?.rule ?? rule, order });
  }

  get entries() {
    return [...this.rules.values()];
  }
}

/**
 * Gives the cells of finished sheets the look of the warnings that held for them, for their row and for their column.
 * Later rules win. The records of rows, columns and cells may be shared: others take their place.
 */
export function addWarn(sheets: readonly SheetRecord[]): void {
  for (const sheet of sheets) warnSheet(sheet);
}

function warnSheet(sheet: SheetRecord): void {
  const ofRows = new Map<number, RuleList>();
  const ofColumns = new Map<number, RuleList>();
  const ofCells = new Map<SheetCell, RuleList>();
  let order = 0;
  const collect = <Key>(lists: Map<Key, RuleList>, key: Key, rule: WarnStyle) => {
    if (!lists.has(key)) lists.set(key, new RuleList());
    lists.get(key)!.add(rule, order++);
  };
  eachCell(sheet.rows, (row, column, cell) => {
    for (const { act_on, stylesConfig } of cell.warnStyle ?? []) {
      if (!stylesConfig) continue;
      if (act_on === 1) collect(ofCells, cell, stylesConfig);
      else if (isOfRow(act_on)) collect(ofRows, row, stylesConfig);
      else if (isOfColumn(act_on)) collect(ofColumns, column, stylesConfig);
    }
  });
  if (order === 0) return;
  const before = sheet.rows;
  sheet.rows = { ...before };
  sheet.cols = { ...sheet.cols };
  sheet.styles = [...(sheet.styles ?? [])];
  eachCell(before, (row, column, cell) => {
    const lists = [ofCells.get(cell), ofRows.get(row), ofColumns.get(column)];
    const rules = lists.flatMap((list) => list?.entries ?? []).sort((one, other) => one.order - other.order);
    if (rules.length === 0) return;
    const warned = { ...cell };
    for (const { rule } of rules) set_warn_style(rule, row, sheet.rows, column, sheet.cols, warned, sheet.styles);
    if (sheet.rows[row]!.cells === before[row]!.cells) {
      sheet.rows[row] = { ...sheet.rows[row]!, cells: { ...before[row]!.cells } };
    }
    sheet.rows[row]!.cells[column] = warned;
  });
}

function eachCell(rows: SheetRecord['rows'], visit: (row: number, column: number, cell: SheetCell) => void): void {
  for (let row = 0; row < rows.len; row++) {
    for (const key in rows[row]?.cells) {
      const cell = rows[row]!.cells[Number(key)];
      if (!isRecord(cell)) continue;
      try {
        visit(row, Number(key), cell);
      } catch (error) {
        // One rule of an unknown form must not take the others with it.
        console.error(error);
      }
    }
  }
}
