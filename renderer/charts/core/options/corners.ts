import { isRecord } from '../../../kernel/records';
import { themeManager } from '../theme/ThemeManager';

const CORNERS = ['topLeft', 'topRight', 'bottomRight', 'bottomLeft'] as const;

export type Corners = Record<(typeof CORNERS)[number], number>;

/** A setting is its corners or holds them, and older ones have them in a record of their own. */
function storedCorners(setting: unknown): unknown {
  if (!isRecord(setting) || CORNERS.some((corner) => corner in setting)) return setting;
  return typeof setting.enable === 'boolean' ? undefined : setting.enable;
}

const cornerOf = (value: unknown) => Number.parseFloat(String(value)) || 0;

/** The corners of a radius in any of its stored forms; a list or a text as CSS has it. */
export function _parseRadiusValue(radius: unknown): Corners {
  const stored = storedCorners(radius);
  if (isRecord(stored)) {
    return Object.fromEntries(CORNERS.map((corner) => [corner, cornerOf(stored[corner])])) as Corners;
  }
  const parts = Array.isArray(stored) ? stored : (String(stored ?? '').match(/-?\d+(\.\d+)?/g) ?? []);
  const [topLeft = 0, topRight = topLeft, bottomRight = topLeft, bottomLeft = topRight] = parts.map(cornerOf);
  return { topLeft, topRight, bottomRight, bottomLeft };
}

const numbersOf = (radius: unknown): number[] => Object.values(_parseRadiusValue(radius));

/** The four corners of a setting, as numbers or as CSS lengths. */
export function parseRadiusConfig(radius: unknown, asCss: true): string[];
export function parseRadiusConfig(radius: unknown, asCss?: false): number[];
export function parseRadiusConfig(radius: unknown, asCss = false): (number | string)[] {
  const numbers = numbersOf(radius);
  return asCss ? numbers.map((value) => `${value}px`) : numbers;
}

/** The theme's corners, for bars whose author left all of them at 0; null where the configured ones stand. */
export function _resolveAutoBarRadius(setting: unknown, horizontal: boolean): number | readonly number[] | null {
  const isOpen = isRecord(setting) && setting.auto !== false && storedCorners(setting) !== undefined;
  if (!isOpen || numbersOf(setting).some(Boolean)) return null;
  const { barHorizontalRadius, barBorderRadius } = themeManager.tokens;
  const radius = (horizontal ? barHorizontalRadius : barBorderRadius) ?? null;
  return Array.isArray(radius) ? [...radius] : radius;
}

/** The corners of bars by their setting in any of its stored forms; nothing where it says nothing of them. */
export function barCorners(setting: unknown, horizontal: boolean): number | readonly number[] | undefined {
  if (!isRecord(setting)) return numbersOf(setting).some(Boolean) ? numbersOf(setting) : undefined;
  const isOn = setting.useVal || CORNERS.some((corner) => corner in setting);
  return isOn ? (_resolveAutoBarRadius(setting, horizontal) ?? parseRadiusConfig(setting)) : undefined;
}
