/*
 * Builds the application's own tokens for a mode and a density, and turns stored settings into
 * valid densities. Constant groups for type, spacing and layers are joined with groups that depend
 * on the arguments: palette, status colours, shadows and density sizes. Plain numbers are pixels,
 * since publishing adds px to them; values with another unit or none are written as texts.
 */
import { darkColors, lightColors, type Palette } from './palette';

/**
 * The list serves at run time and as the type: a density added here needs its row height below
 * before the code compiles.
 */
export const AVAILABLE_DENSITIES = ['compact', 'standard', 'loose'] as const;
export type Density = (typeof AVAILABLE_DENSITIES)[number];

export function normalizeDensity(value: unknown): Density {
  return AVAILABLE_DENSITIES.find((density) => density === value) ?? 'standard';
}

/** Height in px of one table row. */
export const tableDensityRowHeights: Record<Density, number> = { compact: 32, standard: 40, loose: 52 };

/** "auto" lets a row grow with its content. */
export type RowHeightMode = Density | 'auto';

/**
 * "auto" is tested first, since normalizeDensity would turn it into "standard".
 */
export function normalizeRowHeightMode(value: unknown): RowHeightMode {
  return value === 'auto' ? value : normalizeDensity(value);
}

// Font weights and layers are texts, because a bare number becomes a length.
type TextStyle = [size: number, lineHeight: number, weight: string];

/**
 * H1 becomes qnH1FontSize 20, qnH1LineHeight 28 and qnH1FontWeight '600', so renaming a key here
 * renames three tokens and their variables.
 */
const textStyles: Record<string, TextStyle> = {
  Display: [28, 36, '600'],
  H1: [20, 28, '600'],
  H2: [16, 24, '600'],
  H3: [14, 22, '600'],
  H4: [13, 20, '600'],
  Body: [13, 20, '400'],
  Caption: [12, 20, '400'],
  Disabled: [13, 20, '400'],
  Link: [13, 20, '400'],
};

const font = {
  ...Object.fromEntries(
    Object.entries(textStyles).flatMap(([name, [size, lineHeight, weight]]) => [
      [`qn${name}FontSize`, size],
      [`qn${name}LineHeight`, lineHeight],
      [`qn${name}FontWeight`, weight],
    ]),
  ),
  qnMediumFontWeight: '500',
  qnTypeH3LineHeight: 22,
};

const radius = { qnRadiusSm: 4, qnRadiusMd: 6, qnRadiusLg: 8, qnRadiusXl: 12 };

/**
 * The digit counts steps of 4 px: qnSpace3 is 12, qnSpace8 is 32.
 */
const space = { qnSpace1: 4, qnSpace2: 8, qnSpace3: 12, qnSpace4: 16, qnSpace5: 20, qnSpace6: 24, qnSpace8: 32 };

const control = { qnControlHeightSm: 24, qnControlHeight: 32, qnControlHeightLg: 40 };

const table = { qnTableHeaderHeight: 40, qnTableCellPadding: 12 };

const motion = {
  qnDurFast: '0.12s',
  qnDurBase: '0.2s',
  qnDurSlow: '0.32s',
  qnEase: 'cubic-bezier(0.2, 0, 0, 1)',
};

const layers = { qnZSticky: '10', qnZFloating: '100', qnZDrawer: '1000', qnZEdge: '2000' };

/**
 * Both modes need the same keys: variables on the root are set but not removed, so one that a mode
 * lacks would keep the other mode's value.
 */
const shadows = {
  light: {
    qnShadowSm: '0 1px 3px rgba(15, 23, 42, 0.08)',
    qnShadowMd: '0 4px 16px rgba(15, 23, 42, 0.1)',
    qnShadowLg: '0 12px 32px rgba(15, 23, 42, 0.14)',
  },
  dark: {
    qnShadowSm: '0 1px 3px rgba(0, 0, 0, 0.4)',
    qnShadowMd: '0 4px 16px rgba(0, 0, 0, 0.48)',
    qnShadowLg: '0 12px 32px rgba(0, 0, 0, 0.56)',
  },
};

function statusTokens(colors: Palette) {
  return {
    qnStatusSuccess: colors.qnColorSuccess,
    qnStatusSuccessBg: colors.qnColorSuccessBg,
    qnStatusRunning: colors.qnColorPrimary,
    qnStatusRunningBg: colors.qnColorPrimaryBg,
    qnStatusWarning: colors.qnColorWarning,
    qnStatusWarningBg: colors.qnColorWarningBg,
    qnStatusError: colors.qnColorError,
    qnStatusErrorBg: colors.qnColorErrorBg,
    qnStatusInfo: colors.qnColorInfo,
    qnStatusInfoBg: colors.qnColorInfoBg,
    qnStatusIdle: colors.qnColorTextQuaternary,
    qnStatusIdleBg: colors.qnColorBtnBg,
  };
}

function densityTokens(density: Density) {
  return {
    qnTableRowHeight: tableDensityRowHeights[density],
    qnTableBodyHeight: tableDensityRowHeights[density],
    qnPagePadding: { compact: 12, standard: 16, loose: 24 }[density],
  };
}

/**
 * publishTheme tells own tokens by this prefix; one without it would get no variable under its
 * short name.
 */
export type CustomTokens = Record<`qn${string}`, string | number>;

/** The application's own design tokens; a later group wins. */
export function getQNThemeVars(isDark: boolean, density: Density = 'standard'): CustomTokens {
  const colors = isDark ? darkColors : lightColors;
  return {
    ...colors,
    ...statusTokens(colors),
    ...font,
    ...radius,
    ...space,
    ...control,
    ...table,
    ...densityTokens(density),
    ...motion,
    ...layers,
    ...(isDark ? shadows.dark : shadows.light),
  };
}
