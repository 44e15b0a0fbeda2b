/*
 * Builds complete dashboard themes from a short table of colours while the module loads, freezes
 * them, and finds them again by id and version. One definition is spread over page, card, chart,
 * table and filter, with the tints of the table mixed from its primary colour. Titles get their
 * decoration from a separate table under the same id. A new visual theme keeps just the id and
 * version of its preset beside empty overrides, so it copies no colours. The constants and tables
 * must stand above the frozen list, which reads them as soon as it is built.
 */
import { isRecord } from '../../../kernel/records';
import type { Background, ThemeModules, VisualTheme } from '../../contracts';
import { withFixedAlpha } from './fixedColours';
import { darkTokens, lightTokens } from './tokens';

export interface DashboardThemePreset extends ThemeModules {
  id: string;
  version: number;
  label: string;
  labelEn: string;
}

/**
 * What one theme sets for itself; sizes, paddings, borders and tints that it leaves out come from
 * `createPreset`, so a change there reaches all themes at once.
 */
interface PresetDefinition {
  id: string;
  label: string;
  labelEn: string;
  dashboard: string;
  component: string;
  text: string;
  border: string;
  primary: string;
  /**
   * The two classic themes pass the very arrays of `lightTokens` and `darkTokens`, so freezing the
   * presets freezes those arrays as well.
   */
  palette: string[];
  /** Pictures of the page and of the cards on it. */
  imageAssetId?: string;
  /**
   * The address decides whether a picture is used: `groundOf` ignores an asset id that comes
   * without one.
   */
  imageUri?: string;
  componentImageAssetId?: string;
  componentImageUri?: string;
  componentPadding?: string;
  filterPadding?: string;
  /** A built-in decoration of the cards. */
  componentStyleId?: string;
}

/** Colours that stand apart from each other on light ground, and on dark ground. */
const presetDefinitions: PresetDefinition[] = [
  {
    id: 'classic-light',
    label: '经典浅色',
    labelEn: 'Classic light',
    dashboard: '#F5F6F8',
    component: '#FFFFFF',
    text: '#1F2430',
    border: '#E8EBF0',
    primary: '#2B69D6',
    palette: lightTokens.colorPalette,
  },
  {
    id: 'classic-dark',
    label: '经典深色',
    labelEn: 'Classic dark',
    dashboard: '#0F121A',
    component: '#181C26',
    text: '#E9ECF2',
    border: '#2A3040',
    primary: darkTokens.primaryColor,
    palette: darkTokens.colorPalette,
  },
  {
    id: 'morning-green',
    label: '晨露浅绿',
    labelEn: 'Morning green',
    dashboard: '#EDF5F1',
    component: '#FFFFFF',
    text: '#163328',
    border: '#D9E8E0',
    primary: '#187C5B',
    palette: ['#2BA37C', '#7CC36B', '#F0B840', '#47AFCF', '#EC8A66', '#8F7FD6', '#A9C750', '#E07E9F'],
  },
  {
    id: 'warm-paper',
    label: '暖阳米白',
    labelEn: 'Warm paper',
    dashboard: '#F6F0E7',
    component: '#FFFDF9',
    text: '#3A2A1C',
    border: '#E9DECF',
    primary: '#B4591B',
    palette: ['#D9722E', '#E3A93B', '#7C9A5B', '#4F8FA8', '#B65B5B', '#8B6FA8', '#C9B458', '#6A7F93'],
  },
  {
    id: 'deep-sea',
    label: '深海蓝幕',
    labelEn: 'Deep sea',
    dashboard: '#061427',
    component: '#0D2747',
    text: '#E3F1FF',
    border: '#1C4A7D',
    primary: '#4DB5FF',
    palette: ['#38A6FF', '#2EE0D0', '#FFC457', '#9A8CFF', '#FF7E93', '#7BE38A', '#FF9F5A', '#6FC7F2'],
    imageAssetId: 'night-grid',
    imageUri: '/static/dashboard/night-grid.svg',
    componentStyleId: 'component-technology-frame',
  },
  {
    id: 'graphite-gold',
    label: '石墨鎏金',
    labelEn: 'Graphite and gold',
    dashboard: '#141517',
    component: '#202226',
    text: '#F1EDE4',
    border: '#34363C',
    primary: '#E2B04A',
    palette: ['#E2B04A', '#7FB7BE', '#D3825D', '#A9C191', '#B39BC8', '#E4D5A4', '#6E9CC4', '#D6707B'],
  },
  {
    id: 'dusk-violet',
    label: '暮色紫调',
    labelEn: 'Dusk violet',
    dashboard: '#171327',
    component: '#221C38',
    text: '#EFEBFA',
    border: '#3A3159',
    primary: '#A88BFF',
    palette: ['#A88BFF', '#5FD0E6', '#FF9CB5', '#FFCF70', '#79DDA9', '#FF8F6B', '#7FA2FF', '#D58BE8'],
  },
];

/** The decoration of titles, as `core/frame/titleDecoration` draws it. Other themes leave them plain. */
export const TITLE_STYLE_BY_THEME: Readonly<Record<string, string>> = {
  'morning-green': 'bar',
  'warm-paper': 'underline',
  'deep-sea': 'technology',
  'graphite-gold': 'ribbon',
  'dusk-violet': 'bar',
};

/**
 * Must stay the id of the first definition, because the fallback in `getDashboardThemePreset`
 * takes the first preset by position and does not search for this id.
 */
const DEFAULT_THEME_PRESET_ID = 'classic-light';
/**
 * Stamped on every preset and compared on lookup. With another number here, a saved theme that
 * names version 1 would match nothing and get the default preset, whatever its id.
 */
const DEFAULT_THEME_PRESET_VERSION = 1;

const colour = (color: string): Background => ({ type: 'color', color });

/** A picture, a decoration or the plain colour under them. */
function groundOf(color: string, { uri, assetId, styleId }: Background, fit: string): Background {
  // A picture wins over a decoration, and the plain colour stays as the fallback of both. The page
  // of "deep-sea" has an address and becomes an image over #061427; its card has just a style id
  // and becomes a style over #0D2747.
  if (uri) {
    const place = { fit, position: 'center center', repeat: 'no-repeat' };
    return { type: 'image', uri, assetId, assetStatus: 'available', fallbackColor: color, ...place };
  }
  return styleId ? { type: 'style', styleId, fallbackColor: color } : colour(color);
}

/**
 * Without a title style, as for the two classic themes, the title ground is transparent.
 */
function createPreset(definition: PresetDefinition, titleStyleId?: string): DashboardThemePreset {
  const { id, label, labelEn, dashboard, component, text, border, primary, palette } = definition;
  // The base of the title, chart, table and filter fonts, which spread it and change single
  // fields. Dark themes take the family from the light tokens too.
  const font = { family: lightTokens.fontFamily, size: 12, weight: 400, italic: false, underline: false, color: text };
  const card = {
    uri: definition.componentImageUri,
    assetId: definition.componentImageAssetId,
    styleId: definition.componentStyleId,
  };
  // Serves as the card and, with some fields replaced, as the filter. Both then hold the same
  // `border` object, which works because nothing can write to it after the freeze. The picture of
  // a card is stretched to its edges, while that of the page covers its ground in proportion.
  const frame = {
    background: groundOf(component, card, '100% 100%'),
    padding: definition.componentPadding ?? '12px',
    border: { width: 1, style: 'solid', color: border },
    radius: 8,
    shadow: { enabled: false, x: 0, y: 2, blur: 8, spread: 0, color: '#0000001A' },
    titleBackground: titleStyleId ? { type: 'style' as const, styleId: titleStyleId } : colour('transparent'),
    titleFont: { ...font, size: 14, weight: 600, align: 'left' },
  };
  const page = { uri: definition.imageUri, assetId: definition.imageAssetId };
  // Tints are the same colour with an alpha byte. For "classic-light" the primary #2B69D6 gives
  // even rows #2B69D608, hover #2B69D60F, header #2B69D614 and selected rows #2B69D61F, each
  // stronger than the one before. The chart text at 0.8 becomes #1F2430CC.
  return {
    id,
    version: DEFAULT_THEME_PRESET_VERSION,
    label,
    labelEn,
    dashboard: { background: groundOf(dashboard, page, 'cover'), gap: 12 },
    component: frame,
    chart: { palette, font: { ...font, color: withFixedAlpha(text, 0.8) } },
    // Nothing that `font` and `bodyBackground` say as well: it would win over those that an author changes.
    table: {
      themeColor: primary,
      bodyBackground: component,
      headerBackground: withFixedAlpha(primary, 0.08),
      font,
      evenRowBackground: withFixedAlpha(primary, 0.03),
      borderColor: border,
      hoverBackground: withFixedAlpha(primary, 0.06),
      selectedRowBackground: withFixedAlpha(primary, 0.12),
      focusColor: primary,
    },
    filter: {
      ...frame,
      background: colour(component),
      titleBackground: colour('transparent'),
      // The title names the control below it, and is no heading.
      titleFont: { ...font, align: 'left' },
      padding: definition.filterPadding ?? '4px 8px',
      shadow: undefined,
      themeColor: primary,
    },
  };
}

/**
 * Freezes the children before their parent and returns the same object, not a copy. It does not
 * remember what it has visited, so a value that contains itself would recurse without end.
 */
function deepFreeze<Value>(value: Value): Value {
  if (Array.isArray(value)) value.forEach(deepFreeze);
  else if (isRecord(value)) Object.values(value).forEach(deepFreeze);
  // Texts, numbers and undefined come back from `Object.freeze` unchanged, so a leaf such as the
  // filter's `shadow` needs no case of its own.
  return Object.freeze(value);
}

export const DASHBOARD_THEME_PRESETS: readonly DashboardThemePreset[] = deepFreeze(
  presetDefinitions.map((definition) => createPreset(definition, TITLE_STYLE_BY_THEME[definition.id])),
);

/** The preset of that id and version; the default one when there is none. */
export function getDashboardThemePreset(
  id = DEFAULT_THEME_PRESET_ID,
  version = DEFAULT_THEME_PRESET_VERSION,
): DashboardThemePreset {
  // Both must match: "deep-sea" in version 2 yields "classic-light", not version 1 of "deep-sea".
  const preset = DASHBOARD_THEME_PRESETS.find((one) => one.id === id && one.version === version);
  return preset ?? DASHBOARD_THEME_PRESETS[0]!;
}

/**
 * A function and not a constant, so each caller gets its own unfrozen `overrides` to fill without
 * changing those of another theme.
 */
export const createDefaultVisualTheme = (): VisualTheme => ({
  version: 1,
  presetId: DEFAULT_THEME_PRESET_ID,
  presetVersion: DEFAULT_THEME_PRESET_VERSION,
  overrides: { dashboard: {}, component: {}, chart: {}, table: {}, filter: {} },
});

/** A ground that authors can choose for their cards. */
export interface ComponentBackgroundPreset {
  id: string;
  type: 'style' | 'image';
  uri: string;
  fallbackColor: string;
}

/** Decorations that are drawn in the colours of the theme. */
export const COMPONENT_BACKGROUND_STYLE_PRESETS: readonly ComponentBackgroundPreset[] = deepFreeze([
  { id: 'component-technology-frame', type: 'style', uri: '', fallbackColor: '#0D2747' },
  { id: 'component-top-line', type: 'style', uri: '', fallbackColor: '#FFFFFF' },
  { id: 'component-glow', type: 'style', uri: '', fallbackColor: '#FFFFFF' },
]);

/**
 * Frozen like the decorations, so whoever wants to alter an entry has to copy it first.
 */
export const COMPONENT_BACKGROUND_PRESETS: readonly ComponentBackgroundPreset[] = deepFreeze([
  { id: 'card-waves', type: 'image', uri: '/static/dashboard/card-waves.svg', fallbackColor: '#FFFFFF' },
  { id: 'card-mesh', type: 'image', uri: '/static/dashboard/card-mesh.svg', fallbackColor: '#0D2747' },
]);
