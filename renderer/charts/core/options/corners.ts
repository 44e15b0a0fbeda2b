import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { CornerRadius } from '../../contracts';
import { themeManager } from '../theme/ThemeManager';

const CORNERS = ['topLeft', 'topRight', 'bottomRight', 'bottomLeft'] as const;

/** A setting holds its corners itself, or in a record of their own as older ones do. */
function cornersOf(setting: PlainRecord): PlainRecord | undefined {
  if (CORNERS.some((corner) => corner in setting)) return setting;
  return isRecord(setting.enable) ? setting.enable : undefined;
}

const numbersOf = (corners: PlainRecord = {}): number[] =>
  CORNERS.map((corner) => Number.parseFloat(String(corners[corner])) || 0);

/** The four corners of a setting, as numbers or as CSS lengths. */
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss: true): string[];
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss?: false): number[];
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss = false): (number | string)[] {
  const numbers = numbersOf(cornersOf((radius ?? {}) as PlainRecord));
  return asCss ? numbers.map((value) => `${value}px`) : numbers;
}

/** The theme's corners, for bars whose author left all of them at 0; null where the configured ones stand. */
export function _resolveAutoBarRadius(setting: unknown, horizontal: boolean): number | readonly number[] | null {
  const corners = isRecord(setting) && setting.auto !== false ? cornersOf(setting) : undefined;
  if (!corners || numbersOf(corners).some(Boolean)) return null;
  const { barHorizontalRadius, barBorderRadius } = themeManager.tokens;
  const radius = (horizontal ? barHorizontalRadius : barBorderRadius) ?? null;
  return Array.isArray(radius) ? [...radius] : radius;
}

/** The corners of bars by their setting; nothing where it says nothing of them. */
export function barCorners(
  setting: CornerRadius | undefined,
  horizontal: boolean,
): number | readonly number[] | undefined {
  const isGiven = setting && (setting.useVal || CORNERS.some((corner) => corner in setting));
  return isGiven ? (_resolveAutoBarRadius(setting, horizontal) ?? parseRadiusConfig(setting)) : undefined;
}
