/** Of the smaller side of a widget, in pixels. Below that, the numbers along a scale would cover each other. */
const LEAST_FOR_SCALE = 240;

/** In pixels; smaller ones can't be read. */
export const LEAST_LETTER = 11;

const between = (value: number, least: number, most: number) => Math.round(Math.min(Math.max(value, least), most));

/** Of the smaller side, in pixels. Below that, arcs as thick as their authors want them would reach the value within. */
const LEAST_FOR_ARCS = 160;

/**
 * The sizes of the letters in a widget that shows one value, the share of their thickness that arcs around them have, and
 * whether there is room for a scale.
 */
export const lettersFor = (side: number) => ({
  arcs: side === 0 ? 1 : between((10 * side) / LEAST_FOR_ARCS, 1, 10) / 10,
  scale: between(side / 26, LEAST_LETTER, 12),
  title: between(side / 20, LEAST_LETTER, 16),
  value: between(side / 11, 12, 32),
  hasScale: side === 0 || side >= LEAST_FOR_SCALE,
});
