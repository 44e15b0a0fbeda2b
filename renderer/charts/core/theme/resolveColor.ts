import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ColourSetting } from '../../contracts';
import { type ThemeMode, themeManager } from './ThemeManager';

const storedColour = ({ light, dark, color }: ColourSetting) => light || dark || color;

/** The colour that a setting names, else the fallback, which also stands for "as the theme has it". */
export function resolveColor<Fallback = null>(
  setting: unknown,
  _mode?: ThemeMode,
  fallback: Fallback = null as Fallback,
): string | Fallback {
  if (typeof setting === 'string') return setting;
  if (!isRecord(setting) || setting.mode === 'auto') return fallback;
  return storedColour(setting) || fallback;
}

type ColourKind = 'bg' | 'rootBg' | 'border' | 'text';

/** What the theme gives the parts of a frame. */
function themeColour(kind: ColourKind): string {
  const { surfaceBg, surfaceBorderColor, textColorPrimary } = themeManager.tokens;
  switch (kind) {
    case 'rootBg':
      return 'transparent';
    case 'bg':
      return surfaceBg || '#ffffff';
    case 'border':
      return surfaceBorderColor || textColorPrimary || '#eeeeee';
    default:
      return textColorPrimary || 'rgba(0, 0, 0, 1)';
  }
}

/** The colour of a part of a widget's frame, as a CSS text. */
export function resolveContainerColor(setting: unknown, kind: ColourKind = 'bg'): string {
  if (setting === null || setting === undefined) return '';
  if (!isRecord(setting)) return String(setting);
  return setting.mode === 'auto' ? themeColour(kind) : storedColour(setting) || '';
}

/** Whether an author chose this colour for a series, so that no palette may replace it. */
export function hasExplicitSeriesColor(item: unknown): boolean {
  const colour = isRecord(item) && 'color' in item ? item.color : item;
  if (typeof colour === 'string') return colour !== '';
  if (!isRecord(colour) || colour.mode === 'auto') return false;
  if (colour.type === 'linear' || Array.isArray(colour.colorStops)) return true;
  return ['value', 'color', 'from', 'startColor'].some((key) => colour[key] !== undefined);
}

/** Sets the colours that an author chose on the targets at the same positions. @public */
export function applyExplicitColorOverrides<Target>(
  items: unknown,
  targets: Target,
  resolveItemColor: (item: unknown, position: number) => unknown,
): Target {
  if (!Array.isArray(items) || !Array.isArray(targets)) return targets;
  targets.forEach((target: PlainRecord | undefined, position) => {
    if (!target || !hasExplicitSeriesColor(items[position])) return;
    const colour = resolveItemColor(items[position], position);
    if (colour) target.itemStyle = { ...recordOf(target.itemStyle), color: colour };
  });
  return targets;
}

const ADAPTIVE_MODES: unknown[] = ['auto', 'manual', 'fixed'];

/** Replaces every colour setting in an option by its colour, at any depth. */
export function resolveAdaptiveColors(option: unknown): void {
  const fallback = themeManager.tokens.textColorPrimary || null;
  const visit = (node: unknown): void => {
    if (Array.isArray(node)) {
      node.forEach((entry, position) => {
        if (isRecord(entry) && entry.mode) node[position] = resolveColor(entry, themeManager.mode, fallback);
        else visit(entry);
      });
    } else if (isRecord(node)) {
      for (const [key, entry] of Object.entries(node)) {
        if (isRecord(entry) && ADAPTIVE_MODES.includes(entry.mode)) {
          node[key] = resolveColor(entry, themeManager.mode, fallback) ?? '';
        } else visit(entry);
      }
    }
  };
  visit(option);
}
