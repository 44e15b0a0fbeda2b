import type { RowRecord, SheetCell } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import type { LineRecords } from '../store/LineState';
import { normalizeFormulaDataType } from './formulaService';

/** Names that cells had in older records. */
interface OlderCell extends SheetCell {
  data_type?: unknown;
  Expansion?: unknown;
  DataConfig?: unknown;
  dataConfig?: unknown;
  templateRow?: number;
  templateCol?: number;
  style?: unknown;
}

const EXPANSIONS = ['none', 'down', 'right', 'both'];

const isOlder = (cell: OlderCell) =>
  cell.data_type !== undefined ||
  cell.Expansion !== undefined ||
  cell.DataConfig !== undefined ||
  cell.dataConfig !== undefined ||
  cell.templateRow !== undefined ||
  cell.style !== undefined;

function upgradeCell({
  data_type,
  Expansion,
  DataConfig,
  dataConfig,
  templateRow,
  templateCol,
  style,
  ...cell
}: OlderCell) {
  const upgraded: SheetCell = cell;
  const binding = dataConfig ?? DataConfig;
  upgraded.dataType ??= normalizeFormulaDataType(data_type);
  upgraded.expansion ??= EXPANSIONS[Number(Expansion)] ?? (typeof Expansion === 'string' ? Expansion : undefined);
  if (isRecord(binding)) upgraded.binding ??= binding;
  upgraded.o_r ??= templateRow;
  upgraded.o_c ??= templateCol;
  if (typeof style === 'number') upgraded.styleRef ??= style;
  return upgraded;
}

/**
 * Rows as everything behind this line knows them. Records of today come back as they are: a hundred thousand rows are
 * looked through in a few milliseconds, and none is copied.
 */
export function upgradeRows(rows: LineRecords<RowRecord>, columns: number): LineRecords<RowRecord> {
  let upgraded: typeof rows | undefined;
  const replace = (ri: number, row: RowRecord) => {
    upgraded ??= { ...rows };
    upgraded[ri] = row;
  };
  for (let ri = 0; ri < rows.len; ri++) {
    const row = rows[ri];
    if (row === undefined) continue;
    if (!row?.cells) {
      replace(ri, { ...row, cells: {} });
      continue;
    }
    let cells: RowRecord['cells'] | undefined;
    for (let ci = 0; ci < columns; ci++) {
      const cell = row.cells[ci];
      if (cell === undefined || !isOlder(cell)) continue;
      cells ??= { ...row.cells };
      cells[ci] = upgradeCell(cell);
    }
    if (cells) replace(ri, { ...row, cells });
  }
  return upgraded ?? rows;
}
