/*
 * Turns the nested style of a warning into a flat record of settings and back, and puts that
 * record into words. `styleSettings` takes border, font and format apart; `warningStyle` builds
 * them again and leaves out a part with nothing in it. `undefined` stands for a setting that is
 * switched off, and `styleText` skips it.
 */
import type { BorderSide, CellNumberFormat, WarnRule } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';

/** The style of a warning: a list of settings for its author, part of a cell style for the sheet. */

export type WarningStyle = NonNullable<WarnRule['stylesConfig']>;

/** In the order in which they are told. */
export const STYLE_LABELS = {
  height: '行高',
  width: '列宽',
  border_style: '边框样式',
  border_color: '边框颜色',
  bgcolor: '背景色',
  align: '水平对齐',
  valign: '垂直对齐',
  color: '文字颜色',
  size: '文字大小',
  bold: '文字加粗',
  italic: '文字斜体',
  underline: '文字下划线',
  indent: '文字缩进',
  quantile: '分位',
  replaceNullText: '空值替换',
  multiplying: '倍率',
  decimal: '小数位',
  addPreText: '添加前缀',
  addNextText: '添加后缀',
} as const;

type Setting = keyof typeof STYLE_LABELS;
/** Only the settings that are switched on. */
export type StyleSettings = { [Key in Setting]?: unknown };

/**
 * String keys keep the order in which they are written, so moving a line in `STYLE_LABELS` moves
 * it in the text as well.
 */
const SETTINGS = Object.keys(STYLE_LABELS) as Setting[];
/**
 * Told by the label alone: `{ bold: true, size: 12 }` reads `文字大小：12； 文字加粗； `.
 */
const FLAGS = new Set<Setting>(['bold', 'italic', 'underline']);
const OWN = ['height', 'width', 'bgcolor', 'align', 'valign', 'color', 'underline', 'indent'] as const;
const OF_FONT = ['size', 'bold', 'italic'] as const;
const OF_FORMAT = ['quantile', 'multiplying', 'decimal', 'addPreText', 'addNextText'] as const;
const SIDES = ['left', 'right', 'bottom', 'top'] as const;

const isGiven = (value: unknown): boolean => value !== undefined;
/**
 * An emptied text counts as switched off, but `0` does not, so `decimal: 0` reaches the format.
 */
const isOn = (value: unknown): boolean => value !== undefined && value !== '';
/**
 * A missing font or format gives `{}`, which can be spread without a check.
 */
const pick = (record: unknown, keys: readonly string[], isWanted = isGiven): Json =>
  isRecord(record)
    ? Object.fromEntries(keys.flatMap((key) => (isWanted(record[key]) ? [[key, record[key]]] : [])))
    : {};

export function styleSettings(style: WarningStyle = {}): StyleSettings {
  const { border = {}, font, format } = style;
  // One side speaks for all four: the first one present, in the order of `SIDES`.
  const [lineStyle, lineColor] = SIDES.map((side) => border[side]).find(Boolean) ?? [];
  const { replaceNullText } = isRecord(format) ? (format as CellNumberFormat) : {};
  // Type 0 means no replacement; `Number` lets a stored `'0'` count the same.
  const isReplaced = isRecord(replaceNullText) && Number(replaceNullText.type) !== 0;
  return {
    ...pick(style, OWN),
    ...(lineStyle && { border_style: lineStyle, border_color: lineColor }),
    ...pick(font, OF_FONT, Boolean),
    ...pick(format, OF_FORMAT),
    ...(isReplaced && { replaceNullText: replaceNullText.value }),
  };
}

export function warningStyle(settings: StyleSettings): WarningStyle {
  const { border_style, border_color, replaceNullText } = settings;
  const font = pick(settings, OF_FONT, isOn);
  const format = {
    ...pick(settings, OF_FORMAT, isOn),
    ...(replaceNullText !== undefined && { replaceNullText: { type: 1, value: String(replaceNullText) } }),
  };
  // A colour alone gives a thin line, a style alone a black one. All four sides share this one
  // array.
  const line = [border_style ?? 'thin', border_color ?? '#000000'] as BorderSide;
  const hasLine = border_style !== undefined || border_color !== undefined;
  return {
    ...pick(settings, OWN, isOn),
    ...(Object.keys(font).length > 0 && { font }),
    ...(hasLine && { border: { left: line, top: line, right: line, bottom: line } }),
    ...(Object.keys(format).length > 0 && { format }),
  };
}

/** The settings in words. `nameOf` and `say` put what is stored into words of the page. */
export const styleText = (
  settings: StyleSettings,
  nameOf: (key: Setting, value: unknown) => unknown = (_, value) => value,
  say: (text: string) => string = (text) => text,
): string =>
  SETTINGS.filter((key) => settings[key] !== undefined)
    .map((key) => `${say(STYLE_LABELS[key])}${FLAGS.has(key) ? '' : `：${nameOf(key, settings[key])}`}； `)
    .join('');
