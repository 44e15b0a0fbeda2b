import { paletteColours } from '../../../charts/core/theme/palettes';
import { isGiven, type PlainRecord } from '../../../kernel/records';
import type { AnyField } from '../query/fields';

/** The colours that an author has chosen as a set, his own one first; nothing while the theme's count. */
export function getExplicitPaletteColors({ palette = 'default', customColor }: PlainRecord = {}): string[] | undefined {
  const colours = paletteColours(palette);
  if (!customColor) return colours && [...colours];
  const own = String(customColor);
  return [own, ...(colours ?? paletteColours('business')!).filter((colour) => colour !== own)];
}

/** The colour of each measure, as charts read it. */
export function getSeriesColorConfig(measures: readonly AnyField[], settings: PlainRecord = {}) {
  const opacity = isGiven(settings.opacity) ? Number(settings.opacity) : undefined;
  const colours = getExplicitPaletteColors(settings)?.map((colour) => withColorOpacity(colour, opacity));
  const newColor = measures.map(({ name, field }, seriesIndex) => ({
    columsName: name || field,
    seriesIndex,
    color: colours ? colours[seriesIndex % colours.length] : { mode: 'auto' },
  }));
  return { newColor };
}

const SIX_DIGITS = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i;

/** A colour that lets through what lies behind it; `opacity` in percent. */
export function withColorOpacity(colour: string | undefined, opacity = 100): string {
  if (!colour) return '#ffffff';
  const percent = Math.min(100, Math.max(0, opacity));
  const channels = SIX_DIGITS.exec(colour)?.slice(1);
  if (!channels || percent === 100) return colour;
  return `rgba(${channels.map((digits) => Number.parseInt(digits, 16)).join(', ')}, ${percent / 100})`;
}
