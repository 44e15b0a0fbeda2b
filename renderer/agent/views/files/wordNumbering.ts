/** The numbers and marks before the paragraphs of lists and chapters, which a word-processor file doesn't write out. */
import { attributeOf, childOf, type Look, paragraphLook, propertyOf } from './wordStyles';

const DIGITS = '〇一二三四五六七八九';
const STEMS = '甲乙丙丁戊己庚辛壬癸';
const ROMAN: [sign: string, value: number][] = [
  ['m', 1000],
  ['cm', 900],
  ['d', 500],
  ['cd', 400],
  ['c', 100],
  ['xc', 90],
  ['l', 50],
  ['xl', 40],
  ['x', 10],
  ['ix', 9],
  ['v', 5],
  ['iv', 4],
  ['i', 1],
];

function chinese(number: number): string {
  if (number >= 100) return Array.from(String(number), (digit) => DIGITS[Number(digit)]).join('');
  const [tens, ones] = [Math.floor(number / 10), number % 10];
  return (tens > 1 ? DIGITS[tens]! : '') + (tens ? '十' : '') + (ones || !tens ? DIGITS[ones] : '');
}

function roman(number: number): string {
  const [sign, value] = ROMAN.find((entry) => entry[1] <= number) ?? [];
  return sign && value ? sign + roman(number - value) : '';
}

/** 27 is "aa", 28 "bb". */
const letter = (number: number) =>
  String.fromCharCode(97 + ((number - 1) % 26)).repeat(Math.ceil(Math.max(number, 1) / 26));

export function formatListNumber(format: string, number: number): string {
  if (format === 'none') return '';
  if (format === 'decimalZero') return String(number).padStart(2, '0');
  if (format === 'ideographTraditional') return STEMS[number - 1] ?? String(number);
  if (format.startsWith('decimalEnclosedCircle') && number <= 20) return String.fromCodePoint(0x245f + number);
  if (/chinese|japanese|taiwanese|ideographDigital/i.test(format)) return chinese(number);
  const text = /roman$/i.test(format) ? roman(number) : /letter$/i.test(format) ? letter(number) : String(number);
  return format.startsWith('upper') ? text.toUpperCase() : text;
}

interface Level {
  format: string;
  text: string;
  start: number;
  look: Look;
}

interface List {
  /** Lists of one kind go on counting. */
  kind: string;
  levels: Level[];
  /** Begins anew with its first paragraph. */
  restarts: boolean;
}

export class WordNumbering {
  readonly #lists = new Map<string, List>();
  readonly #counts = new Map<string, number[]>();

  constructor(root: Element | undefined) {
    const entries = Array.from(root?.children ?? []);
    const kinds = new Map(
      entries
        .filter(({ localName }) => localName === 'abstractNum')
        .map((kind) => [attributeOf(kind, 'abstractNumId'), kind]),
    );
    for (const entry of entries) {
      if (entry.localName !== 'num') continue;
      const kind = propertyOf(entry, 'abstractNumId') ?? '';
      const levels = Array.from(kinds.get(kind)?.children ?? []).filter(({ localName }) => localName === 'lvl');
      this.#lists.set(attributeOf(entry, 'numId') ?? '', {
        kind,
        levels: levels.map(readLevel),
        restarts: Boolean(childOf(childOf(entry, 'lvlOverride'), 'startOverride')),
      });
    }
  }

  /** The mark of the next paragraph at this level, and how a paragraph with it stands. */
  next(numbering: Element | undefined): { mark: string; look: Look } | undefined {
    const list = this.#lists.get(propertyOf(numbering, 'numId') ?? '');
    const depth = Number(propertyOf(numbering, 'ilvl') ?? 0);
    const level = list?.levels[depth];
    if (!list || !level) return undefined;
    const counts = (!list.restarts && this.#counts.get(list.kind)) || [];
    list.restarts = false;
    this.#counts.set(list.kind, counts);
    counts[depth] = (counts[depth] ?? level.start - 1) + 1;
    counts.length = depth + 1; // what stands below begins anew
    const numberAt = (place: number) => {
      const { format, start } = list.levels[place] ?? level;
      return formatListNumber(format, counts[place] ?? start);
    };
    // Bullets are signs of fonts that only the word processor has.
    const mark =
      level.format === 'bullet'
        ? level.text.replace(/[\ue000-\uf8ff]/g, '•')
        : level.text.replace(/%(\d)/g, (_place, digit) => numberAt(Number(digit) - 1));
    return { mark, look: level.look };
  }
}

const readLevel = (level: Element): Level => ({
  format: propertyOf(level, 'numFmt') ?? 'decimal',
  text: propertyOf(level, 'lvlText') ?? '',
  start: Number(propertyOf(level, 'start') ?? 1),
  look: paragraphLook(childOf(level, 'pPr')),
});
