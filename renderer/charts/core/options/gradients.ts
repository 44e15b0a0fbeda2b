import { parseGradient } from '../../../kernel/colour/gradient';
import { LmColor } from '../../../kernel/colour/LmColor';
import { isRecord } from '../../../kernel/records';

/** A position on a gradient, 0 to 1, and its colour. */
export interface ColourStop {
  offset: number;
  color: string;
}

const TRANSPARENT = [
  /rgba\(\s*\d+\s*,\s*\d+\s*,\s*\d+\s*,\s*0\s*\)/i,
  /hsla\(\s*\d+\s*,\s*\d+%\s*,\s*\d+%\s*,\s*0\s*(,\s*0\s*)?\)/i,
  /^#[0-9a-f]{6}00$/i,
];

/** Another colour in place of one that nobody can see. */
export const replaceTransparentWithReplaceColor = (color: string, replaceColor = '#fff'): string =>
  TRANSPARENT.some((form) => form.test(color)) ? replaceColor : color;

/** A gradient from top to bottom, as the drawing library takes it. */
export const parseGradientColor = (colorStops?: readonly ColourStop[] | null) => ({
  type: 'linear',
  x: 0,
  y: 0,
  x2: 0,
  y2: 1,
  colorStops: colorStops?.map(({ offset, color }) => ({
    offset,
    color: replaceTransparentWithReplaceColor(color),
  })) ?? [
    { offset: 0, color: 'red' },
    { offset: 1, color: 'blue' },
  ],
  global: false,
});

export const gradientBetween = (from: string, to: string) =>
  parseGradientColor([
    { offset: 0, color: from },
    { offset: 1, color: to },
  ]);

/** The stops of a colour that an author mixed: a list of them, or a CSS gradient. */
export function resolveColorStops(colour: unknown): ColourStop[] {
  if (isRecord(colour) && Array.isArray(colour.colorStops)) return colour.colorStops as ColourStop[];
  const text = isRecord(colour) ? colour.color : colour;
  const stops = typeof text === 'string' ? parseGradient(text) : null;
  return stops?.map(({ percent, color }) => ({ offset: percent / 100, color })) ?? [];
}

function channels(colour: string): number[] {
  const hex = /^#[0-9a-f]{6}$/i.test(colour) ? colour : new LmColor(colour).toHexString();
  return [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
}

/** The colour between two others, from 0 for the first to 1 for the second. */
export function interpolateColor(color1: string, color2: string, ratio: number): string {
  const [from, to] = [channels(color1), channels(color2)];
  const mixed = from.map((value, position) => Math.round(value + (to[position]! - value) * ratio));
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}

/** That many colours from the first to the second. */
export function generateGradientColors(color1: string, color2: string, number: number): string[] {
  if (number <= 1) return [color1];
  return Array.from({ length: number }, (_, position) => {
    if (position === 0) return color1;
    return position === number - 1 ? color2 : interpolateColor(color1, color2, position / (number - 1));
  });
}
