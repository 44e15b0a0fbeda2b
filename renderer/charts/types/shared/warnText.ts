import { FieldType } from '../../../contracts/widget';
import { readMarkup } from '../../../kernel/html/markup';
import { PERCENT } from '../../../kernel/numberFormat';
import { roundTo } from '../../../kernel/numbers';
import { isMissing, isRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { FieldFormat } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { format } from '../../core/data/format/format';
import type { TextKey } from '../../core/definition/Block';
import { getImageStyle } from '../../core/frame/cssValues';
import { removeNoOpen, type WarningSummary } from '../../core/options/warnings/summary';
import { cssUrl, resolveThemeAssetUri } from '../../core/theme/assets';

/** What the rules of a text change about it, by the names of their settings. */
export type TextStyle = Record<string, unknown>;

/**
 * The style of a text that shows the first row. Of several rules that the row meets, the last one holds as a whole
 * ("last"), or its settings come over those of the others ("merge").
 */
export function pickStyle(
  rules: WarningSummary['RichtextWarn'] | null,
  name: string,
  mode: 'last' | 'merge',
): TextStyle | null {
  const styles = Object.entries(rules ?? {})
    .filter(([key, { warnitem }]) => warnitem.newName === name && /:::0(,|$)/.test(key))
    .map(([, { warnitem }]) => Object.entries(removeNoOpen(warnitem.styleEffect?.tableWarn ?? {})))
    .map((settings) => Object.fromEntries(settings.map(([key, setting]) => [key, setting?.value])));
  return styles.length > 0 ? Object.assign({}, ...(mode === 'last' ? styles.slice(-1) : styles)) : null;
}

/**
 * A text in the style of its rules. The formats of numbers start from `raw`, the value behind the text, where the text
 * itself is no plain number. All looks stand at the elements, so that they hold in a frame too.
 */
export function warnText(text: string, raw: unknown, style: TextStyle | null): Node {
  if (!style) return document.createTextNode(text);
  return h('span')
    .css(lookOf(style))
    .children(iconOf(style.image), formatted(text, raw, style)).el;
}

const isPlain = (value: unknown): value is string | number => typeof value === 'string' || typeof value === 'number';
const isNumber = (value: unknown) => isPlain(value) && value !== '' && Number.isFinite(Number(value));

function formatted(text: string, raw: unknown, style: TextStyle): string {
  const { decimal, multiplier, scale, quantile, thousandSeparator, emptyReplace, prefix, suffix } = style;
  const number = { decimal, multiplying: multiplier ?? scale, quantile, thousandSeparator };
  const changesNumber = Object.values(number).some((setting) => setting && setting !== '0');
  // Where nothing is known, a widget may write a dash.
  let value: unknown = isMissing(raw) || text === '' ? (emptyReplace ?? text) : text;
  if (changesNumber && !isNumber(value) && isNumber(raw)) value = raw;
  // A multiplier beyond the codes of the units is a plain factor.
  if (Number(multiplier) > PERCENT && isNumber(value)) value = roundTo(Number(value) * Number(multiplier), 6);
  return String(format({ type: FieldType.number, format: { ...number, prefix, suffix } as FieldFormat }, value));
}

/** Older records hold the words that the designer showed. */
const isWidth = (value: unknown, code: string, word: TextKey) =>
  value === code || ['zh', 'en'].some((lng) => chartshow.t(word, { lng }) === value);

function lookOf({ textStyle, indent, backgroundColor, borderColor, borderStyle }: TextStyle): StyleRecord {
  const look: TextStyle = {
    ...(isRecord(textStyle) && textStyle),
    paddingLeft: indent && `${indent}px`,
    backgroundColor,
    borderColor,
  };
  if (isNumber(look.fontSize)) look.fontSize = `${look.fontSize}px`;
  if (borderStyle) {
    look.borderStyle = 'solid';
    look.borderWidth = isWidth(borderStyle, 'thin', 'xi')
      ? '1px'
      : isWidth(borderStyle, 'medium', 'zhongdeng')
        ? '2px'
        : '3px';
  }
  // A colour that follows the theme is a record: the text keeps the colour around it.
  return Object.fromEntries(Object.entries(look).filter(([, value]) => isPlain(value))) as StyleRecord;
}

/** The colour of the strokes that take the colour of the setting. */
const STROKE = '#53597B';

/** Markup of a record never comes into the page: it becomes a picture, which can't run anything. */
const pictureAddress = (markup: string, color: unknown): string =>
  readMarkup(markup, (content) => {
    const svg = content.querySelector('svg');
    if (!svg) return '';
    const stroked = svg.matches(`[stroke="${STROKE}" i]`) ? svg : svg.querySelector(`[stroke="${STROKE}" i]`);
    if (isPlain(color)) stroked?.setAttribute('stroke', String(color));
    return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`;
  });

/** The address of the picture that a rule puts before a text; empty where it has none. */
export function warnPicture(image: unknown): string {
  if (!isRecord(image) || typeof image.name !== 'string') return '';
  return Number(image.type) === 1 ? pictureAddress(image.name, image.color) : resolveThemeAssetUri(image.name);
}

function iconOf(image: unknown): Node | null {
  const address = warnPicture(image);
  if (!address) return null;
  return h('span').css({
    display: 'inline-block',
    width: '1em',
    height: '100%',
    minHeight: '1em',
    marginRight: '0.25em',
    verticalAlign: 'middle',
    backgroundImage: cssUrl(address),
    ...getImageStyle(0),
  }).el;
}
