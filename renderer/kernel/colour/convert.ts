/** Channels 0 to 255, alpha 0 to 1. */
export interface Rgb {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** Hue 0 to 360 degrees; saturation, brightness and alpha 0 to 1. */
export interface Hsb {
  h: number;
  s: number;
  b: number;
  a: number;
}

/**
 * The greatest channel picks the sixth of the circle to count from. Greys have no spread, so they
 * skip the division and keep hue 0.
 */
export function rgbToHsb(red: number, green: number, blue: number): { h: number; s: number; b: number } {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const d = max - Math.min(r, g, b);
  let hue = 0;
  if (d !== 0) {
    // Adding 6 before the remainder keeps the hue positive where blue exceeds green.
    if (max === r) hue = (((g - b) / d + 6) % 6) * 60;
    else if (max === g) hue = ((b - r) / d + 2) * 60;
    else hue = ((r - g) / d + 4) * 60;
  }
  return { h: Math.round(hue), s: max === 0 ? 0 : d / max, b: max };
}

/**
 * One curve serves all three channels, each starting at another offset. For hue 0, red has k = 5
 * and loses nothing, while green has k = 3 and drops by the full `b * s`. The remainder makes 360
 * equal to 0.
 */
export function hsbToRgb(h: number, s: number, b: number): { r: number; g: number; b: number } {
  const channel = (n: number) => {
    const k = (n + h / 60) % 6;
    return Math.round((b - b * s * Math.max(0, Math.min(k, 4 - k, 1))) * 255);
  };
  return { r: channel(5), g: channel(3), b: channel(1) };
}

/**
 * Here `a` is the reach around the lightness: with s 1 and l 0.5, red at hue 0 rises to 1 and
 * green falls to 0.
 */
function hslToRgb(h: number, s: number, l: number): { r: number; g: number; b: number } {
  const a = s * Math.min(l, 1 - l);
  const channel = (n: number) => {
    const k = (n + h / 30) % 12;
    return Math.round((l - a * Math.max(-1, Math.min(k - 3, 9 - k, 1))) * 255);
  };
  return { r: channel(0), g: channel(8), b: channel(4) };
}

/** Three digits are doubled, eight end with the alpha. Other lengths are read as they stand. */
export function hexToRgb(text: string): Rgb {
  let digits = text.replace(/^#/, '');
  let a = 1;
  if (digits.length === 3) digits = digits.replace(/./g, '$&$&');
  // The alpha must be cut off before the shifts below, which expect six digits. "#ff000080" leaves
  // ff0000 and 128 / 255.
  if (digits.length === 8) {
    a = (Number.parseInt(digits.slice(6), 16) || 0) / 255;
    digits = digits.slice(0, 6);
  }
  const value = Number.parseInt(digits, 16) || 0;
  return { r: (value >> 16) & 255, g: (value >> 8) & 255, b: value & 255, a };
}

/**
 * Channels must be whole numbers, and an alpha is accepted with or without the "a" in the name.
 */
const RGB = /^rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*([\d.]+)\s*)?\)$/;
const HSB = /^(hsb|hsl)a?\(\s*([\d.]+)\s*,\s*([\d.]+)%?\s*,\s*([\d.]+)%?\s*(?:,\s*([\d.]+)\s*)?\)$/;

/** Reads hex, rgb, hsb and hsl texts, and "transparent". */
export function readColour(text: string): Rgb | undefined {
  // Lower case comes first because both patterns and the comparison below match small letters
  // only.
  const colour = text.trim().toLowerCase();
  if (colour === 'transparent') return { r: 0, g: 0, b: 0, a: 0 };
  if (colour.startsWith('#')) return hexToRgb(colour);
  const rgb = RGB.exec(colour);
  if (rgb) return { r: Number(rgb[1]), g: Number(rgb[2]), b: Number(rgb[3]), a: Number.parseFloat(rgb[4] ?? '1') };
  const hsb = HSB.exec(colour);
  if (!hsb) return undefined;
  const [h, s, b] = [Number.parseFloat(hsb[2]!), Number.parseFloat(hsb[3]!) / 100, Number.parseFloat(hsb[4]!) / 100];
  return { ...(hsb[1] === 'hsb' ? hsbToRgb : hslToRgb)(h, s, b), a: Number.parseFloat(hsb[5] ?? '1') };
}

/** As `readColour`. Any text that it doesn't know is opaque black. */
export const parseColorString = (text: string): Rgb => readColour(text) ?? { r: 0, g: 0, b: 0, a: 1 };
