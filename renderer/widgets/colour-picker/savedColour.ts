import { readColour } from '../../kernel/colour/convert';
import { readGradient } from '../../kernel/colour/gradient';
import { type ColourInput, generateColor, LmColor } from '../../kernel/colour/LmColor';

/** What the page itself makes of any other text, such as a colour's name. */
function namedColour(text: string): string {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return text;
  context.fillStyle = text;
  return context.fillStyle;
}

/** A colour as its owner has saved it. One that nobody can see counts as none, so that the next one is seen. */
export function savedColour(value: ColourInput): LmColor {
  const isUnread = typeof value === 'string' && !readColour(value) && !readGradient(value);
  const colour = generateColor(isUnread ? namedColour(value) : value);
  return colour.isGradient() || colour.toRgb().a > 0 ? colour : clearedColour(colour);
}

/** No colour, on the way from the given one: its hue outlives it. */
export function clearedColour(colour: LmColor): LmColor {
  const cleared = new LmColor({ ...colour.toHsb(), a: 0 });
  cleared.cleared = true;
  return cleared;
}
