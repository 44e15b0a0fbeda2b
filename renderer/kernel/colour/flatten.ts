import { LmColor } from './LmColor';

const HEX = /^#(?:[0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/i;
const OTHER = /^(?:rgba?\(|transparent$)/i;

/** A colour that can be read for sure; nothing for names and half-written ones. */
function read(value: unknown): LmColor | undefined {
  const text = String(value ?? '').trim();
  if (HEX.test(text)) return new LmColor(text.length > 5 ? text : `#${text.slice(1).replace(/./g, '$&$&')}`);
  return OTHER.test(text) ? new LmColor(text) : undefined;
}

/** The colour that shows where a transparent one lies over another, as six hex digits: files know no transparency. */
export function flattenColor(value: unknown, background: unknown = '#ffffff'): string | undefined {
  const colour = read(value);
  if (!colour) return undefined;
  const over = (top: LmColor, base: LmColor) => {
    const [{ a, ...own }, below] = [top.toRgb(), base.toRgb()];
    const mix = (name: 'r' | 'g' | 'b') => Math.round(own[name] * a + below[name] * (1 - a));
    return new LmColor(`rgb(${mix('r')}, ${mix('g')}, ${mix('b')})`);
  };
  const white = new LmColor('#ffffff');
  return over(colour, over(read(background) ?? white, white))
    .toHexString()
    .slice(1)
    .toUpperCase();
}
