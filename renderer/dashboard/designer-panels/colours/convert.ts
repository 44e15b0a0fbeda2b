import { LmColor } from '../../../kernel/colour/LmColor';

/** Three channels as six digits; what lies beyond 0 and 255 counts as the end. */
export const RGB2HEX = (channels: readonly (string | number)[]): string =>
  channels
    .slice(0, 3)
    .map((channel) => Math.min(Math.max(Number.parseInt(String(channel), 10) || 0, 0), 255))
    .map((channel) => channel.toString(16).padStart(2, '0'))
    .join('');

const RGB_TEXT = /^rgba?\(\s*(-?\d+)\s*,\s*(-?\d+)\s*,\s*(-?\d+)\s*(?:,\s*[\d.]+%?\s*)?\)$/i;

/** A colour as "#rrggbb", without its opacity; null for what is no colour of that kind. */
export function toHexColor(value: unknown): string | null {
  const text = value instanceof LmColor ? value.toHexString() : value;
  if (typeof text !== 'string') return null;
  const colour = text.trim();
  if (/^#([\da-f]{6}|[\da-f]{8})$/i.test(colour)) return colour.slice(0, 7);
  const channels = RGB_TEXT.exec(colour);
  return channels && `#${RGB2HEX(channels.slice(1))}`;
}
