import type { CellArea, CellBinding, CellNumberFormat, CellStyle, SheetCell } from '../../../contracts/sheet';
import { FieldType, type Json } from '../../../contracts/widget';
import { valueKind } from '../../../kernel/conditions';
import { deepCopy, isRecord, mergeRecords, recordOf } from '../../../kernel/records';
import { fieldTypeToV2, resolveCellExpansion } from '../../template/cells';
import { kindOf } from '../cells/elements';
import type { WorkbookFace } from '../contracts';
import { eachCell } from '../model/attributes';
import type { DataProxy } from '../model/DataProxy';
import { dataTypeDict, formatKey } from './choices';

type Workbook = Pick<WorkbookFace, 'sheet'>;

/** @public */
export const getRangeAndData = ({ sheet: { data } }: Workbook): { range: CellArea; dataProxy: DataProxy } => ({
  range: data.selector.range,
  dataProxy: data,
});

/** The first selected cell. */
export const getCurrentCell = (data: DataProxy): SheetCell | null =>
  data.getCell(data.selector.range.sri, data.selector.range.sci);

const isNumberType = (type: unknown) => type === 'number' || String(type) === '2';

/** What the first selected cell is, for the titles of the toolbar. */
export function getCellType({ sheet: { data } }: Workbook) {
  const cell = getCurrentCell(data);
  const binding = cell?.binding ?? null;
  const valueType = (cell && kindOf(cell)) ?? null;
  return {
    type: cell?.type ?? (binding ? 2 : 6),
    dataType: valueType ? null : fieldTypeToV2(binding?.fieldType ?? cell?.dataType ?? 'text'),
    expansion: resolveCellExpansion({ ...cell }),
    binding,
    valueType,
  };
}

/** Whether the selection is exactly one merged cell. */
export function isMergeCell({ sheet: { data } }: Workbook): boolean {
  const { sri, sci, eri, eci } = data.selector.range;
  const merge = getCurrentCell(data)?.merge;
  return merge !== undefined && sri + merge[0] === eri && sci + merge[1] === eci;
}

export const isGroupCell = ({ sheet: { data } }: Workbook): boolean => data.selector.multiple;

export const isDataCell = (cell: SheetCell | null | undefined): boolean =>
  Boolean(cell?.binding?.field || cell?.binding?.value);

/** Whether all that is selected shows data. */
export function dataCell(spreadSheet?: Workbook): boolean {
  if (!spreadSheet) return true;
  const { data } = spreadSheet.sheet;
  if (!isGroupCell(spreadSheet) || isMergeCell(spreadSheet)) return isDataCell(getCurrentCell(data));
  let isAll = true;
  eachCell(data.selector.range, (ri, ci) => {
    isAll &&= isDataCell(data.getCell(ri, ci));
  });
  return isAll;
}

type BindingChange = CellBinding & { changeType?: number };
export type CellChange = Partial<Omit<SheetCell, 'binding'>> & { binding?: BindingChange | null; style?: CellStyle };

/**
 * Takes out of a binding what a change of it makes wrong: the aggregate of the kind that the cell was before. A change
 * of type 2 says nothing of the kind.
 */
export function deleteConfig(binding: CellBinding, { changeType }: BindingChange): CellBinding {
  if (changeType === 2) return binding;
  const { aggregate: _, ...rest } = binding;
  return rest;
}

/**
 * Writes properties into every cell of a range. A binding only reaches cells that have one; with `judge` its aggregate
 * is that of the field's type. With `isCreate` a missing cell begins with an empty text.
 */
export function rangeSetCell(
  range: CellArea,
  data: DataProxy,
  config: CellChange,
  judge = false,
  isCreate = false,
): void {
  data.changeData(() => {
    eachCell(range, (ri, ci) => {
      const isNew = isCreate && !data.getCell(ri, ci);
      const { binding, style, ...change } = deepCopy(config);
      const cell = data.rows.getCellOrNew(ri, ci);
      if (isNew) cell.text = '';
      if (binding && cell.binding) data.rows.setCellBinding(ri, ci, joinBinding(cell.binding, binding, judge));
      const isPicture = change.valueType === 'image' || Number(change.valueType) === 2;
      if (isPicture) {
        if (!cell.binding) cell.text = change.text ?? '';
        delete change.text;
      }
      if (change.slash) Object.assign(cell, { editable: true, binding: null, text: '' });
      if (style) cell.styleRef = data.addStyle(mergeRecords(data.styles[cell.styleRef ?? -1] ?? {}, style));
      Object.assign(cell, change);
    });
  });
}

function joinBinding(known: CellBinding, { changeType, ...change }: BindingChange, judge: boolean): CellBinding {
  const joined = { ...deleteConfig(known, { changeType }), ...change };
  if (judge && 'aggregate' in change) joined.aggregate = isNumberType(joined.fieldType) ? 'sum' : 'max';
  return joined;
}

/** The settings behind a format dialog, of the first selected cell; null where there is none. */
export function showCellStyle({ spreadSheet }: { spreadSheet: Workbook }, title: string): Json | null {
  const { data } = spreadSheet.sheet;
  const cell = getCurrentCell(data);
  if (!cell) return null;
  const valueType = kindOf(cell);
  if (formatKey.includes(title)) {
    const format = data.styles[cell.styleRef ?? -1]?.format;
    return isRecord(format) ? { ...format } : {};
  }
  if (title === '条形码' && valueType === 'barcode') return { barCodeType: cell.barCodeType || 1 };
  if (title === '二维码' && valueType === 'qrcode') return { codeType: cell.codeType || 1 };
  if (title === '图片') return { imgUrlType: cell.binding ? 1 : (cell.imgUrlType ?? 2), text: cell.text };
  return {};
}

interface FormatChoice {
  name: string;
  style?: CellNumberFormat & { barCodeType?: number; codeType?: number; scaleType?: number; text?: string };
}

/** What a format dialog was left with, for all selected cells. */
export function setCellStyle({ name, style }: FormatChoice, { sheet: { data } }: Workbook): void {
  if (!style) return;
  const set = (element: string, config: CellChange) =>
    rangeSetCell(data.selector.range, data, { element, valueType: element, ...config }, true, true);
  if (name in dataTypeDict) data.setSelectedCellFormat(style);
  else if (name === '条形码') set('barcode', { barCodeType: style.barCodeType || 1 });
  else if (name === '二维码') set('qrcode', { codeType: style.codeType || 1 });
  else if (name === '图片') set('image', { scaleType: style.scaleType, text: style.text });
}

interface PlacedCell {
  row: number;
  col: number;
  cell: SheetCell;
}

const cellsOf = (ranges: readonly CellArea[], data: DataProxy): PlacedCell[] =>
  ranges.flatMap((range) => [...data.rows.iterateRange(range)].flatMap(({ cells }) => cells));

/** The cells of the ranges that show a field. */
export const getRangeDataCells = (ranges: readonly CellArea[], data: DataProxy): PlacedCell[] =>
  cellsOf(ranges, data).filter(({ cell }) => cell.binding?.field);

/** The cells of the ranges that show none. */
export const getRangeNCells = (ranges: readonly CellArea[], data: DataProxy): PlacedCell[] =>
  cellsOf(ranges, data).filter(({ cell }) => !cell.binding?.field);

export interface FieldChoice {
  label: string;
  name: string;
  /** Row and column of the cell: "6:1". */
  value: string;
  data_type: FieldType;
}

/** The bound cells of a sheet, as fields to choose from. */
export function getDataCell(data: DataProxy): FieldChoice[] {
  const fields: FieldChoice[] = [];
  data.rows.each((ri) => {
    data.rows.eachCells(ri, (ci, { binding }) => {
      if (!binding || Object.keys(binding).length === 0) return;
      const { type, sheetName } = binding as CellBinding & { type?: unknown; sheetName?: string };
      const value = binding.value ?? '';
      const label = binding.source
        ? `${binding.source}.${binding.field}`
        : sheetName && !value.includes('.')
          ? `${sheetName}.${value}`
          : value;
      const data_type = valueKind(type ?? binding.fieldType) ?? FieldType.text;
      fields.push({ label, name: label, value: `${ri}:${ci}`, data_type });
    });
  });
  return fields;
}

interface ColumnSource {
  name: string;
  columns?: { name: string; value: string; data_type?: unknown }[];
  response_data?: unknown;
}

/** The fields of datasets, with the name of their dataset. Without a list of columns the first row tells them. */
export const createColumns = (datasets: readonly ColumnSource[]) =>
  datasets.flatMap(({ name, columns, response_data }) => {
    if (columns?.length) {
      return columns.map((column) => ({
        name: `${name}.${column.name}`,
        value: `${name}.${column.value}`,
        data_type: column.data_type,
      }));
    }
    const row: unknown = Array.isArray(response_data) ? response_data[0] : undefined;
    return Object.entries(recordOf(row)).map(([key, value]) => ({
      name: `${name}.${key}`,
      value: `${name}.${key}`,
      data_type: typeof value === 'number' || typeof value === 'boolean' ? 'number' : 'text',
    }));
  });

export const getColumnsDict = (columns: readonly { value: string; label: string }[]): Record<string, string> =>
  Object.fromEntries(columns.map(({ value, label }) => [value, label]));
