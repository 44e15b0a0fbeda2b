import type { Json } from '../../contracts/widget';

/**
 * The names that the older pipeline has for what templates call otherwise. The template's name stands first; what a
 * table doesn't name is unknown to that pipeline, except for settings of a sheet, which keep their names.
 */

export const SHEET_KEYS = {
  cellConfig: 'CellConfig',
  groupConfig: 'GroupConfig',
  rowHead: 'RowHead',
  columnHead: 'ColumnHead',
} as const;

export const HEAD_KEYS = { row: 'Row', column: 'Column' } as const;

const same = <Key extends string>(...keys: Key[]) =>
  Object.fromEntries(keys.map((key) => [key, key])) as { [Name in Key]: Name };

export const CELL_KEYS = {
  ...HEAD_KEYS,
  value: 'Value',
  type: 'Type',
  rowSpan: 'RowSpan',
  columnSpan: 'ColumnSpan',
  expansion: 'Expansion',
  styleIndex: 'StyleIndex',
  ...same(
    'dataType',
    'data_type',
    'valueType',
    'scaleType',
    'barCodeType',
    'barcodeType',
    'codeType',
    'wrapType',
    'element',
  ),
  ...same('editable', 'placeholder', 'slash', 'links', 'warn', 'tree', 'icon', 'collapsible', 'waterMaskImageConfig'),
  ...same('controlType', 'isChecked', 'btnStyle', 'btnText'),
} as const;

/** Of the binding of a cell, `dataConfig` and `DataConfig`. */
export const DATA_KEYS = {
  order: 'Order',
  ...same('value', 'source', 'field', 'role', 'axisType', 'dataList', 'merge', 'sort', 'aggregate', 'Aggregate'),
  ...same('fieldType', 'data_type', 'filter', 'TableID'),
} as const;

/** The designer also has what only it needs. */
export const DESIGN_CELL_KEYS = { ...CELL_KEYS, ...same('others', 'imgUrlType') } as const;

export const DESIGN_DATA_KEYS = {
  ...DATA_KEYS,
  ...same('sheetName', 'dataset', 'datasetName', 'fieldName', 'type'),
} as const;

const OWN_NAMES = new Map<string, string>(Object.entries(CELL_KEYS).map(([name, older]) => [older, name]));

/** A cell under the names that templates have for its members. What expansion has added keeps its own. */
export const renamedBack = ({ DataConfig, ...cell }: Json): Json => ({
  ...Object.fromEntries(Object.entries(cell).map(([name, value]) => [OWN_NAMES.get(name) ?? name, value])),
  ...(DataConfig ? { dataConfig: DataConfig } : {}),
});
