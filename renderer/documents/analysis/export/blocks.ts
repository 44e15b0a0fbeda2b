/*
 * Turns the rendered document into the blocks of a Word file. blocksOf is the entry: it chooses a
 * converter by the kind of element and calls itself for containers, list items and table cells,
 * while piecesIn and pieceOf call each other for what stands within a line. Looks come from
 * computed styles, and column widths and room for pictures from the layout, so the document must
 * be on the page. One Reading goes through all calls, supplying pictures and tables and counting
 * what is missing.
 */
import type { ExportSnapshot } from '../../../dashboard/table/export/snapshot';
import type { WordBlock, WordCell, WordLook, WordParagraph, WordPicture, WordPiece } from '../../../platform/wordFile';
import { LIST_STEP } from '../../../platform/wordFile';
import { originalAddress, serverAddress } from '../../../shell/core/serverAddress';
import { displayText } from '../../../widgets/base/texts';
import { STATUS } from '../components/status';
import { CHECK_LIST } from '../schema';
import { alignmentOf, groundOf, layoutOf, lookOf, toPaperColour, toTwips } from './looks';
import { readPicture } from './pictures';
import { tableBlocks } from './tables';

export interface Reading {
  /** The picture of a component that is ready. */
  capture(component: HTMLElement): Promise<WordPicture | undefined>;
  /** The table that a component shows. */
  tableOf?(component: HTMLElement): ExportSnapshot | undefined;
  /** How many figures, charts and pictures could not be had. */
  missing: number;
}

const QUIET: WordLook = { italics: true, color: '888888' };
/**
 * In twips, of which 1440 make an inch, so this is a quarter of an inch.
 */
const QUOTE_INDENT = 360;
const LEAST_ROOM = 20;
/**
 * An element with one of these as a direct child is treated as a container; without one it becomes
 * a single paragraph.
 */
const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, figcaption, pre, ul, ol, table, hr, blockquote, div, figure, section';

const quiet = (text: string): WordPiece => ({ type: 'text', text, look: QUIET });

/** Line breaks in a text are lines on the screen, too. */
const piecesOfText = (text: string, look: WordLook): WordPiece[] =>
  text
    .split('\n')
    .flatMap((line, place): WordPiece[] => [
      ...(place > 0 ? [{ type: 'break' } as const] : []),
      ...(line ? [{ type: 'text', text: line, look } as const] : []),
    ]);

/** What stands in a line. */
async function piecesIn(element: Element, reading: Reading, around?: WordLook): Promise<WordPiece[]> {
  // CSS doesn't inherit backgrounds or raised positions, so the look around is handed down: a bold
  // letter within a yellow span stays yellow.
  const look = lookOf(element, around);
  const pieces: WordPiece[] = [];
  for (const node of element.childNodes) {
    if (node instanceof Text) pieces.push(...piecesOfText(node.data, look));
    else if (node instanceof HTMLElement) pieces.push(...(await pieceOf(node, reading, look)));
  }
  return pieces;
}

async function pieceOf(element: HTMLElement, reading: Reading, look: WordLook): Promise<WordPiece[]> {
  const { docField, docFieldStatus } = element.dataset;
  if (docField !== undefined) {
    // Only its first text is the value: a button may follow.
    const text = element.firstChild?.textContent ?? '';
    // A field with any status counts as missing, and its text goes into brackets: 金额 becomes [金额].
    if (docFieldStatus === undefined) return [{ type: 'text', text, look: lookOf(element, look) }];
    reading.missing++;
    return [quiet(`[${text}]`)];
  }
  // The editor ends empty lines with a break of its own, and puts marks beside what can't be edited.
  if (/ProseMirror-(separator|trailingBreak)/.test(element.className)) return [];
  if (element instanceof HTMLBRElement) return [{ type: 'break' }];
  if (element instanceof HTMLImageElement) {
    // A picture that can't be read leaves its alternative text in brackets, so a reader of the
    // file sees the gap.
    const picture = await readPicture(element, roomFor(element));
    if (picture) return [{ type: 'picture', picture }];
    reading.missing++;
    return [quiet(element.alt ? `[${element.alt}]` : displayText('[图片无法导出]'))];
  }
  // Other inline elements leave no piece of their own; their content joins the line with the look
  // they gave it.
  const pieces = await piecesIn(element, reading, look);
  return element instanceof HTMLAnchorElement ? linkTo(element.getAttribute('href') ?? '', pieces) : pieces;
}

/** Places in the document have no address, and one that is none would make the file unreadable. */
function linkTo(address: string, pieces: WordPiece[]): WordPiece[] {
  const target = address.startsWith('#') ? '' : originalAddress(serverAddress(address));
  return URL.canParse(target) ? [{ type: 'link', address: new URL(target).href, pieces }] : pieces;
}

/** How wide a picture may be: within its cell, or the text. */
function roomFor(element: Element): number {
  // Needs a cell or the document around the element. clientWidth includes the padding, so that is
  // taken off: 300 pixels with 8 on either side leave 284.
  const room = element.closest('td, th, .yqt-document')!;
  const { paddingLeft, paddingRight } = getComputedStyle(room);
  return room.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
}

/**
 * What a block takes over from the list or quote around it. It is empty at the top and starts
 * empty again in each table cell.
 */
interface Place {
  list?: WordParagraph['list'];
  /** Before the first line of a thing to check off. */
  mark?: string;
  /** Of what stands in a list without a mark of its own. */
  inset?: number;
  isQuote?: boolean;
}

async function paragraphOf(element: Element, reading: Reading, place: Place): Promise<WordParagraph> {
  const { list, mark, inset = 0, isQuote } = place;
  const pieces = await piecesIn(element, reading);
  // A line with a picture has to be able to grow, so layoutOf is told of one. The indent is split
  // off because a list item must not carry it.
  const { indent, ...layout } = layoutOf(
    element,
    pieces.some(({ type }) => type === 'picture'),
  );
  const heading = /^h([1-6])$/i.exec(element.localName)?.[1];
  const background = groundOf(element);
  // The box of a checked item isn't struck through, though its text may be. A quote has a least
  // indent: with 100 twips of its own it gets max(360, 100) = 360, and with 500 it keeps 500.
  return {
    ...layout,
    ...(background && { background }),
    type: 'paragraph',
    pieces: mark ? [{ type: 'text', text: mark, look: { ...lookOf(element), strike: false } }, ...pieces] : pieces,
    ...(heading && { heading: Number(heading) }),
    ...(isQuote && { isQuote }),
    // Lists have indents of their own.
    ...(list
      ? { list }
      : { indent: { ...indent, left: Math.max(isQuote ? QUOTE_INDENT : 0, (indent?.left ?? 0) + inset) } }),
  };
}

/**
 * Counts on through all exports, so that no two lists, nested ones included, share a key.
 */
let lists = 0;

async function listOf(
  element: HTMLUListElement | HTMLOListElement,
  reading: Reading,
  level: number,
): Promise<WordBlock[]> {
  const isChecklist = element.classList.contains(CHECK_LIST);
  const isCounted = element instanceof HTMLOListElement;
  const list = {
    kind: isCounted ? 'number' : 'bullet',
    level,
    key: ++lists,
    start: isCounted ? element.start : 1,
  } as const;
  const blocks: WordBlock[] = [];
  for (const item of element.children as HTMLCollectionOf<HTMLElement>) {
    const mark = isChecklist ? (item.dataset.checked === 'true' ? '☑ ' : '☐ ') : undefined;
    // Takes elements alone, so the text of an item has to stand in a block such as a paragraph. In
    // an empty item first is undefined and gets skipped below.
    const [first, ...others] = [...item.children];
    for (const part of [first, ...others]) {
      if (!part) continue;
      // The first part of an item carries the bullet or number, and later parts are indented to
      // stand under it: at level 1 by two steps. Check lists aren't lists to Word; their box is
      // text at the start of an indented paragraph.
      const place =
        part === first && !isChecklist ? { list } : { inset: LIST_STEP * (level + 1), ...(part === first && { mark }) };
      blocks.push(...(await blocksOf(part, reading, place, level + 1)));
    }
  }
  return blocks;
}

async function tableOf(table: HTMLTableElement, reading: Reading): Promise<WordBlock[]> {
  const rows = [...table.rows].filter(({ cells }) => cells.length > 0);
  if (rows.length === 0) return [];
  // With merged cells a single row may lack some column borders, so the edges of all cells are
  // gathered from the screen.
  const edges = rows.flatMap(({ cells }) =>
    [...cells].flatMap((cell) => {
      const { left, right } = cell.getBoundingClientRect();
      return [Math.round(left), Math.round(right)];
    }),
  );
  // Sorted as numbers, since the default sort compares text. Edges a pixel apart count as one: 0,
  // 120, 121, 300 become 0, 120, 300.
  const sides = [...new Set(edges)]
    .sort((one, other) => one - other)
    .filter((side, place, all) => place === 0 || side - all[place - 1]! > 1);
  const written: WordCell[][] = [];
  for (const [place, row] of rows.entries()) {
    const cells: WordCell[] = [];
    for (const cell of row.cells) {
      const blocks: WordBlock[] = [];
      for (const child of cell.children) blocks.push(...(await blocksOf(child, reading)));
      // A cell ends with a paragraph, whatever stands in it.
      if (blocks.at(-1)?.type !== 'paragraph') blocks.push({ type: 'paragraph', pieces: [] });
      // A span must not reach past the last row: in the last of three rows, a rowSpan of 2 becomes
      // min(2, 3 - 2) = 1.
      cells.push({
        blocks,
        columns: cell.colSpan,
        rows: Math.min(cell.rowSpan, rows.length - place),
        isHead: cell.localName === 'th',
        background: toPaperColour(getComputedStyle(cell).backgroundColor),
      });
    }
    written.push(cells);
  }
  // Each width is an edge less the one before it: 0, 120, 300 give columns of 120 and 180 pixels,
  // which are 1800 and 2700 twips.
  const columns = sides.slice(1).map((side, place) => toTwips(side - sides[place]!));
  // Tables have no room around them there, and two of them in a row would become one.
  const room = toTwips(Number.parseFloat(getComputedStyle(table).marginBottom)) || LEAST_ROOM;
  // The exact line height makes the empty paragraph as high as the table's margin. With no margin
  // it still gets 20 twips, since the paragraph is needed.
  return [
    { type: 'table', columns, rows: written },
    { type: 'paragraph', pieces: [], spacing: { before: 0, after: 0, line: room, isExact: true } },
  ];
}

const TITLE = { before: 240, after: 0, line: 540, isExact: true };

async function componentOf(component: HTMLElement, reading: Reading): Promise<WordBlock[]> {
  // The title element has to exist even when the title is hidden; a hidden one counts as empty
  // text.
  const title = component.querySelector<HTMLElement>('[data-component-title]')!;
  const text = component.dataset.titleHidden === 'true' ? '' : (title.textContent ?? '').trim();
  const table = reading.tableOf?.(component);
  // A picture is asked for when there is no table, so a component ends up as one or the other.
  const picture = table ? undefined : await reading.capture(component);
  const status = component.querySelector(`[${STATUS}]`)?.getAttribute(STATUS);
  // An empty component has been read correctly and has nothing to show, so it isn't counted.
  if (!table && !picture && status !== 'empty') reading.missing++;
  // With a title, the space above belongs to the title's paragraph, so the figure adds none and
  // stays close to it.
  const spacing = { before: text ? 0 : 240, after: 240 };
  const name = text || displayText('图表');
  const blocks: WordBlock[] = text
    ? [
        {
          type: 'paragraph',
          pieces: [{ type: 'text', text, look: lookOf(title) }],
          alignment: alignmentOf(title),
          spacing: TITLE,
        },
      ]
    : [];
  if (table) return [...blocks, ...tableBlocks(table, toTwips(roomFor(component)))];
  const own: WordPiece = picture
    ? { type: 'picture', picture: { ...picture, alt: name } }
    : quiet(status === 'empty' ? displayText('[图表暂无可用数据]') : `[${name}]`);
  return [...blocks, { type: 'paragraph', pieces: [own], spacing, ...(picture && { alignment: 'center' }) }];
}

/** A group stands apart from its neighbours, and so do its first and its last line. */
function standingApart(blocks: WordBlock[], group: Element): WordBlock[] {
  const { marginTop, marginBottom } = getComputedStyle(group);
  // Changes the block in place. The larger space wins and they aren't added up, as margins
  // collapse on the screen: 120 and 180 give 180. A table at either end has no such spacing and is
  // left alone.
  const widen = (block: WordBlock | undefined, side: 'before' | 'after', margin: string) => {
    if (block?.type !== 'paragraph') return;
    const own = block.spacing?.[side] ?? 0;
    block.spacing = { ...block.spacing, [side]: Math.max(own, toTwips(Number.parseFloat(margin))) };
  };
  widen(blocks[0], 'before', marginTop);
  widen(blocks.at(-1), 'after', marginBottom);
  return blocks;
}

/** A part of the document as the file has it. */
export async function blocksOf(element: Element, reading: Reading, place: Place = {}, level = 0): Promise<WordBlock[]> {
  if (element instanceof HTMLTableElement) return tableOf(element, reading);
  if (element instanceof HTMLUListElement || element instanceof HTMLOListElement)
    return standingApart(await listOf(element, reading, level), element);
  if (element instanceof HTMLHRElement)
    return [{ type: 'paragraph', pieces: [], hasRule: true, spacing: { after: 240 } }];
  if (!(element instanceof HTMLElement)) return [];
  // Components and attachments come before the test for containers, or their inner markup would be
  // written out as ordinary text.
  if (element.dataset.docComponent !== undefined) return componentOf(element, reading);
  if (element.dataset.docAttachment !== undefined) return [attachmentOf(element)];
  if (!element.querySelector(`:scope > :is(${BLOCKS})`)) return [await paragraphOf(element, reading, place)];
  const blocks: WordBlock[] = [];
  // The quote is passed on to all that stands in it. The level stays, as a container doesn't nest
  // a list any deeper.
  const within = element.localName === 'blockquote' ? { ...place, isQuote: true } : place;
  for (const child of element.children) blocks.push(...(await blocksOf(child, reading, within, level)));
  return standingApart(blocks, element);
}

/**
 * The text is underlined whether or not the address can be used; linkTo decides if it becomes a
 * link.
 */
function attachmentOf(element: HTMLElement): WordParagraph {
  const text = element.textContent ?? '';
  const look = { ...lookOf(element.firstElementChild ?? element), underline: true };
  return {
    type: 'paragraph',
    pieces: linkTo(element.dataset.address ?? '', [{ type: 'text', text, look }]),
    spacing: { after: 180 },
  };
}
