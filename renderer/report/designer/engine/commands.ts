import type { CellArea, CellBinding, CellNumberFormat, SheetCell, TypeName } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import { dataTypeDict, valueTypeDict } from '../../grid/designer/choices';
import { eachCell, restyle } from '../../grid/model/attributes';
import type { DataProxy } from '../../grid/model/DataProxy';
import { expansionToFlags } from '../../template/normalize';
import { type Expansion, type Role, withRole } from './bindings';

/** What toolbar and panels do with cells. Each is called inside a change. */

/** Gives a cell its field, whose name it shows. */
export function writeBinding(data: DataProxy, ri: number, ci: number, change: Partial<SheetCell>): void {
  const { source, field } = change.binding ?? {};
  Object.assign(data.rows.getCellOrNew(ri, ci), change);
  data.rows.setCellText(ri, ci, source && field ? `${source}.${field}` : '');
}

/** Changes the bindings of an area. Cells without a field have none. */
export function rebind(data: DataProxy, area: CellArea, change: (binding: CellBinding) => CellBinding): void {
  for (const { cells } of data.rows.iterateRange(area)) {
    for (const { row, col, cell } of cells) {
      if (cell.binding?.field) data.rows.getCellOrNew(row, col).binding = change(cell.binding);
    }
  }
}

export const setRole = (data: DataProxy, area: CellArea, role: Role): void =>
  rebind(data, area, (binding) => withRole(binding, role));

export const setExpansion = (data: DataProxy, area: CellArea, expansion: Expansion): void =>
  eachCell(area, (ri, ci) => {
    const cell = data.rows.getCellOrNew(ri, ci);
    Object.assign(cell, expansionToFlags(expansion));
    delete cell.expansion;
  });

const BARCODE = 1;

/** "数值", "二维码": what the cells show, and how their values are read. */
export function setElement(data: DataProxy, area: CellArea, name: string): void {
  const dataType: TypeName | undefined = dataTypeDict[name];
  const element = valueTypeDict[name];
  if (!dataType && !element) return;
  eachCell(area, (ri, ci) => {
    const change = dataType
      ? { element: 'text', valueType: undefined, dataType, _formulaDataType: undefined }
      : { element, valueType: element, ...(element === 'barcode' && { barCodeType: BARCODE }) };
    Object.assign(data.rows.getCellOrNew(ri, ci), change);
  });
  if (!dataType) return;
  // The aggregate stays where the new type has it, too.
  rebind(data, area, (binding) => {
    const next = { ...binding, fieldType: dataType };
    return next.role === 'measure' ? withRole(next, 'measure') : next;
  });
}

/** What codes and pictures show, and how. */
export const setCells = (data: DataProxy, area: CellArea, change: Partial<SheetCell>): void =>
  eachCell(area, (ri, ci) => Object.assign(data.rows.getCellOrNew(ri, ci), change));

/** Each cell keeps its own format but for what is changed. */
export const setFormat = (data: DataProxy, area: CellArea, part: CellNumberFormat): void =>
  restyle(data, area, (style) => ({ ...style, format: { ...(isRecord(style.format) && style.format), ...part } }));
