import type { LmColor } from './LmColor';

function luminance(colour: LmColor): number {
  const { r, g, b } = colour.toRgb();
  const [red, green, blue] = [r, g, b].map((channel) =>
    channel <= 10 ? channel / 3294.6 : ((channel / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}

/** How well one colour can be read on another, from 1 for the same to 21 for black on white. Both are taken as opaque. */
export function contrastBetween(one: LmColor, other: LmColor): number {
  const [first, second] = [luminance(one), luminance(other)];
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}
