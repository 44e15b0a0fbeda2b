import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { _parseRadiusValue } from '../../../charts/core/options/corners';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { isAutoColour, normalizeLegacyColor } from './colours';
import { kindOf } from './kinds';

/** Older records have a shadow as CSS, where "none" is none. */
export const isShadowOn = (shadow: unknown): boolean =>
  typeof shadow === 'string' ? !['', 'none', 'false'].includes(shadow.trim()) : Boolean(shadow);

const isGradient = (value: unknown): value is string => typeof value === 'string' && /gradient\(/i.test(value);

/** A stored value as its control shows it. */
export function _stripUnit(item: SchemaBlock, value: unknown): unknown {
  const { styleUnit } = item as { styleUnit?: string };
  const bare = (text: unknown, unit = styleUnit) =>
    unit && typeof text === 'string' && text.endsWith(unit) ? Number(text.slice(0, -unit.length)) : text;
  switch (kindOf(item)) {
    case 'switch':
      return item.key === 'boxShadow' ? isShadowOn(value) : value;
    case 'colorPicker':
      return item.allowAuto && isAutoColour(value) ? { mode: 'auto' } : normalizeLegacyColor(value, item);
    case 'slider':
      return bare(value);
    case 'gradient':
      return isRecord(value) ? value : { show: isGradient(value), value: isGradient(value) ? value : '' };
    case 'fontStyle':
      return isRecord(value) ? { ...value, ...fontParts(value, bare) } : value;
    case 'radius':
      // Corners of 0 follow the theme, unless the author wants just these.
      // What is switched off may still have its corners.
      if (isRecord(value) && value.useVal === false && !('topLeft' in value)) return _parseRadiusValue(0);
      return { ..._parseRadiusValue(value), ...(isRecord(value) && value.auto === false && { auto: false }) };
    default:
      return value;
  }
}

/** The size of a font without its unit. Its colour may follow the theme, as all of it does that an author left alone. */
const fontParts = ({ fontSize, color }: PlainRecord, bare: (size: unknown, unit?: string) => unknown): PlainRecord => ({
  ...(fontSize !== undefined && { fontSize: bare(fontSize, 'px') }),
  ...(color !== undefined && { color: plainFontColour(color) }),
});

export const plainFontColour = (colour: unknown): unknown =>
  isAutoColour(colour) ? { mode: 'auto' } : normalizeLegacyColor(colour, { key: 'color' });
