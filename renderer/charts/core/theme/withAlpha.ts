const RGB = /^\s*rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*[\d.]+\s*)?\)\s*$/i;
const HEX = /^#([0-9a-f]{3,8})$/i;

/** The colour at that transparency. Colour names, variables and what is no text come back as they are. */
export function withAlpha<Colour>(colour: Colour, alpha: number): Colour | string {
  if (typeof colour !== 'string') return colour;
  const rgb = RGB.exec(colour);
  if (rgb) return `rgba(${rgb[1]}, ${rgb[2]}, ${rgb[3]}, ${alpha})`;
  const digits = HEX.exec(colour)?.[1];
  if (!digits) return colour;
  const pairs =
    digits.length <= 4 ? [...digits.slice(0, 3)].map((digit) => digit + digit) : digits.match(/..?/g)!.slice(0, 3);
  return `rgba(${pairs.map((pair) => Number.parseInt(pair, 16)).join(', ')}, ${alpha})`;
}
