const hexByte = (value: number): string => Math.round(value).toString(16).padStart(2, '0').toUpperCase();

const RGB = /^rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*([\d.]+)\s*)?\)$/i;

/** A colour as #RRGGBB, or #RRGGBBAA when it is transparent; null for what names none. */
export function normalizeFixedColor(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const text = value.trim();
  if (text.toLowerCase() === 'transparent') return '#00000000';
  const digits = /^#([0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/i.exec(text)?.[1]?.toUpperCase();
  if (digits) return `#${digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits}`;
  const rgb = RGB.exec(text);
  if (!rgb) return null;
  const channels = rgb.slice(1, 4).map(Number);
  const alpha = rgb[4] === undefined ? 1 : Number(rgb[4]);
  if (channels.some((channel) => channel > 255) || !(alpha <= 1)) return null;
  return `#${channels.map(hexByte).join('')}${alpha === 1 ? '' : hexByte(alpha * 255)}`;
}

/** The colour with that transparency, as #RRGGBBAA; a text that names no colour comes back as it is. */
export function withFixedAlpha(colour: string, alpha: number): string {
  const fixed = normalizeFixedColor(colour);
  return fixed ? fixed.slice(0, 7) + hexByte(alpha * 255) : colour;
}
