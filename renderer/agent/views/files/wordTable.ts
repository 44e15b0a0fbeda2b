/** How the cells of a word-processor table look: by the table's style, its own borders and those of each cell. */
import {
  attributeOf,
  childOf,
  colourOf,
  type Look,
  paragraphLook,
  propertyOf,
  runLook,
  type WordStyles,
} from './wordStyles';

const SIDES = { top: 'Top', left: 'Left', start: 'Left', bottom: 'Bottom', right: 'Right', end: 'Right' };
/** The parts of a table that its style may set apart, with their places in the bits by which a table chooses them. */
const HEADER_ROW = 0x20;
const FIRST_COLUMN = 0x80;
const NO_BANDS = 0x200;

function borderOf(side: Element | undefined): string {
  const kind = attributeOf(side) ?? 'none';
  if (!side || kind === 'none' || kind === 'nil') return 'none';
  const width = Math.min(Math.max((Number(attributeOf(side, 'sz')) || 4) / 8, 0.75), 6);
  const line = /^(double|dotted|dashed)/.exec(kind)?.[0] ?? 'solid';
  return `${line === 'double' ? Math.max(width, 2.25) : width}pt ${line} ${colourOf(attributeOf(side, 'color')) || '#404040'}`;
}

/** The borders of one cell, or the outer ones of a table. */
function bordersOf(borders: Element | undefined): Look {
  const sides = Array.from(borders?.children ?? []).filter(({ localName }) => Object.hasOwn(SIDES, localName));
  return Object.fromEntries(
    sides.map((side) => [`border${SIDES[side.localName as keyof typeof SIDES]}`, borderOf(side)]),
  );
}

export class WordTableLook {
  readonly table: Look;
  /** Holds for each paragraph in the table. */
  readonly paragraph: Look;
  readonly #inner: Look[];
  readonly #parts = new Map<string, Look>();
  readonly #chosen: number;

  constructor(properties: Element | undefined, styles: WordStyles) {
    const chain = styles.chain(propertyOf(properties, 'tblStyle') ?? styles.standardTable);
    const borders = [...chain.map((style) => childOf(style, 'tblPr')), properties].map((entry) =>
      childOf(entry, 'tblBorders'),
    );
    const inner = (name: string) => borders.map((entry) => childOf(entry, name)).findLast(Boolean);
    this.#inner = [{ borderTop: borderOf(inner('insideH')) }, { borderLeft: borderOf(inner('insideV')) }];
    this.paragraph = Object.assign({}, ...chain.map((style) => paragraphLook(childOf(style, 'pPr'))));
    this.#chosen = Number.parseInt(propertyOf(properties, 'tblLook') ?? '04A0', 16);
    for (const part of chain.flatMap((style) => Array.from(style.children))) {
      if (part.localName !== 'tblStylePr') continue;
      const type = attributeOf(part, 'type') ?? '';
      const look = { ...runLook(childOf(part, 'rPr')), ...cellLook(childOf(part, 'tcPr')) };
      this.#parts.set(type, { ...this.#parts.get(type), ...look });
    }
    const width = childOf(properties, 'tblW');
    this.table = {
      ...Object.assign({}, ...borders.map(bordersOf)),
      ...(attributeOf(width, 'type') === 'pct' && { width: percentage(attributeOf(width, 'w')) }),
      ...(propertyOf(properties, 'jc') === 'center' && { marginLeft: 'auto', marginRight: 'auto' }),
    };
  }

  cell(properties: Element | undefined, row: number, column: number): Look {
    const hasHeader = Boolean(this.#chosen & HEADER_ROW);
    const isBand = !(this.#chosen & NO_BANDS) && (row - Number(hasHeader)) % 2 === 0;
    return {
      ...(row > 0 && this.#inner[0]),
      ...(column > 0 && this.#inner[1]),
      ...(isBand && this.#parts.get('band1Horz')),
      ...(column === 0 && this.#chosen & FIRST_COLUMN && this.#parts.get('firstCol')),
      ...(row === 0 && hasHeader && this.#parts.get('firstRow')),
      ...cellLook(properties),
    };
  }
}

/** Cells stand at the top unless they say otherwise. */
const cellLook = (properties: Element | undefined): Look => ({
  ...paragraphLook(properties),
  ...bordersOf(childOf(properties, 'tcBorders')),
  verticalAlign: { center: 'middle', bottom: 'bottom' }[propertyOf(properties, 'vAlign') ?? ''] ?? 'top',
});

/** "100%", or in fiftieths: "5000". */
const percentage = (share = '') => (share.endsWith('%') ? share : `${Number(share) / 50}%`);
