import type { SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import { pictureSize } from '../../charts/core/frame/backgrounds';
import { backgroundText, cssLength } from '../../charts/core/frame/cssValues';
import { titleRichTextToPlainText } from '../../charts/core/frame/titleRichText';
import { readTitle } from '../../charts/core/intake/readRecord';
import type { ContainerSettings } from '../../contracts/widget';
import { isGiven, isRecord, mergeRecords, omitKeys, type PlainRecord, recordOf } from '../../kernel/records';
import { sortOutData } from './schema/collect';
import { isAutoColour, TRANSPARENT } from './schema/colours';
import { _isCssBackgroundColorValue } from './schema/echo';
import { withoutSettings } from './schema/layOver';
import { isShadowOn } from './schema/values';

/**
 * The frame of a widget and its title, from each form in which records have them to the one that panels edit. What is
 * edited goes back in the form of today, and takes the place of the others.
 */

const TITLE_FONT = ['color', 'fontFamily', 'fontSize', 'fontWeight', 'fontStyle', 'textDecoration'];

const SHADOW = {
  boxShadowOffsetX: 'boxShadowLevel',
  boxShadowOffsetY: 'boxShadowVertical',
  boxShadowBlur: 'boxShadowBlur',
  boxShadowSpread: 'boxShadowLength',
};

const THEMED_SHADOW = 'var(--lm-surface-shadow-color, rgba(0, 0, 0, 0.12))';

/** What older records keep beside the font of a title. It counts before that. */
export function titleFontBeside(container: unknown): PlainRecord {
  const { fontColor, ...own } = recordOf(recordOf(container).titleStyle);
  const font: PlainRecord = { ...own, color: own.color ?? fontColor };
  return Object.fromEntries(TITLE_FONT.filter((key) => isGiven(font[key])).map((key) => [key, font[key]]));
}

/** How a picture fills its place, in the words of panels. Older records have a number for it, or nothing. */
export const withFill = (part: PlainRecord, own?: string): PlainRecord =>
  isGiven(part.backgroundImage)
    ? { ...part, backgroundSize: pictureSize(part.backgroundSize || own).backgroundSize }
    : part;

/**
 * What lies behind a part of a frame, with a place of its own for colour, gradient and picture. As CSS, all three may stand
 * where panels have the gradient, and lie over what stands beside it.
 */
function groundSettings(part: PlainRecord): PlainRecord {
  const text = backgroundText(part.background);
  if (text === '' || /gradient\(/i.test(text)) return withFill(part);
  const [picture] = /url\((["']?).*?\1\)/i.exec(text) ?? [];
  const [, backgroundSize = 'auto'] = /\/\s*(cover|contain|100% 100%)/i.exec(text) ?? [];
  const backgroundColor = _isCssBackgroundColorValue(text) ? text : TRANSPARENT;
  return {
    ...part,
    background: '',
    backgroundColor,
    backgroundImage: picture ?? '',
    ...(picture && { backgroundSize }),
  };
}

/** The measures of a shadow that is written as CSS; nothing of one that panels could not show whole. */
export function _parseBoxShadowConfig(shadow: unknown): PlainRecord {
  if (typeof shadow !== 'string' || !isShadowOn(shadow)) return {};
  const parts = shadow.trim().split(/\s+(?![^(]*\))/);
  const lengths = parts.filter((part) => /^-?\d*\.?\d+(px|em|rem|%)?$/.test(part));
  const [colour, ...others] = parts.filter((part) => !lengths.includes(part));
  if (lengths.length < 2 || lengths.length > 4 || others.length > 0) return {};
  const [boxShadowOffsetX, boxShadowOffsetY, boxShadowBlur = '0px', boxShadowSpread = '0px'] = lengths;
  const boxShadowColor = !colour || colour.startsWith('var(') ? { mode: 'auto' } : colour;
  return { boxShadowOffsetX, boxShadowOffsetY, boxShadowBlur, boxShadowSpread, boxShadowColor };
}

/** The same measures as CSS. */
export const _buildBoxShadow = (style: PlainRecord): string =>
  [
    cssLength(style.boxShadowOffsetX ?? 0),
    cssLength(style.boxShadowOffsetY ?? 0),
    cssLength(style.boxShadowBlur ?? 5),
    cssLength(style.boxShadowSpread ?? 2),
    isGiven(style.boxShadowColor) && !isAutoColour(style.boxShadowColor) ? style.boxShadowColor : THEMED_SHADOW,
  ].join(' ');

function styleSettings(style: PlainRecord): PlainRecord {
  const { customRadius, borderRadius, boxShadow, borderStyle, borderWidth, borderColor } = style;
  const width = isGiven(borderWidth) ? borderWidth : isGiven(borderStyle) ? '3px' : undefined;
  const measures = Object.entries(SHADOW).map(([key, older]): [string, unknown] => [key, style[key] ?? style[older]]);
  const radius = isRecord(customRadius) && customRadius.useVal ? customRadius : borderRadius;
  return {
    padding: '0px',
    // As browsers draw a line without a width, and one without a colour.
    ...(isGiven(width) && { borderWidth: width }),
    ...(Number.parseFloat(String(width)) > 0 && !isGiven(borderColor) && { borderColor: 'currentcolor' }),
    ...groundSettings(style),
    ...Object.fromEntries(measures.filter(([, value]) => isGiven(value))),
    ..._parseBoxShadowConfig(boxShadow),
    ...(isGiven(radius) && { borderRadius: radius }),
  };
}

/** Some have the whole title below its switch. */
function withTitle(container: unknown): PlainRecord {
  const lifted = { ...recordOf(container) };
  readTitle(lifted as ContainerSettings);
  return lifted;
}

/** The settings of a container as its panel begins with them. */
export function frameSettings(container: unknown): PlainRecord {
  const settings = withTitle(container);
  const [style, title, titleStyle, selectorStyle] = ['style', 'title', 'titleStyle', 'selectorStyle'].map((key) =>
    recordOf(settings[key]),
  ) as [PlainRecord, PlainRecord, PlainRecord, PlainRecord];
  const { text, content, richText, textAlign, align } = title;
  const plain = String(text || content || '');
  const shown = isGiven(richText) ? titleRichTextToPlainText(richText, plain) : plain;
  return {
    ...settings,
    style: styleSettings(style),
    title: {
      ...title,
      ...(shown && { text: shown }),
      ...(isGiven(textAlign || align) && { textAlign: textAlign || align }),
    },
    titleStyle: {
      ...groundSettings(titleStyle),
      // The title of a filter control takes as much room as it needs, unless somebody says otherwise.
      height: [title.titleHeight, titleStyle.height].find((height) => Number.parseFloat(String(height)) > 0) ?? null,
      textStyle: { ...recordOf(titleStyle.textStyle), ...titleFontBeside(container) },
    },
    selectorStyle: groundSettings(selectorStyle),
  };
}

/** What the settings of a panel take the place of, by their section and key. */
const REPLACED: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = {
  'style.borderRadius': { style: ['customRadius'] },
  'style.boxShadow': { style: [...Object.keys(SHADOW), ...Object.values(SHADOW), 'boxShadowColor'] },
  'title.text': { title: ['richText', 'content'] },
  'title.textAlign': { title: ['align'] },
  'titleStyle.height': { title: ['titleHeight'] },
  'titleStyle.textStyle': { titleStyle: [...TITLE_FONT, 'fontColor'] },
  'selectorStyle.backgroundColor': { selectorStyle: ['background'] },
};

/** A container without the settings that a schema edits, in whichever form it has them. */
export function withoutFrame(container: unknown, schema: readonly SchemaBlock[]): PlainRecord {
  const left = { ...withoutSettings(withTitle(container), schema) };
  const edited = schema.flatMap(({ key, children = [] }) => children.map((item) => `${key}.${item.key}`));
  for (const [section, keys] of edited.flatMap((path) => Object.entries(REPLACED[path] ?? {}))) {
    if (isRecord(left[section])) left[section] = omitKeys(left[section], keys);
  }
  return left;
}

/** The container with the settings that a schema holds. */
export function withFrame(container: unknown, schema: readonly SchemaBlock[]): ContainerSettings {
  const { style, ...settings } = sortOutData(schema);
  if (!isRecord(style) || style.boxShadow === undefined) {
    return mergeRecords(withoutFrame(container, schema), { ...settings, ...(style !== undefined && { style }) });
  }
  const measures = [...Object.keys(SHADOW), 'boxShadowColor'];
  const own = omitKeys(style, measures);
  const boxShadow = isShadowOn(style.boxShadow) ? _buildBoxShadow(style) : 'none';
  return mergeRecords(withoutFrame(container, schema), { ...settings, style: { ...own, boxShadow } });
}
