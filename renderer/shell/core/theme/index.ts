/**
 * Skin, dark mode and density.
 *
 *   const { isDark, switchSkin } = useTheme();
 *   .yqt-card { background: var(--ant-qn-color-bg-container); border-radius: var(--qn-radius-lg); }
 *
 * The tokens are in `tokens.ts` and `palette.ts`; a token `qnColorBorder` is the variable `--ant-qn-color-border`, and
 * those of the component library are there as `--ant-…` too.
 */
export { darkColors, lightColors, lightStatusTexts } from './palette';
export type { Skin } from './skins';
export { ThemeProvider, useTheme } from './ThemeProvider';
export {
  AVAILABLE_DENSITIES,
  type Density,
  normalizeDensity,
  normalizeRowHeightMode,
  type RowHeightMode,
  tableDensityRowHeights,
} from './tokens';
