/** A position on a gradient, 0 to 100, and its colour. */
export interface Stop<Colour> {
  percent: number;
  color: Colour;
}

/** The stops of a CSS linear gradient; nothing for any other text. */
export function parseGradient(text: string): Stop<string>[] | null {
  const inner = /^\s*linear-gradient\((.*)\)\s*$/is.exec(text)?.[1];
  if (inner === undefined) return null;
  const parts = inner.split(/,(?![^(]*\))/).map((part) => part.trim());
  // The direction comes first when there is one.
  if (/^(to\s|[-\d.]+(deg|turn|rad|grad)$)/i.test(parts[0] ?? '')) parts.shift();
  return parts.map((part, index) => {
    const [, color, position] = /^(.*?)(?:\s+([\d.]+)%?)?$/s.exec(part)!;
    const even = parts.length > 1 ? (index / (parts.length - 1)) * 100 : 0;
    return { color: color!, percent: position === undefined ? even : Number.parseFloat(position) };
  });
}
