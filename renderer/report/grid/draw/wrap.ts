import { textWidth } from './fonts';

/** Texts in which one character may be several code points: accents, flags, emoji. */
const JOINED = /[\p{M}\p{Extended_Pictographic}\p{Regional_Indicator}\u200d]/u;
let segmenter: Intl.Segmenter | undefined;

function charactersOf(text: string): Iterable<string> {
  if (!JOINED.test(text)) return text;
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}

/** The lines of a text. Without a width they end only where the text says so. */
export function linesOf(text: string, font: string, width = Number.POSITIVE_INFINITY): string[] {
  return text.split(/\r?\n/).flatMap((line) => (textWidth(font, line) > width ? breakLine(line, font, width) : line));
}

/** A character that doesn't fit any more begins the next line. */
function breakLine(text: string, font: string, width: number): string[] {
  const lines: string[] = [];
  let line = '';
  let length = 0;
  for (const character of charactersOf(text)) {
    const step = textWidth(font, character);
    if (line !== '' && length + step > width) {
      lines.push(line);
      line = '';
      length = 0;
    }
    line += character;
    length += step;
  }
  lines.push(line);
  return lines;
}

const NUMBER = /^[-(]?\p{Sc}?\d[\d,.]*[%)]?$/u;

/** Whether a text that its cell cuts off would pass for another one: without its beginning, or as a shorter number. */
export const misleads = (text: string, align: string): boolean => align !== 'left' || NUMBER.test(text);

const ELLIPSIS = '…';

/** As much of a text as fits, with a sign that it goes on: "552" would pass for a number of which it is the end. */
export function beginningOf(text: string, font: string, width: number): string {
  const [first = ''] = breakLine(text, font, width - textWidth(font, ELLIPSIS));
  return textWidth(font, first + ELLIPSIS) > width ? ELLIPSIS : first + ELLIPSIS;
}
