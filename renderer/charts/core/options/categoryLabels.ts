import { listOf } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import { setAxisLabelLen } from './axes';
import type { OptionTarget } from './target';

/** More labels than these can't all be read. */
const MOST_LABELS = 40;
/** What the labels of a value axis and the margins take of the width, in pixels. */
const BESIDE = 60;
/** Of more names nobody sees neighbours. */
const MOST_COMPARED = 1000;
/** Between two names, in letters. */
const GAP = 1;
/** Of the width, what the names beside level bars may take. */
const SIDE_SHARE = 0.3;
/** With less room than this, in letters, a name says nothing any more: then some get more, and the others go. */
const LEAST_LETTERS = 2.5;
const ENOUGH_LETTERS = 4;

/** Days, months and numbers follow each other: some may be left out, but none can be cut. */
const IN_SEQUENCE = /^[\d\s.,:/年月日周季度时Q+-]+$/;

const NARROW = /[fijlrtI\s.,:;'|!()[\]-]/;
const WIDE = /[mwMW%@]/;

/** How wide a letter is drawn, measured by a Chinese one. */
const widthOf = (letter: string) =>
  letter > '\u2e7f' ? 1 : NARROW.test(letter) ? 0.34 : WIDE.test(letter) ? 0.8 : 0.52;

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

/** A word that can't be broken without harm. It may come nearer to its neighbours than others, by so many letters. */
const WORD = /^[\u0021-\u024f]+$/;
const NEARER = 0.9;
const isWord = (text: string) => WORD.test(text) && !IN_SEQUENCE.test(text);

const lengthBeside = (line: string) => lengthOf(line) - (isWord(line) ? NEARER / 2 : 0);

/** A name in at most two lines of that many letters, about as long as each other and broken between words if it can be. */
export function wrapName(text: string, room: number): string {
  const length = lengthOf(text);
  if (length <= (isWord(text) ? room + NEARER : room)) return text;
  const start = startOf(text, Math.min(room, length / 2 + 0.5));
  const word = text.indexOf(' ');
  const fits = word > start.length && lengthOf(text.slice(0, word)) <= room + NEARER;
  const space = fits || text[start.length] === ' ' ? Math.max(word, start.length) : start.lastIndexOf(' ');
  const first = space > 0 ? text.slice(0, space) : start;
  return `${first}\n${shorten(text.slice(first.length).trimStart(), room)}`;
}

/** The end of a text that fits into that many letters. */
const endOf = (text: string, room: number) => [...startOf([...text].reverse().join(''), room)].reverse().join('');

/** Ways to cut a long name, in the order in which they are tried. The last one shows where it parts from its neighbour. */
const CUTS: readonly ((name: string, room: number, lines: 1 | 2, neighbour: string) => string)[] = [
  (name, room, lines) => (lines === 2 ? wrapName(name, room) : shorten(name, room)),
  (name, room, lines) =>
    lines === 2
      ? `${startOf(name, room).trimEnd()}\n…${endOf(name, room - 0.8).trimStart()}`
      : `${startOf(name, (room - 0.8) / 2).trimEnd()}…${endOf(name, (room - 0.8) / 2).trimStart()}`,
  (name, room, lines, neighbour) => {
    const letters = [...name];
    const parting = letters.findIndex((letter, place) => letter !== [...neighbour][place]);
    const rest = `…${letters.slice(Math.max(0, parting)).join('')}`;
    return lines === 2 ? wrapName(rest, room) : shorten(rest, room);
  },
];

/** The names as they fit, by themselves: names that begin alike are cut so that neighbours stay different. */
export function cutNames(names: readonly string[], room: number, lines: 1 | 2): Map<string, string> {
  const cut = new Map<string, string>();
  for (const way of CUTS) {
    const unclear = new Map<string, string>();
    names.forEach((name, place) => {
      const neighbour = [names[place - 1], names[place + 1]].find(
        (other) => other !== undefined && other !== name && cut.get(other) === cut.get(name),
      );
      if (neighbour !== undefined) unclear.set(name, neighbour);
    });
    if (unclear.size === 0) break;
    for (const [name, neighbour] of unclear) cut.set(name, way(name, room, lines, neighbour));
  }
  return cut;
}

/** Keeps the names on category axes readable: all of a short axis, of a long one as many as fit. */
export function fitCategoryLabels(target: OptionTarget): void {
  const { chartOptions, chartConfig } = target;
  if (listOf(chartOptions.grid).length > 1) return;
  for (const key of ['xAxis', 'yAxis'] as const) {
    listOf<AxisOption>(chartOptions[key]).forEach((axis, position) => {
      const { type, data = [], labelLength } = axis;
      if (type !== 'category') return;
      const axisLabel = { ...axis.axisLabel };
      axis.axisLabel = axisLabel;
      const configured = listOf<AxisOption>(chartConfig[key])[position]?.axisLabel?.interval;
      // The panel writes an empty text where the author leaves it to the chart.
      const isOpen = configured === undefined || configured === '';
      if (isOpen) axisLabel.interval = data.length > MOST_LABELS ? 'auto' : 0;
      if (!axisLabel.formatter && Number(labelLength) > 0) {
        const config = target.dataHandler.renderIndexs.at(-1);
        axisLabel.formatter = (name: unknown) => setAxisLabelLen({ labelLength, value: String(name ?? ''), config });
      }
      if (['formatter', 'rotate', 'width', 'overflow'].some((own) => axisLabel[own])) return;

      const size = Number.parseFloat(String(axisLabel.fontSize)) || themeManager.tokens.chartTextSize;
      axisLabel.lineHeight ??= Math.round(size * 1.25);
      const named = { names: data.map((name) => String(name ?? '')), size, key, place: position };
      const shorten = formatterOf(target, named);
      axisLabel.formatter = shorten;
      if (axisLabel.interval === 0 && isOpen) axisLabel.interval = intervalOf(target, named, shorten);
    });
  }
}

interface NamedAxis {
  names: readonly string[];
  /** Of a letter, in pixels. */
  size: number;
  key: 'xAxis' | 'yAxis';
  place: number;
}

/** Names are cut for the room that an axis will have, before it is known exactly. */
const TOLERANCE = 0.15;

type Shorten = (name: unknown) => string;

/** Where not all names fit, each second or third one shows: the library would leave out single ones. */
function intervalOf(target: OptionTarget, { names, size, key, place }: NamedAxis, shorten: Shorten) {
  const steps = new Map<number, number>();
  const stepFor = (band: number) => {
    const widest = () => Math.max(...names.flatMap((name) => shorten(name).split('\n')).map(lengthBeside));
    const needed = size * (key === 'xAxis' ? widest() + GAP : 1);
    return Math.max(1, Math.ceil(needed / band - TOLERANCE));
  };
  return (index: number): boolean => {
    const band = target.bandOn(key, place);
    if (!band) return true;
    if (!steps.has(band)) steps.set(band, stepFor(band));
    return index % steps.get(band)! === 0;
  };
}

/** Asked at every layout, so that the names follow the size of the widget. */
function formatterOf(target: OptionTarget, { names, size, key, place }: NamedAxis): (name: unknown) => string {
  const lines = key === 'yAxis' ? 1 : 2;
  let labels = new Map<string, string>();
  let room = Number.NaN;
  return (name) => {
    const text = String(name ?? '');
    const width = target.size.width / size;
    const band = target.bandOn(key, place) ?? Number.POSITIVE_INFINITY;
    const beside = Math.min((width - BESIDE / size) / names.length, band / size) - GAP;
    const current =
      lines === 1 ? Math.max(width * SIDE_SHARE, ENOUGH_LETTERS) : beside < LEAST_LETTERS ? ENOUGH_LETTERS : beside;
    if (current !== room && names.length <= MOST_COMPARED) labels = cutNames(names, current, lines);
    room = current;
    if (lines === 2 && IN_SEQUENCE.test(text)) return text;
    return labels.get(text) ?? CUTS[0]!(text, room, lines, '');
  };
}
