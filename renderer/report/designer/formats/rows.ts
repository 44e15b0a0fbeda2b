/*
 * Translates between stored cell settings and the flat values a form edits, and lists the rows of
 * such forms for text, number, date, picture, barcode and QR code. formatSettings reads a stored
 * format into form values, and changedFormat turns edited values back into the stored shape. The
 * row tables name the keys of those values, so a key renamed in one place must be renamed in the
 * other. Rows with a "shown" function depend on other values of the same form.
 */
import type { CellNumberFormat, SheetCell } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import {
  barcodeTypeDict,
  type Choice,
  codeTypeDict,
  date,
  decimal,
  multiplying,
  quantile,
  scaleTypeDict,
} from '../../grid/designer/choices';
import type { Row } from '../contracts';

/** How cells show their values: the settings of each kind, for panels and dialogs alike. */

/** The format of a style as a form shows it. */
export interface FormatSettings extends Omit<CellNumberFormat, 'date' | 'replaceNullText'> {
  date?: string;
  replacesNull?: boolean;
  nullText?: string;
}

/**
 * Two stored shapes of replaceNullText are read. A plain string is switched on unless empty: "-"
 * gives true and "-". An object is on only when its type is 1: { type: 0, value: "-" } gives false
 * and still "-". Anything that is not a record yields the zero defaults, which codes in the format
 * override.
 */
export function formatSettings(format: unknown): FormatSettings {
  const { date: pattern, replaceNullText, ...codes }: CellNumberFormat = isRecord(format) ? format : {};
  const isText = typeof replaceNullText === 'string';
  return {
    ...{ quantile: 0, multiplying: 0, decimal: 0, minus: 0 },
    ...codes,
    date: typeof pattern === 'object' ? pattern.value : pattern,
    replacesNull: isText ? replaceNullText !== '' : Number(replaceNullText?.type) === 1,
    nullText: isText ? replaceNullText : replaceNullText?.value,
  };
}

/** What has changed, as a style keeps it. A replacement that is switched off keeps its text. */
export function changedFormat(changed: Partial<FormatSettings>, whole: FormatSettings): CellNumberFormat {
  const { replacesNull, nullText, ...members } = changed;
  if (replacesNull === undefined && nullText === undefined) return members;
  // Switch and text are stored as one object, so both come from "whole", even if just one changed;
  // "whole" must therefore already include the change. Switching off with the text "-" gives {
  // type: 0, value: "-" }.
  const replaceNullText = { type: Number(Boolean(whole.replacesNull)), value: whole.nullText ?? '' };
  return { ...members, replaceNullText };
}

const affixes: Row<FormatSettings>[] = [
  { key: 'addPreText', label: '添加前缀', control: { kind: 'text' } },
  { key: 'addNextText', label: '添加后缀', control: { kind: 'text' } },
];
/**
 * Shared by the text, number and date rows. The text row is hidden while the switch is off, but
 * its value is not cleared.
 */
const nulls: Row<FormatSettings>[] = [
  { key: 'replacesNull', label: '空值替换', control: { kind: 'switch' } },
  { key: 'nullText', label: '替换为', control: { kind: 'text' }, shown: ({ replacesNull }) => Boolean(replacesNull) },
];

export const textRows: readonly Row<FormatSettings>[] = [
  ...affixes,
  { key: 'removePreText', label: '去除前缀', control: { kind: 'text' } },
  { key: 'removeNextText', label: '去除后缀', control: { kind: 'text' } },
  ...nulls,
];

/** Beside the usual ones that which is stored: of codes above ten only the last digit counts. */
function decimals(stored: unknown): readonly Choice[] {
  const code = Number(stored ?? 0);
  if (!Number.isInteger(code) || decimal.some(({ value }) => value === code)) return decimal;
  // The label is a zero with that many decimals while the value stays the stored code, so the
  // select can show it as chosen: 13, if not already listed, appears as "0.000" with value 13.
  return [...decimal, { name: (0).toFixed(code > 10 ? code % 10 : code), value: code }];
}

/**
 * Each name shows minus one as the choice would print it; 0 matches the default in formatSettings.
 */
const MINUS = [
  { name: '-1', value: 0 },
  { name: '(1)', value: 1 },
];

export const numberRows: readonly Row<FormatSettings>[] = [
  { key: 'quantile', label: '分位符', control: { kind: 'select', options: () => quantile } },
  { key: 'multiplying', label: '单位', control: { kind: 'select', options: () => multiplying } },
  { key: 'decimal', label: '小数位', control: { kind: 'select', options: decimals } },
  { key: 'minus', label: '负数', control: { kind: 'radio', options: () => MINUS } },
  ...affixes,
  ...nulls,
];

export const dateRows: readonly Row<FormatSettings>[] = [
  { key: 'date', label: '日期格式', control: { kind: 'select', options: () => date } },
  ...nulls,
];

/** Where a picture comes from: 1 the cell's data, 2 an address. */
export interface PictureSettings {
  imgUrlType: Id;
  text?: string;
  scaleType?: Id;
  /** Its picture can only come from the data. */
  isBound?: boolean;
}

/**
 * A binding overrides whatever imgUrlType is stored and gives 1. An unbound cell without a stored
 * source, or no cell at all, starts with 2, the address.
 */
export const pictureSettings = (cell: SheetCell | null): PictureSettings => ({
  isBound: Boolean(cell?.binding),
  imgUrlType: cell?.binding ? 1 : (cell?.imgUrlType ?? 2),
  text: String(cell?.text ?? ''),
  scaleType: cell?.scaleType,
});

const PICTURE_SOURCES = [
  { name: '图片路径', value: 2 },
  { name: '单元格数据', value: 1 },
];

export const pictureRows: readonly Row<PictureSettings>[] = [
  {
    key: 'imgUrlType',
    label: '图片来源',
    control: { kind: 'radio', options: () => PICTURE_SOURCES },
    shown: ({ isBound }) => !isBound,
  },
  {
    key: 'text',
    label: '图片路径',
    control: { kind: 'picture' },
    // Number() lets an id stored as "2" match as well. For a bound cell the source is 1, so this
    // row disappears along with the choice of source.
    shown: ({ imgUrlType }) => Number(imgUrlType) === 2,
  },
  { key: 'scaleType', label: '显示方式', control: { kind: 'select', options: () => scaleTypeDict } },
];

/**
 * setElement gives a new barcode cell type 1, so this select starts from a stored value.
 */
export const barcodeRows: readonly Row<Pick<SheetCell, 'barCodeType'>>[] = [
  { key: 'barCodeType', label: '类型设置', control: { kind: 'select', options: () => barcodeTypeDict } },
];

export const qrCodeRows: readonly Row<Pick<SheetCell, 'codeType'>>[] = [
  { key: 'codeType', label: '类型设置', control: { kind: 'select', options: () => codeTypeDict } },
];
