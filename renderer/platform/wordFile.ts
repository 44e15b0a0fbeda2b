/*
 * Turns plain records of blocks into a .docx Blob by way of the docx library. Each block becomes a
 * paragraph or a table, and the cells of a table hold blocks again, so tables may nest; the pieces
 * of a paragraph become runs, links and pictures. On the way the paragraphs gather the start
 * numbers of their lists in a shared set, from which the numbering of the document is built at the
 * end. So the blocks have to be converted before the document is put together.
 */
import type { ParagraphChild, Table } from 'docx';

/*
 * Files for word processors, from records of their own. Lengths are twips, of which 1440 are an inch; sizes of letters are half
 * points; colours have six hexadecimal digits.
 */

export interface WordLook {
  bold?: boolean;
  italics?: boolean;
  underline?: boolean;
  strike?: boolean;
  /**
   * Becomes the option `superScript` or `subScript`, so both values have to stay the beginnings of
   * these names.
   */
  raised?: 'super' | 'sub';
  color?: string;
  /** The ground behind the letters. */
  background?: string;
  /**
   * 24 gives letters of 12 points.
   */
  size?: number;
}

export interface WordPicture {
  bytes: Uint8Array;
  type: 'png' | 'jpg' | 'gif' | 'bmp';
  /** In pixels. */
  width: number;
  height: number;
  alt: string;
}

export type WordPiece =
  | { type: 'text'; text: string; look: WordLook }
  | { type: 'break' }
  | { type: 'picture'; picture: WordPicture }
  | { type: 'link'; address: string; pieces: WordPiece[] };

export interface WordParagraph {
  type: 'paragraph';
  pieces: WordPiece[];
  /** 1 to 6. */
  heading?: number;
  alignment?: 'left' | 'center' | 'right' | 'justify';
  indent?: { left?: number; right?: number; firstLine?: number; hanging?: number };
  /**
   * `line` is the least height of a line, which grows with its content, unless `isExact` holds it.
   */
  spacing?: { before?: number; after?: number; line?: number; isExact?: boolean };
  /** Lists that are counted begin anew with each `key`. */
  list?: { kind: 'bullet' | 'number'; level: number; key: number; start: number };
  isQuote?: boolean;
  /** Ends with a line from side to side. */
  hasRule?: boolean;
  background?: string;
}

export interface WordCell {
  blocks: WordBlock[];
  /**
   * How many columns of the table the cell covers, as `rows` does for rows.
   */
  columns: number;
  rows: number;
  isHead: boolean;
  background?: string;
}

export interface WordTable {
  type: 'table';
  /** Their widths. */
  columns: number[];
  rows: WordCell[][];
}

export type WordBlock = WordParagraph | WordTable;

export interface WordPage {
  size: { width: number; height: number };
  margin: { top: number; right: number; bottom: number; left: number };
}

/** What word processors tell of a file. */
export interface WordFacts {
  title: string;
  creator: string;
}

const FONT = 'Microsoft YaHei';
const QUOTE = 'IntenseQuote';
/** How much further in each level of a list stands. */
export const LIST_STEP = 420;
/**
 * Levels 0 to 8. A list that is nested deeper stays at level 8.
 */
const LEVELS = Array.from({ length: 9 }, (_, level) => level);
const ALIGNMENTS = { left: 'left', center: 'center', right: 'right', justify: 'both' } as const;
const HEAD = 'EAF2F8';
const LINE = { style: 'single', size: 1, color: 'D9E2EC' } as const;

/** Without the characters that make a whole file unreadable: some databases have them in their texts. */
const readable = (text: string): string =>
  text.replace(/[^\t\n\r\u{20}-\u{d7ff}\u{e000}-\u{fffd}\u{10000}-\u{10ffff}]/gu, '');

/** The file, whose parts load with the first one. */
export async function writeWordFile(
  blocks: readonly WordBlock[],
  page: WordPage,
  { title, creator }: WordFacts,
): Promise<Blob> {
  // The import at the top is of types alone and leaves no code behind, so the library is fetched
  // only here.
  const word = await import('docx');
  // Without a fill this is `false`, which spreads into nothing.
  const ground = (fill: string | undefined) => fill !== undefined && { shading: { type: 'clear', fill } as const };
  // An empty `underline` object already underlines, so the key has to be absent from letters
  // without a line. `raised` and `background` are taken out of the look because docx has other
  // names for them.
  const run = ({ underline, raised, background, ...look }: WordLook) => ({
    ...{ font: FONT, ...look, ...ground(background) },
    ...(underline && { underline: {} }),
    ...(raised && { [`${raised}Script`]: true }),
  });

  // Calls itself for the pieces of a link. After the three checks only a picture is left.
  const piece = (own: WordPiece): ParagraphChild => {
    if (own.type === 'break') return new word.TextRun({ break: 1 });
    if (own.type === 'text') return new word.TextRun({ text: readable(own.text), ...run(own.look) });
    if (own.type === 'link') return new word.ExternalHyperlink({ link: own.address, children: own.pieces.map(piece) });
    const { bytes: data, type, width, height } = own.picture;
    const alt = readable(own.picture.alt);
    const altText = { title: alt, description: alt, name: alt };
    return new word.ImageRun({ type, data, transformation: { width, height }, altText });
  };

  // Start numbers of lists, each of which gets a numbering of its own below. A bullet list adds
  // its start too, which at most defines a numbering that no paragraph refers to.
  const starts = new Set<number>([1]);
  const paragraph = (own: WordParagraph) => {
    const { pieces, heading, alignment, spacing: { isExact, ...spacing } = {}, list, isQuote, hasRule, indent } = own;
    if (list) starts.add(list.start);
    // Paragraphs with the same reference and `instance` count on; another key begins anew. A list
    // that starts at 5 refers to `number5`, which exists below because 5 has just been added to
    // `starts`.
    return new word.Paragraph({
      children: pieces.map(piece),
      spacing: { ...spacing, ...(spacing.line && { lineRule: isExact ? 'exact' : 'atLeast' }) },
      indent,
      ...ground(own.background),
      ...(heading && { heading: `Heading${heading as 1}` }),
      ...(alignment && { alignment: ALIGNMENTS[alignment] }),
      ...(isQuote && { style: QUOTE }),
      ...(hasRule && { border: { bottom: { ...LINE, size: 6, space: 1 } } }),
      ...(list && {
        numbering: {
          reference: list.kind === 'bullet' ? list.kind : `${list.kind}${list.start}`,
          level: Math.min(list.level, LEVELS.length - 1),
          instance: list.key,
        },
      }),
    });
  };

  // The fixed layout keeps the given widths whatever the cells contain. `block` is declared
  // further down, which works because no table is built before that line has run. A cell's own
  // background wins over the ground of head cells.
  const table = ({ columns, rows }: WordTable): Table =>
    new word.Table({
      width: { size: 100, type: 'pct' },
      layout: 'fixed',
      columnWidths: columns,
      borders: { top: LINE, bottom: LINE, left: LINE, right: LINE, insideHorizontal: LINE, insideVertical: LINE },
      rows: rows.map(
        (cells) =>
          new word.TableRow({
            children: cells.map(
              (cell) =>
                new word.TableCell({
                  children: cell.blocks.map(block),
                  columnSpan: cell.columns,
                  rowSpan: cell.rows,
                  verticalAlign: 'top',
                  ...ground(cell.background ?? (cell.isHead ? HEAD : undefined)),
                }),
            ),
          }),
      ),
    });

  const block = (own: WordBlock) => (own.type === 'table' ? table(own) : paragraph(own));
  // This fills `starts`, so it must run before the numbering is made from that set.
  const children = blocks.map(block);

  // Only the outermost level begins at `start`, deeper ones at 1. Each level stands one step
  // further in: level 2 has its text at 1260 twips and its mark one step before, at 840. In the
  // texts of numbers, `%3.` stands for the count of the third level, and bullets repeat after
  // three levels.
  const level = (format: 'bullet' | 'decimal', text: (level: number) => string, start = 1) =>
    LEVELS.map((place) => ({
      ...{ level: place, format, text: text(place), start: place === 0 ? start : 1 },
      style: { paragraph: { indent: { left: LIST_STEP * (place + 1), hanging: LIST_STEP } } },
    }));
  // The id of the quote style and the references of the numberings have to match what the
  // paragraphs name, as they are tied by these strings alone.
  const file = new word.Document({
    ...{ title: readable(title), creator: readable(creator), lastModifiedBy: readable(creator) },
    styles: {
      default: { document: { run: { font: FONT } } },
      paragraphStyles: [
        {
          ...{ id: QUOTE, name: 'Intense Quote', basedOn: 'Normal', quickFormat: true },
          paragraph: { border: { left: { style: 'single', size: 18, color: 'C9D2DE', space: 8 } } },
        },
      ],
    },
    numbering: {
      config: [
        { reference: 'bullet', levels: level('bullet', (place) => '•◦▪'[place % 3]!) },
        ...[...starts].map((start) => ({
          reference: `number${start}`,
          levels: level('decimal', (place) => `%${place + 1}.`, start),
        })),
      ],
    },
    sections: [{ properties: { page }, children }],
  });
  return word.Packer.toBlob(file);
}
