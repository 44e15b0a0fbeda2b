import { readColour } from '../../kernel/colour/convert';
import { readGradient } from '../../kernel/colour/gradient';
import { type ColourInput, generateColor, LmColor } from '../../kernel/colour/LmColor';

/** A text that `LmColor` reads as the page does: a colour's name, "#f0a8" and the like are put into other words. */
function readableColour(text: string): string {
  if (readColour(text) && text.trim().length !== '#f0a8'.length) return text;
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return text;
  context.fillStyle = text;
  return context.fillStyle;
}

/** A colour as its owner has saved it. One that nobody can see counts as none, so that the next one is seen. */
export function savedColour(value: ColourInput): LmColor {
  if (typeof value !== 'string') return seenColour(generateColor(value));
  const gradient = readGradient(value);
  if (!gradient) return seenColour(generateColor(readableColour(value)));
  const stops = gradient.stops.map(({ percent, color }) => ({ percent, color: readableColour(color) }));
  return new LmColor(stops, gradient.direction);
}

const seenColour = (colour: LmColor) => (colour.isGradient() || colour.toRgb().a > 0 ? colour : clearedColour(colour));

/** No colour, on the way from the given one: its hue outlives it. */
export function clearedColour(colour: LmColor): LmColor {
  const cleared = new LmColor({ ...colour.toHsb(), a: 0 });
  cleared.cleared = true;
  return cleared;
}
