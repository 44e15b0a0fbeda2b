/*
 * Holds the named colour sets that `ThemeManager` lays over the base tokens of the light or dark
 * mode. A preset lists what differs, and `mergeTokens` works out further colours from its primary
 * colour, text colour and palette. A token written here wins over one worked out that way, which
 * in turn wins over the base.
 */
import type { ThemeTokens } from './tokens';
import { withAlpha } from './withAlpha';

type TokenOverrides = Partial<ThemeTokens>;

/** What a preset changes: in both modes, and in one of them. */
export interface ThemePreset {
  /**
   * Spread first, so the same token under `light` or `dark` replaces it.
   */
  common?: TokenOverrides;
  /**
   * A mode that is left out adds nothing: `default` is empty and gives the base tokens as they
   * are.
   */
  light?: TokenOverrides;
  dark?: TokenOverrides;
}

/**
 * The tuple type demands at least one colour, as the first is also the primary. The order of the
 * first two matters: `mergeTokens` uses them for positive and negative values. It would also give
 * the three tokens below the full primary colour if they were not set here. In light `tech`,
 * `gaugeForeColor` becomes #0E7CF4 itself, while the table header gets that colour at 0.08.
 */
const palette = (...colours: [primary: string, ...others: string[]]): TokenOverrides => ({
  colorPalette: colours,
  colorPalette10: colours,
  primaryColor: colours[0],
  // Large areas and fine lines would be too loud in the full colour.
  mapAreaColor: withAlpha(colours[0], 0.2),
  tableHeaderBg: withAlpha(colours[0], 0.08),
  tableBorderColor: withAlpha(colours[0], 0.2),
});

/**
 * The key is the name given to `setPreset`; an unknown one leaves the base tokens. Entries after
 * `...palette(...)` override what it returns, so they have to follow it. Setting
 * `textColorPrimary` also moves the secondary and tertiary text: light `nord` gets #2E3440 at 0.65
 * and 0.45, whereas `business` sets none and keeps the text colours of the mode.
 */
export const THEME_PRESETS: Readonly<Record<string, ThemePreset>> = {
  default: {},
  business: {
    light: palette('#2F5C9E', '#5B8CC9', '#C28A3D', '#7A8BA3', '#3F8F82', '#A85B5B', '#8C79B0', '#B5A642'),
    dark: palette('#6F9BD8', '#93B7E3', '#DDAF6B', '#A3B1C6', '#6DB8AB', '#CF8989', '#B0A0CF', '#D1C46F'),
  },
  tech: {
    light: {
      ...palette('#0E7CF4', '#00B8D4', '#6D5DF6', '#14C79A', '#FF9F43', '#F2557F', '#5E81F4', '#8AC926'),
      splitLineType: 'dotted',
    },
    dark: {
      ...palette('#22A6FF', '#1FE0E8', '#8F7BFF', '#2EE6B0', '#FFB35C', '#FF6F96', '#7B9BFF', '#A8E04A'),
      surfaceBg: '#0C1424',
      surfaceBorderColor: '#1B2C4A',
      splitLineType: 'dotted',
    },
  },
  fresh: {
    light: palette('#2DB889', '#7CCB6B', '#F5C04E', '#4BB5D9', '#F28E6B', '#9B8AE0', '#B7D35C', '#EB86A9'),
    dark: palette('#4FD3A6', '#97DB88', '#F9D174', '#6DC9E8', '#F7A98B', '#B3A5EC', '#CBE27F', '#F2A3BF'),
  },
  nord: {
    light: {
      ...palette('#5E81AC', '#88C0D0', '#EBCB8B', '#B48EAD', '#BF616A', '#A3BE8C', '#D08770', '#8FBCBB'),
      textColorPrimary: '#2E3440',
    },
    dark: {
      ...palette('#81A1C1', '#88C0D0', '#EBCB8B', '#B48EAD', '#BF616A', '#A3BE8C', '#D08770', '#8FBCBB'),
      textColorPrimary: '#ECEFF4',
      surfaceBg: '#2E3440',
      surfaceBorderColor: '#434C5E',
      splitLineColor: '#3B4252',
    },
  },
  catppuccin: {
    light: {
      ...palette('#1E66F5', '#40A02B', '#DF8E1D', '#8839EF', '#D20F39', '#04A5E5', '#FE640B', '#EA76CB'),
      textColorPrimary: '#4C4F69',
    },
    dark: {
      ...palette('#89B4FA', '#A6E3A1', '#F9E2AF', '#CBA6F7', '#F38BA8', '#89DCEB', '#FAB387', '#F5C2E7'),
      textColorPrimary: '#CDD6F4',
      surfaceBg: '#1E1E2E',
      surfaceBorderColor: '#313244',
      splitLineColor: '#313244',
    },
  },
  github: {
    light: {
      ...palette('#0969DA', '#1A7F37', '#BF8700', '#8250DF', '#CF222E', '#1B7C83', '#BC4C00', '#BF3989'),
      textColorPrimary: '#1F2328',
    },
    dark: {
      ...palette('#4493F8', '#3FB950', '#D29922', '#AB7DF8', '#F85149', '#39C5CF', '#DB6D28', '#DB61A2'),
      textColorPrimary: '#F0F6FC',
      surfaceBg: '#0D1117',
      surfaceBorderColor: '#30363D',
      splitLineColor: '#21262D',
    },
  },
  material3: {
    common: { barBorderRadius: [6, 6, 0, 0], barHorizontalRadius: [0, 6, 6, 0] },
    light: palette('#6750A4', '#00687A', '#7D5260', '#386A20', '#984061', '#00658F', '#8B5000', '#5B5D72'),
    dark: palette('#D0BCFF', '#6FD4EA', '#EFB8C8', '#9CD67D', '#FFB0CA', '#83CFFF', '#FFB870', '#C3C5DD'),
  },
  solarized: {
    light: {
      ...palette('#268BD2', '#2AA198', '#B58900', '#6C71C4', '#DC322F', '#859900', '#CB4B16', '#D33682'),
      textColorPrimary: '#586E75',
      surfaceBg: '#FDF6E3',
      surfaceBorderColor: '#EEE8D5',
      splitLineColor: '#EEE8D5',
    },
    dark: {
      ...palette('#268BD2', '#2AA198', '#B58900', '#6C71C4', '#DC322F', '#859900', '#CB4B16', '#D33682'),
      textColorPrimary: '#93A1A1',
      surfaceBg: '#002B36',
      surfaceBorderColor: '#0F4350',
      splitLineColor: '#0B3A45',
    },
  },
};
