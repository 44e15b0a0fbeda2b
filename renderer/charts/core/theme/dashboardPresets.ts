import { isRecord } from '../../../kernel/records';
import type { Background, ThemeModules, VisualTheme } from '../../contracts';
import { withFixedAlpha } from './fixedColours';
import { darkTokens, lightTokens } from './tokens';

export interface DashboardThemePreset extends ThemeModules {
  id: string;
  version: number;
  label: string;
}

interface PresetDefinition {
  id: string;
  label: string;
  dashboard: string;
  component: string;
  text: string;
  border: string;
  primary: string;
  palette: string[];
}

const presetDefinitions: PresetDefinition[] = [
  {
    id: 'classic-light',
    label: '经典浅色',
    dashboard: '#F5F6F8',
    component: '#FFFFFF',
    text: '#1F2430',
    border: '#E8EBF0',
    primary: lightTokens.primaryColor,
    palette: lightTokens.colorPalette,
  },
  {
    id: 'classic-dark',
    label: '经典深色',
    dashboard: '#0F121A',
    component: '#181C26',
    text: '#E9ECF2',
    border: '#2A3040',
    primary: darkTokens.primaryColor,
    palette: darkTokens.colorPalette,
  },
];

const DEFAULT_THEME_PRESET_ID = 'classic-light';
const DEFAULT_THEME_PRESET_VERSION = 1;

function createPreset(definition: PresetDefinition): DashboardThemePreset {
  const { id, label, dashboard, component, text, border, primary, palette } = definition;
  const colour = (color: string): Background => ({ type: 'color', color });
  const font = { family: lightTokens.fontFamily, size: 12, weight: 400, italic: false, underline: false, color: text };
  const frame = {
    background: colour(component),
    padding: '12px',
    border: { width: 1, style: 'solid', color: border },
    radius: 8,
    shadow: { enabled: false, x: 0, y: 2, blur: 8, spread: 0, color: '#0000001A' },
    titleBackground: colour('transparent'),
    titleFont: { ...font, size: 14, weight: 600, align: 'left' },
  };
  return {
    id,
    version: DEFAULT_THEME_PRESET_VERSION,
    label,
    dashboard: { background: colour(dashboard), gap: 12 },
    component: frame,
    chart: { palette, font: { ...font, color: withFixedAlpha(text, 0.72) } },
    table: {
      themeColor: primary,
      surface: component,
      bodyBackground: component,
      headerBackground: withFixedAlpha(primary, 0.08),
      textColor: text,
      headerTextColor: text,
      font,
      fontFamily: font.family,
      fontSize: font.size,
      oddRowBackground: component,
      evenRowBackground: withFixedAlpha(primary, 0.03),
      borderColor: border,
      hoverBackground: withFixedAlpha(primary, 0.06),
      selectedRowBackground: withFixedAlpha(primary, 0.12),
      focusColor: primary,
    },
    filter: { ...frame, padding: '8px', shadow: undefined, themeColor: primary },
  };
}

function deepFreeze<Value>(value: Value): Value {
  if (Array.isArray(value)) value.forEach(deepFreeze);
  else if (isRecord(value)) Object.values(value).forEach(deepFreeze);
  return Object.freeze(value);
}

export const DASHBOARD_THEME_PRESETS: readonly DashboardThemePreset[] = deepFreeze(presetDefinitions.map(createPreset));

/** The preset of that id and version; the default one when there is none. */
export function getDashboardThemePreset(
  id = DEFAULT_THEME_PRESET_ID,
  version = DEFAULT_THEME_PRESET_VERSION,
): DashboardThemePreset {
  const preset = DASHBOARD_THEME_PRESETS.find((one) => one.id === id && one.version === version);
  return preset ?? DASHBOARD_THEME_PRESETS[0]!;
}

export const createDefaultVisualTheme = (): VisualTheme => ({
  version: 1,
  presetId: DEFAULT_THEME_PRESET_ID,
  presetVersion: DEFAULT_THEME_PRESET_VERSION,
  overrides: { dashboard: {}, component: {}, chart: {}, table: {}, filter: {} },
});
