import type { StyleRecord } from '../../../widgets/base/styles';
import type { TextStyle } from '../../contracts';
import { resolveColor } from './resolveColor';
import { themeManager } from './ThemeManager';

/** A colour setting as a CSS colour; empty where the theme's own colour is meant. */
export const resolveColorForDom = (setting: unknown): string => resolveColor(setting, themeManager.mode, '');

/** A text style as CSS. */
export function resolveFontStyleForDom(style: TextStyle | null | undefined): StyleRecord {
  const { color, fontFamily, fontSize, fontWeight, fontStyle, textDecoration } = style ?? {};
  return {
    color: resolveColorForDom(color),
    fontFamily,
    fontSize: typeof fontSize === 'number' || /^\d+$/.test(String(fontSize)) ? `${fontSize}px` : fontSize,
    fontWeight,
    fontStyle,
    textDecoration,
  };
}
