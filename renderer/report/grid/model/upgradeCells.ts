import type { RowRecord, SheetCell } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import { present } from '../../engine/read/styles';
import { bindingToV2, fieldTypeToV2 } from '../../template/cells';
import { EXPANSIONS } from '../../template/normalize';
import type { LineRecords } from '../store/LineState';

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

const isOlder = (cell: OlderCell) =>
  cell.data_type !== undefined ||
  cell.Expansion !== undefined ||
  cell.DataConfig !== undefined ||
  cell.dataConfig !== undefined ||
  cell.templateRow !== undefined ||
  cell.style !== undefined;

function upgradeCell(cell: OlderCell): SheetCell {
  const { data_type, Expansion, DataConfig, dataConfig, templateRow, templateCol, style, ...upgraded } = cell;
  const binding = dataConfig ?? DataConfig;
  const dataType = fieldTypeToV2(data_type) as SheetCell['dataType'];
  const expansion = EXPANSIONS[Number(Expansion)] ?? (Expansion as string | undefined);
  return present({
    binding: isRecord(binding) ? bindingToV2(binding) : undefined,
    dataType,
    expansion,
    o_r: templateRow,
    o_c: templateCol,
    styleRef: typeof style === 'number' ? style : undefined,
    // What the cell says in today's words wins.
    ...upgraded,
  });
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
      if (cell === undefined || (cell !== null && !isOlder(cell))) continue;
      cells ??= { ...row.cells };
      // Lists that were saved as JSON have nothing in their gaps.
      if (cell === null) delete cells[ci];
      else cells[ci] = upgradeCell(cell);
    }
    if (cells) replace(ri, { ...row, cells });
  }
  return upgraded ?? rows;
}
