import { cssLength } from '../../../../charts/core/frame/cssValues';
import { type FilterStyle, getFilterThemeCSSVariables } from '../../../../charts/core/frame/filterStyle';
import { resolveFontStyleForDom } from '../../../../charts/core/theme/domStyles';
import { isRecord } from '../../../../kernel/records';
import type { ElementWrapper } from '../../../../widgets/base/h';
import type { StyleRecord } from '../../../../widgets/base/styles';

const cssName = (property: string): string => property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

/** Lets only a valid value of its property pass: what is saved may be anything. An empty value takes the property away. */
export const validStyles = (styles: StyleRecord): StyleRecord =>
  Object.fromEntries(
    Object.entries(styles).map(([property, value]) => {
      const isValid = value != null && value !== '' && CSS.supports(cssName(property), String(value));
      return [property, isValid ? value : ''];
    }),
  );

/** A size as CSS, or nothing. */
export const validLength = (size: unknown): string => String(validStyles({ width: cssLength(size) }).width);

/** What the custom properties of a control stand for, by the ends of their names. */
const MEANINGS: readonly [end: string, property: string][] = [
  ['bg', 'backgroundColor'],
  ['text', 'color'],
  ['accent', 'color'],
  ['border', 'borderColor'],
  ['border-width', 'borderWidth'],
  ['radius', 'borderRadius'],
];

/** Dresses a control in the look of its record, below which lies that of the theme. */
export function dressControl(element: ElementWrapper, look: FilterStyle): void {
  const variables = getFilterThemeCSSVariables(look);
  for (const [name, value] of Object.entries(variables)) {
    const [, property = 'color'] = MEANINGS.find(([end]) => name.endsWith(`-${end}`)) ?? [];
    element.css(name, validStyles({ [property]: value })[property]);
  }
  const font = [look.filterTextStyle, look.TextStyle].find(isRecord);
  const { fontFamily, fontSize, fontWeight, fontStyle, textDecoration } = validStyles(resolveFontStyleForDom(font));
  element.css({
    '--lm-filter-font-size': fontSize,
    '--lm-filter-font-family': fontFamily,
    '--lm-filter-text-decoration': textDecoration,
    fontWeight,
    fontStyle,
  });
}
