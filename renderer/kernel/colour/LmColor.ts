import { type Hsb, hsbToRgb, parseColorString, type Rgb, rgbToHsb } from './convert';
import { readGradient, type Stop } from './gradient';

export type ColourInput = string | Hsb | LmColor | readonly Stop<ColourInput>[];

const clamp = (value: number, max: number) => Math.min(Math.max(value, 0), max) || 0;

/** Two decimals where they say it all, else three. Never in exponent notation. */
function alphaText(alpha: number): string {
  const short = Math.round(alpha * 100) / 100;
  const isExact = Math.round(short * 255) === Math.round(alpha * 255);
  return String(isExact ? short : Math.round(alpha * 1000) / 1000);
}

const hexDigits = (value: number) => Math.round(value).toString(16).padStart(2, '0');

/** One colour, or a gradient of several. */
export class LmColor {
  /** Whether the user has cleared the colour. */
  cleared = false;
  private readonly rgb: Rgb;
  private readonly stops: Stop<LmColor>[] | null = null;
  /** Of a gradient, as CSS writes it. */
  private readonly direction: string = '90deg';

  constructor(input: ColourInput, direction?: string) {
    const gradient = typeof input === 'string' ? readGradient(input) : null;
    const source = gradient?.stops ?? input;
    this.direction = direction ?? gradient?.direction ?? this.direction;
    if (source instanceof LmColor) {
      this.rgb = source.rgb;
      this.stops = source.stops;
      this.direction = source.direction;
      this.cleared = source.cleared;
    } else if (Array.isArray(source)) {
      this.stops = (source as Stop<ColourInput>[]).map(({ percent, color }) => ({
        percent,
        color: new LmColor(color),
      }));
      this.rgb = this.stops[0]?.color.rgb ?? { r: 0, g: 0, b: 0, a: 1 };
    } else {
      const { r, g, b, a } = typeof source === 'string' ? parseColorString(source) : fromHsb(source as Hsb);
      const channel = (value: number) => clamp(Math.round(value), 255);
      this.rgb = { r: channel(r), g: channel(g), b: channel(b), a: clamp(a, 1) };
    }
  }

  isGradient(): boolean {
    return this.stops !== null;
  }

  getColors(): Stop<LmColor>[] {
    return this.stops ? [...this.stops] : [{ percent: 0, color: this }];
  }

  /** For a gradient, as all single-colour forms, that of its first stop. */
  toRgb(): Rgb {
    return { ...this.rgb };
  }

  toHsb(): Hsb {
    const { r, g, b, a } = this.rgb;
    return { ...rgbToHsb(r, g, b), a };
  }

  toHexString(): string {
    const { r, g, b, a } = this.rgb;
    return `#${hexDigits(r)}${hexDigits(g)}${hexDigits(b)}${a < 1 ? hexDigits(a * 255) : ''}`;
  }

  toRgbString(): string {
    const { r, g, b, a } = this.rgb;
    return a < 1 ? `rgba(${r}, ${g}, ${b}, ${alphaText(a)})` : `rgb(${r}, ${g}, ${b})`;
  }

  toHsbString(): string {
    const { h, s, b, a } = this.toHsb();
    const colour = `${h}, ${Math.round(s * 100)}%, ${Math.round(b * 100)}%`;
    return a < 1 ? `hsba(${colour}, ${alphaText(a)})` : `hsb(${colour})`;
  }

  toCssString(): string {
    if (!this.stops) return this.rgb.a < 1 ? this.toRgbString() : this.toHexString();
    const stops = this.stops.map(({ percent, color }) => `${color.toRgbString()} ${percent}%`);
    return `linear-gradient(${[this.direction, ...stops].filter(Boolean).join(', ')})`;
  }

  /** A gradient that runs as this one does. */
  withStops(stops: readonly Stop<ColourInput>[]): LmColor {
    return new LmColor(stops, this.direction);
  }

  setAlpha(alpha: number): LmColor {
    if (this.stops) return this.withStops(this.stops.map((stop) => ({ ...stop, color: stop.color.setAlpha(alpha) })));
    const { r, g, b } = this.rgb;
    return new LmColor(`rgba(${r}, ${g}, ${b}, ${clamp(alpha, 1).toFixed(6)})`);
  }
}

const fromHsb = ({ h, s, b, a }: Hsb): Rgb => ({ ...hsbToRgb(h, s, b), a: a ?? 1 });

export const generateColor = (input: ColourInput): LmColor => (input instanceof LmColor ? input : new LmColor(input));

/** In percent, as the user sees it. */
export const getColorAlpha = (colour: LmColor): number => Math.round(colour.toRgb().a * 100);

export const genAlphaColor = (colour: LmColor): LmColor => colour.setAlpha(1);

/** The hex digits of a text such as "#1677ff;": six, or up to eight with the alpha. None of a colour in another form. */
export const toHexFormat = (text: string, withAlpha = false): string =>
  (/^[\s#]*([0-9a-f]*)[\s;]*$/i.exec(text)?.[1] ?? '').slice(0, withAlpha ? 8 : 6);

export const getRoundNumber = (value: number): number => Math.round(value) || 0;

/** Whether dark marks show better on it than light ones. */
export function isBright(colour: LmColor, least = 192): boolean {
  const { r, g, b, a } = colour.toRgb();
  return a <= 0.5 ? colour.toHsb().b > 0.5 : r * 0.299 + g * 0.587 + b * 0.114 > least;
}

/** The colour at a position of a gradient, whose stops ascend; empty when none of its parts holds the position. */
export function getGradientPercentColor<Colour extends ColourInput>(
  stops: readonly Stop<Colour>[],
  percent: number,
): Colour | string {
  const [first, last] = [stops[0], stops.at(-1)];
  if (!first || !last) return '';
  const padded = [{ percent: 0, color: first.color }, ...stops, { percent: 100, color: last.color }];
  for (let index = 1; index < padded.length; index++) {
    const [start, end] = [padded[index - 1]!, padded[index]!];
    if (start.percent > percent || end.percent < percent) continue;
    if (start.percent === end.percent) return start.color;
    const ratio = (percent - start.percent) / (end.percent - start.percent);
    const [from, to] = [new LmColor(start.color).toRgb(), new LmColor(end.color).toRgb()];
    const mix = (name: 'r' | 'g' | 'b' | 'a') => from[name] + (to[name] - from[name]) * ratio;
    const alpha = Math.round(mix('a') * 100) / 100;
    return `rgba(${Math.round(mix('r'))}, ${Math.round(mix('g'))}, ${Math.round(mix('b'))}, ${alpha})`;
  }
  return '';
}
