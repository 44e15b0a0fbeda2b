import { LmColor } from '../../../kernel/colour/LmColor';
import type { WordLook, WordParagraph } from '../../../platform/wordFile';

/** How what is on the screen is said in the file. Styles are those that the browser has worked out: lengths in pixels, colours as "rgb(…)". */

const TWIPS = 15;
/** Half points of a pixel. */
const LETTERS = 1.5;
const SMALLEST = 8;
const SPACE_BELOW = 120;

export const toTwips = (pixels: number): number => Math.round(pixels * TWIPS);

/** The size of letters. */
export const toHalfPoints = (pixels: number): number => Math.max(SMALLEST, Math.round(pixels * LETTERS));

const lengthOf = (value: string): number | undefined => {
  const pixels = Number.parseFloat(value);
  return Number.isFinite(pixels) ? pixels : undefined;
};

/** A colour on white paper: six digits, or nothing for one that can't be seen. */
export function toPaperColour(colour: string): string | undefined {
  const { r, g, b, a } = new LmColor(colour).toRgb();
  if (a === 0) return undefined;
  const digits = [r, g, b].map((channel) =>
    Math.round(255 + (channel - 255) * a)
      .toString(16)
      .padStart(2, '0'),
  );
  return digits.join('').toUpperCase();
}

const RAISED: Readonly<Record<string, WordLook['raised']>> = { super: 'super', sub: 'sub' };

/** How the letters of an element look, over those of the elements around it. A block has its ground for itself. */
export function lookOf(element: Element, line?: WordLook): WordLook {
  const around = line ?? {};
  const { color, fontWeight, fontStyle, textDecorationLine, fontSize, verticalAlign, backgroundColor } =
    getComputedStyle(element);
  const size = toHalfPoints(lengthOf(fontSize) ?? 0);
  const raised = around.raised ?? RAISED[verticalAlign];
  const background = line && (toPaperColour(backgroundColor) ?? line.background);
  return {
    color: toPaperColour(color) ?? around.color,
    // Word processors make raised letters smaller themselves.
    size: raised && around.size ? around.size : size,
    ...(raised && { raised }),
    ...(background && { background }),
    bold: Number(fontWeight) >= 600,
    ...(fontStyle === 'italic' && { italics: true }),
    // Lines go through all that is within.
    ...((around.underline || textDecorationLine.includes('underline')) && { underline: true }),
    ...((around.strike || textDecorationLine.includes('line-through')) && { strike: true }),
  };
}

const ALIGNMENTS: Readonly<Record<string, WordParagraph['alignment']>> = {
  ...{ left: 'left', start: 'left', center: 'center', right: 'right', end: 'right', justify: 'justify' },
};

export const alignmentOf = (element: Element): WordParagraph['alignment'] =>
  ALIGNMENTS[getComputedStyle(element).textAlign];

/** The ground on which a block stands: its own, or that of a block around it, up to its cell. */
export function groundOf(element: Element): string | undefined {
  for (let own: Element | null = element; own && !own.matches('td, th, .yqt-document'); own = own.parentElement) {
    const colour = toPaperColour(getComputedStyle(own).backgroundColor);
    if (colour) return colour;
  }
  return undefined;
}

type Layout = Pick<WordParagraph, 'alignment' | 'indent' | 'spacing'>;

/** Where a paragraph stands. With a picture in it its lines can't have one height. */
export function layoutOf(element: Element, hasPicture: boolean): Layout {
  const style = getComputedStyle(element);
  const sum = (...values: string[]) => toTwips(values.reduce((total, value) => total + (lengthOf(value) ?? 0), 0));
  const left = sum(style.marginLeft, style.paddingLeft);
  const right = sum(style.marginRight, style.paddingRight);
  const first = lengthOf(style.textIndent) ?? 0;
  const below = lengthOf(style.marginBottom);
  const line = lengthOf(style.lineHeight) ?? 0;
  return {
    alignment: alignmentOf(element),
    indent: {
      ...(left && { left }),
      ...(right && { right }),
      ...(first < 0 ? { hanging: toTwips(-first) } : first > 0 && { firstLine: toTwips(first) }),
    },
    spacing: {
      before: sum(style.marginTop),
      after: below === undefined ? SPACE_BELOW : toTwips(below),
      ...(line > 0 && { line: toTwips(line), isExact: !hasPicture }),
    },
  };
}
