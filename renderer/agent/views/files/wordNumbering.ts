/** The numbers and marks before the paragraphs of lists and chapters, which a word-processor file doesn't write out. */
import { attributeOf, childOf, isOn, type Look, paragraphLook, propertyOf } from './wordStyles';
import { symbolOf } from './wordSymbols';

const DIGITS = '〇一二三四五六七八九';
const STEMS = '甲乙丙丁戊己庚辛壬癸';
/**
 * Falling order matters: roman takes the first value that fits, so "iv" has to be met before "i".
 */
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

/**
 * Below 100 it is written with tens, 12 as "十二" and 35 as "三十五"; from 100 on digit by digit, 105
 * as "一〇五".
 */
function chinese(number: number): string {
  if (number >= 100) return Array.from(String(number), (digit) => DIGITS[Number(digit)]).join('');
  const [tens, ones] = [Math.floor(number / 10), number % 10];
  // A single ten has no digit before it, and a zero is written only if it is the whole number: 20
  // is "二十", 0 is "〇".
  return (tens > 1 ? DIGITS[tens]! : '') + (tens ? '十' : '') + (ones || !tens ? DIGITS[ones] : '');
}

/**
 * Takes off the largest value and goes on with the rest: 14 is "x" and then 4, "iv". Zero gives an
 * empty text, which ends it.
 */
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
  // There are ten stems; 11 and above, like 0, fall back to digits.
  if (format === 'ideographTraditional') return STEMS[number - 1] ?? String(number);
  // The circled signs stand in a row from U+2460 for 1 to U+2473 for 20.
  if (format.startsWith('decimalEnclosedCircle') && number <= 20) return String.fromCodePoint(0x245f + number);
  if (/chinese|japanese|taiwanese|ideographDigital/i.test(format)) return chinese(number);
  const text = /roman$/i.test(format) ? roman(number) : /letter$/i.test(format) ? letter(number) : String(number);
  return format.startsWith('upper') ? text.toUpperCase() : text;
}

interface Level {
  format: string;
  text: string;
  start: number;
  /** The numbers of higher levels are written in digits too: "第一章", then "1.1". */
  isDecimal: boolean;
  look: Look;
}

interface List {
  /** Lists of one kind go on counting. */
  kind: string;
  levels: Level[];
  /** With what its levels begin anew at its first paragraph. */
  starts?: number[];
}

/**
 * Keeps the running numbers of one document. Each call of next counts on, so it has to be called
 * once for each numbered paragraph, in the order of the text.
 */
export class WordNumbering {
  readonly #lists = new Map<string, List>();
  readonly #counts = new Map<string, number[]>();

  constructor(root: Element | undefined) {
    const entries = Array.from(root?.children ?? []);
    const abstract = entries.filter(({ localName }) => localName === 'abstractNum');
    const kinds = new Map(abstract.map((kind) => [attributeOf(kind, 'abstractNumId'), kind]));
    /** A kind may only name the style whose kind has the levels. */
    const withLevels = (kind: Element | undefined) => {
      // The detour goes through the style's name: the kind with the same name in its styleLink has
      // the levels.
      const style = propertyOf(kind, 'numStyleLink');
      return style ? abstract.find((other) => propertyOf(other, 'styleLink') === style) : kind;
    };
    for (const entry of entries) {
      if (entry.localName !== 'num') continue;
      const kind = propertyOf(entry, 'abstractNumId') ?? '';
      // The place of a level in this array is the depth that next looks up, so the order of the
      // elements counts.
      const levels = Array.from(withLevels(kinds.get(kind))?.children ?? []).filter(
        ({ localName }) => localName === 'lvl',
      );
      // The kind stays the one the list names, even if the levels come from another, and the
      // counts are kept under it.
      this.#lists.set(attributeOf(entry, 'numId') ?? '', {
        kind,
        levels: levels.map(readLevel),
        starts: readStarts(entry),
      });
    }
  }

  /** The mark of the next paragraph at this level, and how a paragraph with it stands. */
  next(numbering: Element | undefined): { mark: string; look: Look } | undefined {
    const list = this.#lists.get(propertyOf(numbering, 'numId') ?? '');
    const depth = Number(propertyOf(numbering, 'ilvl') ?? 0);
    const level = list?.levels[depth];
    if (!list || !level) return undefined;
    // A list with its own starts replaces the counts of its kind at its first paragraph only;
    // cleared below, they can't reset it again. Otherwise it goes on where the last list of that
    // kind stopped.
    const counts = list.starts?.map((start) => start - 1) ?? this.#counts.get(list.kind) ?? [];
    list.starts = undefined;
    this.#counts.set(list.kind, counts);
    // Counts hold the number last given, so a level not yet met begins one below its start: with
    // start 1, 0 becomes 1.
    counts[depth] = (counts[depth] ?? level.start - 1) + 1;
    // After items 1 and 2 of chapter 1 the counts are [1, 2]; the next chapter makes them [2], and
    // its first item is 1 again.
    counts.length = depth + 1; // what stands below begins anew
    // A higher level that was skipped shows its start without being counted: a first paragraph at
    // the second level with "%1.%2" reads "1.1".
    const numberAt = (place: number) => {
      const { format, start } = list.levels[place] ?? level;
      return formatListNumber(level.isDecimal ? 'decimal' : format, counts[place] ?? start);
    };
    // The signs of symbol fonts lie in the private area of Unicode and need translating. In the
    // other texts "%1" stands for the highest level, which is place 0.
    const mark =
      level.format === 'bullet'
        ? level.text.replace(/[\ue000-\uf8ff]/g, (sign) => symbolOf(sign.charCodeAt(0)))
        : level.text.replace(/%(\d)/g, (_place, digit) => numberAt(Number(digit) - 1));
    return { mark, look: level.look };
  }
}

/** The word processor itself counts no further. */
const countOf = (value: string | undefined) => Math.min(Number(value) || 0, 32_767);

const readLevel = (level: Element): Level => ({
  format: propertyOf(level, 'numFmt') ?? 'decimal',
  text: propertyOf(level, 'lvlText') ?? '',
  start: countOf(propertyOf(level, 'start') ?? '1'),
  isDecimal: isOn(childOf(level, 'isLgl')),
  look: paragraphLook(childOf(level, 'pPr')),
});

/**
 * Levels without an own start stay gaps in the array; map keeps the gaps, and next then falls back
 * to the start of the level itself.
 */
function readStarts(list: Element): number[] | undefined {
  const starts: number[] = [];
  for (const level of list.children) {
    const start = propertyOf(level, 'startOverride');
    // The text "0" is a start like any other, as only a missing one is skipped. The cap at 8 keeps
    // a wild level number from making a huge array.
    if (start) starts[Math.min(Number(attributeOf(level, 'ilvl')) || 0, 8)] = countOf(start);
  }
  return starts.length ? starts : undefined;
}
