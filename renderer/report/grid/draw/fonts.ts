import type { CellStyle } from '../../../contracts/sheet';
import { SYSTEM_FONTS } from '../../../kernel/fonts';

export type CellFont = NonNullable<CellStyle['font']>;

const DEFAULT_FONT = 'Arial';
const GENERIC = /^(serif|sans-serif|monospace|cursive|fantasy|system-ui)$/;
const families = new Map<string, string>();

/**
 * The fonts of a cell, and behind them those that have the letters it lacks. A canvas ignores a font that it can't read, and
 * goes on with the one before.
 */
export function familyOf(name = ''): string {
  let family = families.get(name);
  if (family === undefined) {
    const names = name.split(',').map((part) => part.replaceAll(/["'\\]/g, '').trim());
    const own = names.filter(Boolean).map((part) => (GENERIC.test(part) ? part : `"${part}"`));
    family = [...(own.length > 0 ? own : [DEFAULT_FONT]), SYSTEM_FONTS].join(', ');
    families.set(name, family);
  }
  return family;
}

/** A cell's font as a canvas reads it. */
export const cssFont = ({ name, size, bold, italic }: CellFont = {}, ratio = 1): string =>
  `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${(size || DEFAULT_SIZE) * ratio}px ${familyOf(name)}`;

export const DEFAULT_SIZE = 12;
const PIXELS_PER_POINT = 4 / 3;

/** The font of a cell's style, whose size is in points, with its size in sheet pixels. */
export const inPixels = (font: CellFont = {}): CellFont & { size: number } => ({
  ...font,
  size: font.size ? Number(font.size) * PIXELS_PER_POINT : DEFAULT_SIZE,
});

const LATIN = 256;
const MEASURED_AT = 100;

/** Widths of single letters, for a size of 1 pixel. */
interface Letters {
  font: string;
  latin: Float64Array;
  others: Map<number, number>;
}

const letters = new Map<string, Letters>();
const fonts = new Map<string, { letters: Letters; size: number }>();
let pen: CanvasRenderingContext2D | undefined;

/** To be called when fonts have arrived. */
export function forgetWidths(): void {
  letters.clear();
  fonts.clear();
}

function lettersOf(font: string) {
  let known = fonts.get(font);
  if (!known) {
    const [, before = '', size = '', family = ''] = /^(.*?)([\d.]+)px (.*)$/.exec(font) ?? [];
    const key = `${before}${MEASURED_AT}px ${family}`;
    const table = letters.get(key) ?? { font: key, latin: new Float64Array(LATIN).fill(-1), others: new Map() };
    letters.set(key, table);
    known = { letters: table, size: Number(size) };
    fonts.set(font, known);
  }
  return known;
}

function measureLetter(table: Letters, code: number): number {
  pen ??= geometric(document.createElement('canvas').getContext('2d')!);
  pen.font = table.font;
  const width = pen.measureText(String.fromCodePoint(code)).width / MEASURED_AT;
  if (code < LATIN) table.latin[code] = width;
  else table.others.set(code, width);
  return width;
}

/**
 * The width of a text in a font that `cssFont` has written. It adds up the letters: fifteen times as quick as asking the
 * canvas for every text, and the same at every zoom.
 */
export function textWidth(font: string, text: string): number {
  const { letters: table, size } = lettersOf(font);
  const { latin, others } = table;
  let sum = 0;
  for (let index = 0; index < text.length; index++) {
    let code = text.charCodeAt(index);
    if (code >= 0xd800 && code < 0xdc00) code = text.codePointAt(index++)!;
    const width = code < LATIN ? latin[code]! : (others.get(code) ?? -1);
    sum += width < 0 ? measureLetter(table, code) : width;
  }
  return sum * size;
}

/** Letters keep their proportions at every size, so that a line that fits also fits enlarged and on paper. */
export function geometric<Context extends CanvasRenderingContext2D>(context: Context): Context {
  context.textRendering = 'geometricPrecision';
  return context;
}
