import { parseGradient } from '../../../kernel/colour/gradient';
import { getGradientPercentColor } from '../../../kernel/colour/LmColor';
import { deepCopy, isRecord, type PlainRecord, recordOf, safeEntries } from '../../../kernel/records';
import type { Background, ComponentModule, FilterModule, ResolvedAppearance, WidgetAppearance } from '../../contracts';
import { cssUrl, resolveThemeAssetUri } from './assets';
import { withFixedAlpha } from './fixedColours';

/**
 * Lays an override over a value: records field by field at any depth, lists and single values replace. What is null or
 * absent changes nothing, so an override never takes a value away.
 */
export function mergeThemeValues<Base>(base: Base, override: unknown): Base {
  if (override === undefined || override === null) return deepCopy(base);
  if (!isRecord(override)) return deepCopy(override) as Base;
  const merged: PlainRecord = isRecord(base) ? deepCopy(base) : {};
  for (const [key, value] of safeEntries(override)) {
    if (value !== undefined && value !== null) merged[key] = mergeThemeValues(merged[key], value);
  }
  return merged as Base;
}

/** A background as CSS values. */
export function backgroundToCss(background?: Background) {
  if (!background || background.type === 'color') {
    return { color: background?.color ?? '#FFFFFF', image: 'none', size: '', position: '', repeat: '' };
  }
  if (background.type === 'gradient') {
    const stops = parseGradient(background.value ?? '');
    // Whoever needs one colour, for texts on it, gets the middle one.
    const color = stops?.length ? getGradientPercentColor(stops, 50) : (background.fallbackColor ?? '#FFFFFF');
    return { color, image: stops ? background.value! : 'none', size: '100% 100%', position: '', repeat: 'no-repeat' };
  }
  const { fallbackColor, uri, fit, position, repeat } = background;
  return {
    color: fallbackColor || '#FFFFFF',
    image: uri ? cssUrl(resolveThemeAssetUri(uri)) : 'none',
    size: fit || 'cover',
    position: position || 'center center',
    repeat: repeat || 'no-repeat',
  };
}

const DEFAULT_TEXT_COLOUR = '#091E40';

/** The colours of the controls follow the frame around them, unless the override names its own. */
export function resolveFilterAppearance(base: FilterModule, override?: Partial<FilterModule> | null): FilterModule {
  const merged = mergeThemeValues(base, override);
  const text = merged.titleFont?.color || DEFAULT_TEXT_COLOUR;
  const derived = {
    inputBackground: backgroundToCss(merged.background).color,
    inputTextColor: text,
    selectedBackground: withFixedAlpha(merged.themeColor ?? '', 0.12),
    selectedTextColor: text,
  };
  const own = recordOf(override);
  for (const [key, value] of Object.entries(derived))
    if (!Object.hasOwn(own, key)) Object.assign(merged, { [key]: value });
  return merged;
}

/** The modules of a theme with what a widget sets over them. */
export const resolveAppearance = (
  modules: ResolvedAppearance,
  appearance: WidgetAppearance = {},
): ResolvedAppearance => ({
  component: mergeThemeValues<ComponentModule>(modules.component, appearance.component),
  chart: mergeThemeValues(modules.chart, appearance.chart),
  table: mergeThemeValues(modules.table, appearance.table),
  filter: resolveFilterAppearance(modules.filter, appearance.filter),
});
