import { listOf } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import type { OptionTarget } from './target';

/** More labels than these can't all be read. */
const MOST_LABELS = 40;
/** What the labels of a value axis and the margins take of the width, in pixels. */
const BESIDE = 100;
/** Between two names, in letters. */
const GAP = 1;
/** Of the width, what the names beside level bars may take. */
const SIDE_SHARE = 0.3;
/** With less room than this, in letters, a name says nothing any more: then some get more, and the others go. */
const LEAST_LETTERS = 2.5;
const ENOUGH_LETTERS = 4;

/** Days, months and numbers follow each other: some may be left out, but none can be cut. */
const IN_SEQUENCE = /^[\d\s.,:/年月日周季度时Q+-]+$/;

/** How wide a letter is drawn, measured by a Chinese one. */
const widthOf = (letter: string) => (letter > '\u2e7f' ? 1 : 0.56);

/** The beginning of a text that fits into that many letters. */
function startOf(text: string, room: number): string {
  let [end, width] = [0, 0];
  for (const letter of text) {
    width += widthOf(letter);
    if (width > room) break;
    end += letter.length;
  }
  return text.slice(0, end);
}

/** The length of a text in letters. */
export const lengthOf = (text: string) => [...text].reduce((length, letter) => length + widthOf(letter), 0);

/** A text with its end left out where it is longer than that many letters. */
export const shorten = (text: string, room: number) =>
  lengthOf(text) <= room ? text : `${startOf(text, room - 0.8).trimEnd()}…`;

/** A name in at most two lines of that many letters, about as long as each other and broken between words if it can be. */
export function wrapName(text: string, room: number): string {
  const length = lengthOf(text);
  if (length <= room) return text;
  const start = startOf(text, Math.min(room, length / 2 + 0.5));
  const space = text[start.length] === ' ' ? start.length : start.lastIndexOf(' ');
  const first = space > 0 ? text.slice(0, space) : start;
  return `${first}\n${shorten(text.slice(first.length).trimStart(), room)}`;
}

/** Keeps the names on category axes readable: all of a short axis, of a long one as many as fit. */
export function fitCategoryLabels(target: OptionTarget): void {
  const { chartOptions, chartConfig } = target;
  if (listOf(chartOptions.grid).length > 1) return;
  for (const key of ['xAxis', 'yAxis'] as const) {
    listOf<AxisOption>(chartOptions[key]).forEach((axis, position) => {
      const { type, data = [] } = axis;
      if (type !== 'category') return;
      const axisLabel = { ...axis.axisLabel };
      axis.axisLabel = axisLabel;
      const configured = listOf<AxisOption>(chartConfig[key])[position]?.axisLabel;
      if (configured?.interval === undefined) axisLabel.interval = data.length > MOST_LABELS ? 'auto' : 0;
      if (['formatter', 'rotate', 'width', 'overflow'].some((own) => axisLabel[own])) return;

      const size = Number(axisLabel.fontSize) || themeManager.tokens.chartTextSize;
      axisLabel.lineHeight ??= Math.round(size * 1.25);
      // Asked for at every layout, so that the names follow the size of the widget.
      axisLabel.formatter = (name: unknown) => {
        const text = String(name ?? '');
        const width = target.size.width / size;
        if (key === 'yAxis') return shorten(text, Math.max(width * SIDE_SHARE, ENOUGH_LETTERS));
        const room = (width - BESIDE / size) / data.length - GAP;
        return IN_SEQUENCE.test(text) ? text : wrapName(text, room < LEAST_LETTERS ? ENOUGH_LETTERS : room);
      };
    });
  }
}
