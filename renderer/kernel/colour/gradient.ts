/** A position on a gradient, 0 to 100, and its colour. */
export interface Stop<Colour> {
  percent: number;
  color: Colour;
}

/** A CSS linear gradient. An empty direction is the one that CSS takes, from top to bottom. */
export interface Gradient {
  direction: string;
  stops: Stop<string>[];
}

/** Nothing for any text but a linear gradient. */
export function readGradient(text: string): Gradient | null {
  const inner = /^\s*linear-gradient\((.*)\)\s*$/is.exec(text)?.[1];
  if (inner === undefined) return null;
  const parts = inner.split(/,(?![^(]*\))/).map((part) => part.trim());
  const hasDirection = /^(to\s|[-\d.]+(deg|turn|rad|grad)$)/i.test(parts[0] ?? '');
  const direction = hasDirection ? parts.shift()! : '';
  const stops = parts.map((part) => {
    const [, color, position] = /^(.*?)(?:\s+([\d.]+)%?)?$/s.exec(part)!;
    return { color: color!, percent: position === undefined ? Number.NaN : Number.parseFloat(position) };
  });
  spread(stops);
  return { direction, stops };
}

export const parseGradient = (text: string): Stop<string>[] | null => readGradient(text)?.stops ?? null;

/** Stops without a position stand evenly between their neighbours. */
function spread(stops: Stop<string>[]): void {
  const [first, last] = [stops[0], stops.at(-1)];
  if (last && Number.isNaN(last.percent)) last.percent = 100;
  if (first && Number.isNaN(first.percent)) first.percent = 0;
  stops.forEach((stop, place) => {
    if (!Number.isNaN(stop.percent)) return;
    const before = stops[place - 1]!.percent;
    const next = stops.findIndex(({ percent }, at) => at > place && !Number.isNaN(percent));
    stop.percent = before + (stops[next]!.percent - before) / (next - place + 1);
  });
}
