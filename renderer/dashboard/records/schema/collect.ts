import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { isAbsent, isRecord, type PlainRecord } from '../../../kernel/records';
import { isAutoColour, normalizeColorConfigTree, normalizeLegacyColor, serializeExplicitSeriesColors } from './colours';
import { kindOf } from './kinds';
import { plainFontColour } from './values';

export const isAlike = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other);

/** What a control shows, as records keep it. */
export function _formatValue(item: SchemaBlock): unknown {
  const { key, default: value } = item;
  if (item._saved !== undefined && isAlike(value, item._shown)) return item._saved;
  const { styleUnit } = item as { styleUnit?: string };
  switch (kindOf(item)) {
    case 'colorPicker':
      return item.allowAuto && isAutoColour(value) ? { mode: 'auto' } : normalizeLegacyColor(value, item);
    case 'fontStyle':
      return isRecord(value) && value.color !== undefined ? { ...value, color: plainFontColour(value.color) } : value;
    case 'seriesColors': {
      const colours = normalizeColorConfigTree(value, key);
      return key === 'newColor' ? serializeExplicitSeriesColors(colours) : colours;
    }
    case 'slider':
      // The default of a new widget has its unit already.
      return styleUnit && (typeof value === 'number' || value === undefined) ? `${value ?? 0}${styleUnit}` : value;
    default:
      return value;
  }
}

/**
 * Whether a setting says more than the theme does. Panels mark what an author has touched, which may be the very value of
 * the theme.
 */
export const isSet = (item: SchemaBlock): boolean =>
  !('_themeDefault' in item) || item.isOwn === true || !isAlike(item.default, item._themeDefault);

/** The values of some settings. Those below a control stand beside it, those of a group under its key. */
export function _buildNested(items: readonly SchemaBlock[]): PlainRecord {
  const nested: PlainRecord = {};
  for (const item of items) {
    const below = _buildNested(item.children ?? []);
    if (item.widget === undefined && item.children) {
      if (item.key === undefined) Object.assign(nested, below);
      else if (Object.keys(below).length > 0) nested[item.key] = below;
      continue;
    }
    const value = _formatValue(item);
    if (item.key !== undefined && !isAbsent(value) && isSet(item)) nested[item.key] = value;
    Object.assign(nested, below);
  }
  return nested;
}

/** The settings that a filled schema holds, in the form of a widget's record. */
export function sortOutData(schema: readonly SchemaBlock[]): PlainRecord {
  const collected: PlainRecord = {};
  for (const section of schema ?? []) {
    const { key = '', children } = section;
    const value = children ? _buildNested(children) : isSet(section) ? _formatValue(section) : undefined;
    // A group comes into being with its first setting.
    if (isAbsent(value) || (children && Object.keys(value as object).length === 0)) continue;
    const earlier = collected[key];
    collected[key] = isRecord(earlier) && isRecord(value) ? { ...earlier, ...value } : value;
  }
  return normalizeColorConfigTree(collected);
}
