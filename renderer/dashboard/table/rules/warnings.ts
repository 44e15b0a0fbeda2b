import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { isGiven, isRecord, type PlainRecord } from '../../../kernel/records';
import type { CellStyle, TableColumn } from '../model/contracts';
import { normalizeTextAlign } from './alignment';
import { createRuleTest, type RowTest, type RuleContext, rulesOf } from './conditions';

/** What a rule does to a cell. */
export interface Effect {
  style: CellStyle;
  /** How it writes the text: units, decimals, prefix, indent, a picture. */
  writing?: PlainRecord;
}

/** What `warnText` takes care of. */
const WRITING_KEYS = [
  'indent',
  'quantile',
  'decimal',
  'multiplier',
  'scale',
  'thousandSeparator',
  'emptyReplace',
  'prefix',
  'suffix',
  'image',
];

const TEXT_KEYS = ['fontFamily', 'fontSize', 'fontWeight', 'fontStyle', 'textDecoration', 'color'] as const;

/** The settings that are switched on, each as its plain value. */
export function settingsOf(record: PlainRecord): [string, unknown][] {
  return Object.entries(record).flatMap(([key, entry]) => {
    const isWrapped = isRecord(entry) && ('isOpen' in entry || 'value' in entry);
    if (isWrapped && entry.isOpen === false) return [];
    const value = isWrapped ? entry.value : entry;
    return isGiven(value) ? [[key, value] as [string, unknown]] : [];
  });
}

const sizeOf = (size: unknown) => (isGiven(size) && Number.isFinite(Number(size)) ? `${size}px` : size);
const colourOf = (setting: unknown) => resolveColor(setting) || undefined;

/** What designers offer; older records have the style of CSS. */
const BORDER_WIDTHS: Readonly<Record<string, string>> = { thin: '1px', medium: '2px', thick: '3px' };

/** A setting of any age as what it changes of a cell. One without a value takes back what was there before. */
const STYLES: Readonly<Record<string, (value: never) => CellStyle>> = {
  bgcolor: (value) => ({ backgroundColor: colourOf(value) }),
  backgroundColor: (value) => ({ backgroundColor: colourOf(value) }),
  color: (value) => ({ color: colourOf(value) }),
  borderColor: (value) => ({ borderColor: colourOf(value) }),
  borderStyle: (value: unknown) => {
    const borderWidth = BORDER_WIDTHS[String(value)];
    return borderWidth ? { borderStyle: 'solid', borderWidth } : { borderStyle: String(value) };
  },
  align: (value) => ({ textAlign: normalizeTextAlign(value) }),
  textAlign: (value) => ({ textAlign: normalizeTextAlign(value) }),
  underline: (value: unknown) => ({ textDecoration: value ? 'underline' : undefined }),
  font: ({ name, size, bold, italic }: PlainRecord) => ({
    fontFamily: name as string | undefined,
    fontSize: sizeOf(size) as string | undefined,
    fontWeight: bold ? 'bold' : undefined,
    fontStyle: italic ? 'italic' : undefined,
  }),
  textStyle: (value: PlainRecord) => {
    const own = Object.fromEntries(TEXT_KEYS.filter((key) => isGiven(value[key])).map((key) => [key, value[key]]));
    if ('color' in own) own.color = colourOf(own.color);
    if ('fontSize' in own) own.fontSize = sizeOf(own.fontSize);
    if (own.color === undefined) delete own.color;
    return own as CellStyle;
  },
};

/** The style that such settings give a cell, later ones over earlier ones. */
export function normalizeStyle(record: unknown): CellStyle {
  if (!isRecord(record)) return {};
  const own = [record.tableWarn, record.stylesConfig].find(isRecord) ?? record;
  return settingsOf(own).reduce<CellStyle>((style, [key, value]) => {
    const isText = key === 'font' || key === 'textStyle';
    return Object.hasOwn(STYLES, key) && (!isText || isRecord(value))
      ? Object.assign(style, STYLES[key]!(value as never))
      : style;
  }, {});
}

interface Warning extends Effect {
  test: RowTest;
  coversRow: boolean;
}

function warningOf(rule: PlainRecord, column: TableColumn, context: RuleContext): Warning {
  const effect = rule.styleEffect ?? rule.stylesConfig;
  const tableWarn = isRecord(effect) && isRecord(effect.tableWarn) ? effect.tableWarn : {};
  const writing = settingsOf(tableWarn).filter(([key, value]) => WRITING_KEYS.includes(key) && value !== 0);
  return {
    test: createRuleTest(rule, column, context),
    style: normalizeStyle(effect),
    ...(writing.length > 0 && { writing: Object.fromEntries(writing) }),
    coversRow: rule.scope === 'row',
  };
}

/**
 * What the warnings of all columns do to the cell of a row and a column. Those that cover a whole row come first, so that
 * one of the cell's own column wins over them. Nothing when there are no warnings at all.
 */
export function warningsOf(context: RuleContext): ((row: number, column: number) => Effect | undefined) | undefined {
  const byColumn = context.columns.map((column) =>
    rulesOf(column, 'warn').map((rule) => warningOf(rule, column, context)),
  );
  const ofRows = byColumn.flat().filter(({ coversRow }) => coversRow);
  if (byColumn.every((warnings) => warnings.length === 0)) return undefined;
  // The cells of a row are made one after the other.
  let last = { row: -1, effects: [] as Warning[] };
  const effectsOfRow = (row: number) => {
    if (last.row !== row) last = { row, effects: ofRows.filter(({ test }) => test(row)) };
    return last.effects;
  };
  return (row, column) => {
    const own = byColumn[column]!.filter(({ test }) => test(row));
    const effects = ofRows.length > 0 ? [...effectsOfRow(row).filter((one) => !own.includes(one)), ...own] : own;
    if (effects.length === 0) return undefined;
    const writings = effects.flatMap(({ writing, coversRow }, place) =>
      writing && (!coversRow || place >= effects.length - own.length) ? [writing] : [],
    );
    return {
      style: Object.assign({}, ...effects.map(({ style }) => style)),
      ...(writings.length > 0 && { writing: Object.assign({}, ...writings) }),
    };
  };
}
