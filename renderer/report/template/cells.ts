import type { Expansion, TemplateBinding, TemplateCell, TemplateRow } from '../../contracts/reportTemplate';
import type { Others, SheetCell, TypeName } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { cellKey, rangeName } from '../../kernel/cells/addresses';
import { othersOf, withOthers } from '../../kernel/others';
import { isAbsent, isMissing, isRecord, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import { present } from '../engine/read/styles';
import { rangeToRect, VALID_DATA_TYPES } from '../engine/read/validate';
import { EXPANSIONS, expansionToFlags } from './normalize';
import { MOST_ROWS } from './readSheet';

/** Cells and bindings in both forms. The older one tells most things by codes. */

const CELL_TYPE = { DATA: 2, FORMULA: 5, STATIC: 6, CONTROL: 10 } as const;

const FIELD_TYPES: Record<string, TypeName> = { 1: 'date', 2: 'number', 3: 'text' };
const SORTS: Record<string, 'asc' | 'desc'> = { 1: 'asc', 2: 'desc', asc: 'asc', desc: 'desc' };
/** The names whose rules are nearest to the older codes. */
const AGGREGATES: Record<string, string> = {
  1: 'sum',
  2: 'counta',
  3: 'min',
  4: 'max',
  5: 'mean',
  6: 'dcount',
  7: 'first',
  8: 'tail',
  9: 'sumEmpty',
  10: 'meanEmpty',
};
const ELEMENTS: Record<string, string> = { 1: 'text', 2: 'image', 3: 'qrcode', 12: 'barcode' };
/** What a cell shows, told by its code or, in younger records, by its name. */
const ELEMENT_NAMES = new Set<unknown>(Object.values(ELEMENTS));
const elementOf = (type: unknown) => ELEMENTS[String(type)] ?? (ELEMENT_NAMES.has(type) ? (type as string) : undefined);
/** Other names that a code of the older form comes nearest to. */
const NEAREST: Record<string, string> = {
  count: 'counta',
  countnotempty: 'counta',
  avg: 'mean',
  average: 'mean',
  distinctcount: 'dcount',
  string: 'text',
};

/** The code of a name, with which a table can be read backwards. */
const codeOf = (table: Record<string, string>, name: unknown): string | undefined => {
  const known = NEAREST[String(name).toLowerCase()] ?? name;
  return Object.keys(table).find((code) => table[code] === known);
};

/** Settings of a cell that both forms call the same. */
const SHARED_KEYS = [
  'editable',
  'placeholder',
  'scaleType',
  'imgUrlType',
  'codeType',
  'waterMaskImageConfig',
  'controlType',
  'isChecked',
  'btnStyle',
  'btnText',
  'wrapType',
  'slash',
  'links',
] as const;

function pick(record: Json, keys: readonly string[]): Json {
  const picked: Json = {};
  for (const key of keys) if (!isAbsent(record[key])) picked[key] = record[key];
  return picked;
}

/** "orders.amount" or the record that says the same in two members. */
export function getBindSource(binding: unknown): string {
  if (isRecord(binding) && 'source' in binding) return String(binding.source ?? '');
  return beforePoint(isRecord(binding) ? binding.value : binding);
}

/** @public */
export function getBindField(binding: unknown): string {
  if (isRecord(binding) && 'field' in binding) return String(binding.field ?? '');
  return afterPoint(isRecord(binding) ? binding.value : binding);
}

const beforePoint = (text: unknown) => String(text ?? '').split('.', 1)[0]!;
const afterPoint = (text: unknown) => String(text ?? '').slice(beforePoint(text).length + 1);

const isBindingText = (value: unknown): value is string =>
  typeof value === 'string' && !value.startsWith('=') && beforePoint(value) !== '' && afterPoint(value) !== '';

const hasBindingData = (config: unknown): config is Json =>
  isRecord(config) && (Boolean(config.source) || isBindingText(config.value));

export const fieldTypeToV2 = (code: unknown): unknown => FIELD_TYPES[String(code)] ?? code;

export function bindingToV2(config: Json): TemplateBinding {
  const { role, dataList, axisType, merge, sort, aggregate, fieldType } = config;
  const aggregateCode = isMissing(aggregate) ? config.Aggregate : aggregate;
  const order = config.order ?? config.Order;
  return present({
    source: getBindSource(config),
    field: 'source' in config ? String(config.field ?? '') : afterPoint(config.value),
    role: roleOf({ role, dataList, axisType }),
    merge: merge === 1 || merge === true ? true : undefined,
    sort: SORTS[String(sort)] ?? SORTS[String(order)],
    aggregate:
      typeof aggregateCode === 'string' && Number.isNaN(Number(aggregateCode))
        ? aggregateCode
        : AGGREGATES[String(aggregateCode)],
    fieldType: (isAbsent(fieldType) ? FIELD_TYPES[String(config.data_type)] : fieldTypeToV2(fieldType)) as TypeName,
  });
}

function roleOf({ role, dataList, axisType }: Json): TemplateBinding['role'] {
  if (role === 'detail' || role === 'dimension' || role === 'measure') return role;
  if (dataList === 1 || dataList === true) return 'detail';
  return Number(axisType) === 2 || String(axisType).startsWith('measure') ? 'measure' : 'dimension';
}

export function bindingToInternal(binding: TemplateBinding): Json {
  const { source, field, role, merge, sort, aggregate, fieldType } = binding;
  const code = Number(codeOf(AGGREGATES, aggregate));
  return present({
    source,
    field,
    value: `${source}.${field}`,
    role,
    axisType: role === 'measure' ? 2 : 1,
    dataList: role === 'detail' ? 1 : undefined,
    merge: merge ? 1 : 0,
    order: Number(codeOf(SORTS, sort) ?? 0),
    sort,
    aggregate,
    Aggregate: code || undefined,
    fieldType,
    data_type: fieldType && (codeOf(FIELD_TYPES, fieldType) ?? '3'),
  });
}

/** How a cell of either form grows. Its flags say more than the name or code beside them. */
export function resolveCellExpansion(cell: Json): unknown {
  if ('expandDown' in cell || 'expandRight' in cell) {
    return EXPANSIONS[(cell.expandDown ? 1 : 0) + (cell.expandRight ? 2 : 0)];
  }
  const expansion = cell.expansion ?? cell.Expansion;
  return typeof expansion === 'string' && Number.isNaN(Number(expansion))
    ? expansion
    : (EXPANSIONS[Number(expansion)] ?? 'none');
}

export function cellToV2(cell: Json): TemplateCell {
  const { expandDown, expandRight } = expansionToFlags(resolveCellExpansion(cell));
  const element = elementOf(cell.element ?? cell.valueType);
  const isText = element === 'text';
  const dataType = fieldTypeToV2(cell.dataType ?? cell.data_type);
  return {
    col: Number(cell.column),
    ...contentToV2(cell),
    ...present({
      expandDown: expandDown || undefined,
      expandRight: expandRight || undefined,
      styleRef: cell.styleIndex as number,
      // One cell that nobody can read any more must not keep the whole report from opening.
      dataType: VALID_DATA_TYPES.has(dataType) ? (dataType as TypeName) : undefined,
      rowSpan: Number(cell.rowSpan) > 1 ? Number(cell.rowSpan) : undefined,
      colSpan: Number(cell.columnSpan) > 1 ? Number(cell.columnSpan) : undefined,
      // Only pictures have a scale, whatever the type of the cell says.
      element: isText || !element ? (Number(cell.scaleType) > 1 ? 'image' : undefined) : element,
      valueType: isText ? undefined : (cell.valueType as number),
      barcodeType: (cell.barCodeType ?? cell.barcodeType) as number,
      collapsible: cell.collapsible === true || undefined,
      warn: Array.isArray(cell.warn) && cell.warn.length > 0 ? (cell.warn as SheetCell['warn']) : undefined,
      type: Number(cell.type) === CELL_TYPE.CONTROL ? CELL_TYPE.CONTROL : undefined,
    }),
    ...pick(cell, SHARED_KEYS),
  };
}

/** A cell has a formula, a field or a text. */
function contentToV2(cell: Json): Pick<TemplateCell, 'formula' | 'binding' | 'text'> {
  const { value } = cell;
  const type = Number(cell.type ?? Number.NaN);
  const config = cell.dataConfig ?? cell.DataConfig;
  if (type === CELL_TYPE.FORMULA) return { formula: String(value ?? '') };
  const isBound = type === CELL_TYPE.DATA || isAbsent(cell.type);
  if (isBound && (hasBindingData(config) || (type === CELL_TYPE.DATA && isBindingText(value)))) {
    const binding = bindingToV2(hasBindingData(config) ? config : { ...recordOf(config), value });
    const dataType = cell.dataType ?? cell.data_type;
    if (!binding.fieldType && !isAbsent(dataType)) binding.fieldType = fieldTypeToV2(dataType) as TypeName;
    return { binding };
  }
  if (typeof value === 'string' && value.startsWith('=')) return { formula: value };
  return isAbsent(value) ? {} : { text: value as string };
}

export function cellToInternal(cell: TemplateCell, row: number): Json {
  const { col, formula, binding, text, styleRef, dataType, rowSpan = 1, colSpan = 1, element, valueType } = cell;
  const { barcodeType, collapsible, warn, type } = cell;
  const content: Json = formula
    ? { value: formula, type: CELL_TYPE.FORMULA }
    : binding
      ? { value: `${binding.source}.${binding.field}`, type: CELL_TYPE.DATA, dataConfig: bindingToInternal(binding) }
      : { value: text, type: type ?? CELL_TYPE.STATIC };
  const elementCode = element === 'text' ? undefined : codeOf(ELEMENTS, element);
  const spans = rowSpan > 1 || colSpan > 1;
  return present({
    row,
    column: col,
    ...content,
    expansion: Math.max(0, EXPANSIONS.indexOf(resolveCellExpansion({ ...cell }) as Expansion)) || undefined,
    styleIndex: styleRef,
    dataType: dataType && (codeOf(FIELD_TYPES, dataType) ?? dataType),
    rowSpan: spans ? rowSpan : undefined,
    columnSpan: spans ? colSpan : undefined,
    valueType: valueType ?? (elementCode ? Number(elementCode) : binding ? 1 : undefined),
    barcodeType,
    collapsible: collapsible || undefined,
    warn: warn?.length ? warn : undefined,
    ...pick({ ...cell }, SHARED_KEYS),
  });
}

/** What a cell shows is one of these. The others say nothing, and would come to light with the next change of the cell. */
const CONTENT = ['formula', 'binding', 'text'];

/** The cell of the older form with all that only the template knows of it. */
export function cellToDesigner(cell: TemplateCell, row: number): Json {
  const older = cellToInternal(cell, row);
  const known = cellToV2(older);
  const hidden = CONTENT.filter((key) => !(key in known));
  const others = othersOf(Object.fromEntries(Object.entries(cell).filter(([key]) => !hidden.includes(key))), known);
  return others ? { ...older, others } : older;
}

/** The cells of a sheet by rows, each from left to right. Rows that a span reaches over are there too. */
export function rowsToV2(cells: unknown): TemplateRow[] {
  const rows = new Map<number, PlainRecord[]>();
  const rowOf = (index: number) => {
    const row = rows.get(index) ?? [];
    rows.set(index, row);
    return row;
  };
  for (const cell of recordsIn(cells)) {
    const row = Number(cell.row);
    rowOf(row).push(cell);
    const end = row + (Number(cell.rowSpan) || 1);
    if (end <= MOST_ROWS) for (let covered = row + 1; covered < end; covered++) rowOf(covered);
  }
  return [...rows]
    .sort(([left], [right]) => left - right)
    .map(([index, row]) => ({
      index,
      cells: row
        .sort((left, right) => Number(left.column) - Number(right.column))
        .map((cell) => withOthers(cellToV2(cell), cell.others as Others)),
    }));
}

/** The merges that the cells of the older form make by their spans. */
export const extractMerges = (cells: unknown): string[] =>
  recordsIn(cells).flatMap((cell) => {
    const [row, column] = [Number(cell.row), Number(cell.column)];
    const [rowSpan, columnSpan] = [Number(cell.rowSpan) || 1, Number(cell.columnSpan) || 1];
    if (rowSpan <= 1 && columnSpan <= 1) return [];
    return [rangeName({ sr: row, sc: column, er: row + rowSpan - 1, ec: column + columnSpan - 1 })];
  });

/** The spans of merged ranges by their first cell ("row,column"). */
export const parseMerges = (
  merges: readonly string[] | undefined,
): Map<string, { rowSpan: number; columnSpan: number }> =>
  new Map(
    (merges ?? [])
      .map(rangeToRect)
      .map(({ sr, sc, er, ec }) => [cellKey(sr, sc), { rowSpan: er - sr + 1, columnSpan: ec - sc + 1 }]),
  );
