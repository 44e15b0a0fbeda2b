import { THEME_PRESETS } from '../../../charts/core/theme/presets';
import { mergeTokens, type ThemeMode, themeManager } from '../../../charts/core/theme/ThemeManager';
import type { ThemeTokens } from '../../../charts/core/theme/tokens';
import type { CanvasRecord } from '../../../contracts/dashboard';
import type { Json } from '../../../contracts/widget';
import { isBright, LmColor } from '../../../kernel/colour/LmColor';
import { groundOf } from '../../records/page';
import { resolveCanvasBackground } from './background';

const isMode = (mode: unknown): mode is ThemeMode => mode === 'light' || mode === 'dark';

/** Whether a page of that ground is dark; nothing where it takes the colour of what is around it. */
function modeOfGround(ground: string): ThemeMode | undefined {
  if (ground.includes('var(') || ground === 'transparent') return undefined;
  const colour = new LmColor(ground);
  if (colour.toRgb().a < 0.5) return undefined;
  return isBright(colour) ? 'light' : 'dark';
}

const known = new Map<string, ThemeTokens>();

/**
 * The colours of a page that was saved without a theme. Its texts have to suit its own ground, whatever the client around
 * it looks like. Nothing for a page that follows the client.
 */
export function pageTokens(canvas: CanvasRecord, own: Json = {}): ThemeTokens | undefined {
  const { style, themeMode, themePreset } = canvas;
  const theme = { preset: themePreset, mode: themeMode, ...canvas.theme, ...own };
  const preset = String(theme.preset ?? 'default');
  const named = theme.mode;
  const ground = resolveCanvasBackground(groundOf(style));
  const shown = isMode(named) ? named : modeOfGround(ground);
  const hasPreset = preset !== 'default' && Object.hasOwn(THEME_PRESETS, preset);
  if (!shown && !hasPreset) return undefined;
  const mode = shown ?? themeManager.mode;
  const key = `${mode} ${preset}`;
  const tokens = known.get(key) ?? mergeTokens(mode, hasPreset ? THEME_PRESETS[preset] : {});
  known.set(key, tokens);
  return tokens;
}
