import type { SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import { toThemeFilterStyle } from '../../charts/core/frame/filterStyle';
import { _parseRadiusValue } from '../../charts/core/options/corners';
import type { Background, ChartOptionV2, ContainerSettings, ResolvedAppearance } from '../../contracts/widget';
import { isAbsent, isGiven, isRecord, mergeRecords, omitKeys, type PlainRecord, recordOf } from '../../kernel/records';
import { frameSettings, titleFontBeside, withoutFrame } from './frame';
import { sortOutData } from './schema/collect';
import { isAutoColour, TRANSPARENT } from './schema/colours';
import { echoConfig, echoOverTheme, itemsOf } from './schema/echo';
import { kindOf } from './schema/kinds';
import { isShadowOn } from './schema/values';

/**
 * In a dashboard with a theme, the frame of a widget and its title belong to the widget's `appearance`, where they lie
 * over the theme. Designers edit them with the same panel as the settings of its container.
 */

/** What lies behind a part of a frame. */
export const GROUND = ['backgroundColor', 'background', 'backgroundImage', 'backgroundSize'];

/** What of the panel lies over the theme. */
const MANAGED: Readonly<Record<string, readonly string[]>> = {
  style: [
    ...GROUND,
    ...['borderWidth', 'borderStyle', 'borderColor', 'borderRadius'],
    ...['boxShadow', 'boxShadowColor', 'boxShadowOffsetX', 'boxShadowOffsetY', 'boxShadowSpread', 'boxShadowBlur'],
  ],
  title: ['textAlign'],
  titleStyle: ['subStyle', ...GROUND, 'textStyle'],
};

/** A copy without records that say nothing, at any depth. */
function removeEmptyObjects<Value extends object>(value: Value): Value {
  const entries = Object.entries(value).flatMap(([key, entry]) => {
    const own = isRecord(entry) ? removeEmptyObjects(entry) : entry;
    return own === undefined || (isRecord(own) && Object.keys(own).length === 0) ? [] : [[key, own]];
  });
  return Object.fromEntries(entries) as Value;
}

/** The settings of a container without those that lie over the theme. */
export function removeAppearanceFieldsFromContainer(panel: PlainRecord): ContainerSettings {
  const sections = Object.entries(panel).map(([key, section]) => {
    const managed = Object.hasOwn(MANAGED, key) && MANAGED[key];
    if (!managed || !isRecord(section)) return [key, section];
    return [key, Object.fromEntries(Object.entries(section).filter(([name]) => !managed.includes(name)))];
  });
  return removeEmptyObjects(Object.fromEntries(sections));
}

/** Whether a setting says something of its own. */
const isChosen = (value: unknown): boolean => isGiven(value) && !isAutoColour(value);

/** The number of a size, also of a CSS length. */
const numberOf = (value: unknown): number => Number.parseFloat(String(value)) || 0;

/** The address of a picture that may stand there as CSS has it. */
const stripUrl = (picture: unknown): string =>
  String(picture)
    .trim()
    .replace(/^url\(\s*(["']?)(.*)\1\s*\)$/is, '$2');

function gradientOf(background: unknown): string {
  const text = isRecord(background) ? background.show === true && background.value : background;
  return typeof text === 'string' && /gradient\(/i.test(text) ? text : '';
}

function toBackground(section: PlainRecord): Background | undefined {
  const { background, backgroundColor, backgroundImage, backgroundSize } = section;
  if (isGiven(backgroundImage) && backgroundImage !== 'none') {
    return {
      type: 'image',
      uri: stripUrl(backgroundImage),
      fallbackColor: isChosen(backgroundColor) ? String(backgroundColor) : TRANSPARENT,
      fit: String(backgroundSize || 'contain'),
      position: 'center center',
      repeat: backgroundSize === 'auto' ? 'repeat' : 'no-repeat',
    };
  }
  const value = gradientOf(background);
  if (value) return { type: 'gradient', value };
  return isChosen(backgroundColor) ? { type: 'color', color: String(backgroundColor) } : undefined;
}

/** Only what the record has, as the given functions read it. */
const readFields = (
  record: PlainRecord,
  readers: Record<string, [key: string, read?: (value: unknown) => unknown]>,
): PlainRecord =>
  Object.fromEntries(
    Object.entries(readers).flatMap(([name, [key, read]]) => {
      const value = record[key];
      return isChosen(value) ? [[name, read ? read(value) : value]] : [];
    }),
  );

const toFontWeight = (weight: unknown): number => (weight === 'bold' ? 700 : numberOf(weight) || 400);

const toTitleFont = ({ title, titleStyle }: PlainRecord): PlainRecord => ({
  ...readFields(recordOf(recordOf(titleStyle).textStyle), {
    family: ['fontFamily'],
    size: ['fontSize', numberOf],
    weight: ['fontWeight', toFontWeight],
    italic: ['fontStyle', (style) => style === 'italic'],
    underline: ['textDecoration', (line) => line === 'underline'],
    color: ['color'],
  }),
  ...readFields(recordOf(title), { align: ['textAlign'] }),
});

function toTitleBackground(titleStyle: PlainRecord): Background | undefined {
  const { subStyle } = titleStyle;
  if (isGiven(subStyle) && subStyle !== 'none') {
    const { backgroundColor } = titleStyle;
    const ground = isChosen(backgroundColor) && backgroundColor !== TRANSPARENT ? String(backgroundColor) : undefined;
    return { type: 'style', styleId: String(subStyle), ...(ground && { fallbackColor: ground }) };
  }
  return toBackground(titleStyle) ?? ('subStyle' in titleStyle ? { type: 'color', color: TRANSPARENT } : undefined);
}

/** What the panel says of the frame, in the form of themes. */
export function generalConfigToAppearance(panel: PlainRecord): PlainRecord {
  const style = recordOf(panel.style);
  return removeEmptyObjects({
    background: toBackground(style),
    border: readFields(style, { width: ['borderWidth', numberOf], style: ['borderStyle'], color: ['borderColor'] }),
    ...readFields(style, { radius: ['borderRadius', _parseRadiusValue] }),
    shadow: readFields(style, {
      enabled: ['boxShadow', isShadowOn],
      x: ['boxShadowOffsetX', numberOf],
      y: ['boxShadowOffsetY', numberOf],
      blur: ['boxShadowBlur', numberOf],
      spread: ['boxShadowSpread', numberOf],
      color: ['boxShadowColor'],
    }),
    titleBackground: toTitleBackground(recordOf(panel.titleStyle)),
    titleFont: toTitleFont(panel),
  });
}

/** A decoration is no ground of its own in the panel. */
function backgroundToGeneral(background: unknown): PlainRecord {
  const { type, color, value, uri, fallbackColor, fit } = recordOf(background);
  const plain = { show: false, value: '' };
  switch (type) {
    case 'image':
      return {
        backgroundColor: fallbackColor || TRANSPARENT,
        background: plain,
        backgroundImage: uri || '',
        backgroundSize: fit || 'contain',
      };
    case 'gradient':
      return { background: { show: true, value }, backgroundImage: '' };
    case 'color':
      return { backgroundColor: color || TRANSPARENT, background: plain, backgroundImage: '' };
    default:
      return {};
  }
}

const pixels = (size: unknown) => `${numberOf(size)}px`;

/** The font of a theme as panels have it. */
export const fontToGeneral = (font: PlainRecord): PlainRecord =>
  readFields(font, {
    fontFamily: ['family'],
    fontSize: ['size', numberOf],
    fontWeight: ['weight'],
    fontStyle: ['italic', (italic) => (italic ? 'italic' : 'normal')],
    textDecoration: ['underline', (underline) => (underline ? 'underline' : 'none')],
    color: ['color'],
  });

/** The frame of a theme, or of a widget in one, as the panel shows it. */
export function appearanceToGeneralConfig(frame: unknown): PlainRecord {
  const { background, padding, border, radius, shadow, hoverShadow, titleFont, titleBackground } = recordOf(frame);
  const titleGround = recordOf(titleBackground);
  const isDecorated = titleGround.type === 'style';
  // The colour under a decoration.
  const underIt = isDecorated && titleGround.fallbackColor ? { backgroundColor: titleGround.fallbackColor } : {};
  return removeEmptyObjects({
    style: {
      ...backgroundToGeneral(background),
      ...readFields({ padding, radius }, { padding: ['padding'], borderRadius: ['radius', _parseRadiusValue] }),
      ...readFields(recordOf(border), {
        borderWidth: ['width', pixels],
        borderStyle: ['style'],
        borderColor: ['color'],
      }),
      ...(!shadow && !isAbsent(hoverShadow) && { boxShadow: Boolean(hoverShadow) }),
      ...readFields(recordOf(shadow), {
        boxShadow: ['enabled'],
        boxShadowOffsetX: ['x', pixels],
        boxShadowOffsetY: ['y', pixels],
        boxShadowBlur: ['blur', pixels],
        boxShadowSpread: ['spread', pixels],
        boxShadowColor: ['color'],
      }),
    },
    title: readFields(recordOf(titleFont), { textAlign: ['align'] }),
    titleStyle: {
      ...(titleBackground !== undefined && {
        subStyle: isDecorated ? titleGround.styleId : 'none',
        ...underIt,
        ...backgroundToGeneral(titleBackground),
      }),
      textStyle: fontToGeneral(recordOf(titleFont)),
    },
  });
}

const without = (record: unknown, keys: readonly string[]): PlainRecord => omitKeys(recordOf(record), keys);

/** The theme of a dashboard as panels need it: `snapshot` of its runtime, and which frame the edited widget has. */
export interface PanelTheme extends ResolvedAppearance {
  frame: 'component' | 'filter';
}

/** What the widget itself says of its frame, wherever that stands. */
function ownValuesOf({ container, appearance }: ChartOptionV2, { frame }: PanelTheme): PlainRecord {
  const settings = frameSettings(container);
  const { style, ...rest } = removeAppearanceFieldsFromContainer(settings);
  return [
    { ...rest, style: without(style, ['padding']) },
    // The theme has a shadow of its own, which counts before that of a pointed-at frame.
    appearanceToGeneralConfig(without(appearance?.[frame], ['hoverShadow'])),
    // What stands beside the font of a title counts under every theme.
    {
      title: readFields(recordOf(settings.title), { textAlign: ['textAlign'] }),
      titleStyle: { textStyle: titleFontBeside(container) },
    },
  ].reduce<PlainRecord>(mergeRecords, {});
}

const isManaged = (section: string, key: string) =>
  MANAGED[section]?.includes(key) || (section === 'style' && key === 'padding');

/** A theme gives a title one ground: while it has a decoration, only the colour below that can be chosen. */
function hideUnderDecoration(titleStyle: SchemaBlock): void {
  const { children = [] } = titleStyle;
  const decoration = children.find(({ key }) => key === 'subStyle');
  const hidden = children.filter(({ key = '' }) => GROUND.includes(key) && key !== 'backgroundColor');
  if (!decoration) return;
  decoration.children = hidden.map((item) => ({ ...item, show: 'none' }));
  titleStyle.children = children.filter((item) => !hidden.includes(item));
}

/**
 * Fills the schema of a container, in place, with what the widget shows: the theme, and over it what its author has set.
 * A font shows only the latter.
 */
export function echoThemedContainer(schema: SchemaBlock[], chart: ChartOptionV2, theme: PanelTheme): SchemaBlock[] {
  const { titleStyle, ...themed } = appearanceToGeneralConfig(theme[theme.frame]);
  const shown = { ...themed, titleStyle: without(titleStyle, ['textStyle']) };
  const titles = schema.find(({ key }) => key === 'titleStyle');
  for (const item of titles?.children ?? []) if (item.key === 'textStyle') item.themed = recordOf(titleStyle).textStyle;
  if (titles) hideUnderDecoration(titles);
  return echoOverTheme(schema, shown, ownValuesOf(chart, theme), isManaged);
}

/** The record with what an author has set of its container, in a dashboard with a theme. The rest goes on following it. */
export function storeThemedContainer(
  chart: ChartOptionV2,
  schema: readonly SchemaBlock[],
  { frame }: PanelTheme,
): ChartOptionV2 {
  const panel = sortOutData(schema);
  const { padding } = recordOf(panel.style);
  const managed = { ...generalConfigToAppearance(panel), ...(padding !== undefined && { padding }) };
  const settings = removeAppearanceFieldsFromContainer({ ...panel, style: without(panel.style, ['padding']) });
  const { appearance: before, ...others } = chart;
  const appearance = removeEmptyObjects({ ...before, [frame]: replaceManaged(before?.[frame], managed) });
  return {
    ...others,
    container: removeEmptyObjects(mergeRecords(withoutFrame(chart.container, schema), settings)),
    ...(Object.keys(appearance).length > 0 && { appearance }),
  };
}

/** A decoration of the frame is no setting of the panel. It stays until there is another ground. */
function replaceManaged(current: unknown, managed: PlainRecord): PlainRecord {
  const { background, ...others } = recordOf(current);
  return {
    ...(recordOf(background).type === 'style' && { background }),
    ...without(others, ['padding', 'border', 'radius', 'shadow', 'titleBackground', 'titleFont']),
    ...managed,
  };
}

const TABLES = ['BaseTable', 'GroupTable', 'Crosstabs'];

/** Fills the settings of a widget, in place. Fonts tell what the theme gives where they say nothing. */
export function echoThemedSettings(
  schema: SchemaBlock[],
  settings: PlainRecord,
  type: string,
  { frame, chart, table, filter }: PanelTheme,
): SchemaBlock[] {
  const isFilter = frame === 'filter';
  const font = isFilter ? filter.titleFont : TABLES.includes(type) ? table.font : chart.font;
  for (const item of itemsOf(schema)) if (kindOf(item) === 'fontStyle') item.themed = fontToGeneral(recordOf(font));
  if (!isFilter) return echoConfig(schema, settings);
  const { filterTextStyle: _shownEmpty, TextStyle: _older, ...filterStyle } = toThemeFilterStyle(filter);
  return echoOverTheme(schema, { filterStyle }, settings, (section) => section === 'filterStyle');
}
