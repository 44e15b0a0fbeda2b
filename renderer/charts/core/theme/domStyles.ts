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

/** Gives an element the styles that older records keep as a list of words, over those that it has. */
export function setFontStyle(element: HTMLElement | null | undefined, words: unknown): void {
  if (!element || !Array.isArray(words)) return;
  const { style } = element;
  if (words.includes('bold')) style.fontWeight = 'bold';
  if (words.includes('italic')) style.fontStyle = 'italic';
  const lines = ['underline', 'line-through'].filter(
    (line) => words.includes(line) || style.textDecoration.includes(line),
  );
  if (lines.length > 0) style.textDecoration = lines.join(' ');
}
