/**
 * Draws a word-processor file as elements of the page: texts as texts, styles as properties, so that nothing in the file can
 * run or reach beyond its place. Headers, footers and comments are left out.
 */
import type { OfficePart } from './officeFile';
import { WordNumbering } from './wordNumbering';
import {
  attributeOf,
  childOf,
  type Look,
  outlineLevel,
  paragraphLook,
  propertyOf,
  runLook,
  WordStyles,
} from './wordStyles';

/** More than a page can lay out in a moment is left out. */
const MOST_BLOCKS = 4000;
const PICTURE_UNITS_PER_POINT = 12_700;

interface WordPage {
  blocks: Node[];
  /** Paragraphs and tables at the end that are left out. */
  hiddenBlocks: number;
}

/** `pictureAt` gives the address of a picture by its path in the file. */
export function drawWordPage(document: OfficePart, pictureAt: (path: string) => string | undefined): WordPage {
  const body = childOf(document.root, 'body');
  if (!body) throw new Error('The file holds no text');
  return new WordPageWriter(document, pictureAt).write(Array.from(body.children));
}

const make = <Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  look: Look = {},
  children: Iterable<Node | string> = [],
) => {
  const element = document.createElement(name);
  Object.assign(element.style, look);
  element.append(...children);
  return element;
};

const all = (element: Element, name: string) => Array.from(element.getElementsByTagNameNS('*', name));

class WordPageWriter {
  readonly #styles: WordStyles;
  readonly #numbering: WordNumbering;
  readonly #notes: Node[] = [];

  constructor(
    private readonly part: OfficePart,
    private readonly pictureAt: (path: string) => string | undefined,
  ) {
    this.#styles = new WordStyles(part.part('styles')?.root);
    this.#numbering = new WordNumbering(part.part('numbering')?.root);
  }

  write(content: Element[]): WordPage {
    const text = make('div', this.#styles.base, content.slice(0, MOST_BLOCKS).flatMap(this.#block));
    return { blocks: [text, ...this.#notes], hiddenBlocks: Math.max(0, content.length - MOST_BLOCKS) };
  }

  readonly #block = (element: Element): Node[] => {
    switch (element.localName) {
      case 'p':
        return [this.#paragraph(element)];
      case 'tbl':
        return [this.#table(element)];
      case 'sdt':
      case 'sdtContent':
      case 'ins':
      case 'customXml':
        return Array.from(element.children).flatMap(this.#block);
      default:
        return [];
    }
  };

  #paragraph(element: Element): HTMLElement {
    const own = childOf(element, 'pPr');
    const style = this.#styles.paragraph(propertyOf(own, 'pStyle'));
    const level = outlineLevel(own) ?? style.level ?? 9;
    const item = this.#numbering.next(childOf(own, 'numPr') ?? style.numbering);
    const look = { ...style.look, ...item?.look, ...paragraphLook(own) };
    const paragraph = make(level < 9 ? (`h${Math.min(level + 1, 6)}` as 'h1') : 'p', look);
    if (item?.mark) {
      const mark = paragraph.appendChild(make('span', {}, [item.mark]));
      mark.className = 'chat-sdk-word-mark';
      if (look.textIndent?.startsWith('-')) mark.style.minWidth = look.textIndent.slice(1);
    }
    paragraph.append(...this.#inline(element));
    if (!paragraph.hasChildNodes()) paragraph.append(make('br'));
    return paragraph;
  }

  #inline(parent: Element): Node[] {
    return Array.from(parent.children).flatMap((element): Node[] => {
      switch (element.localName) {
        case 'r':
          return this.#run(element);
        case 'hyperlink':
          return [this.#link(element)];
        case 'bookmarkStart': {
          const place = make('span');
          place.id = `user-content-${attributeOf(element, 'name')}`; // never an id of the client's own
          return [place];
        }
        case 'oMath':
        case 'oMathPara':
          return [
            new Text(
              all(element, 't')
                .map((text) => text.textContent)
                .join(''),
            ),
          ];
        case 'ins':
        case 'moveTo':
        case 'smartTag':
        case 'fldSimple':
        case 'sdt':
        case 'sdtContent':
          return this.#inline(element);
        default:
          return [];
      }
    });
  }

  #link(element: Element): HTMLElement {
    const link = make('a', {}, this.#inline(element));
    const target = this.part.target(element.getAttribute('r:id')) ?? `#${attributeOf(element, 'anchor')}`;
    if (/^(https?:|mailto:|#)/i.test(target)) link.setAttribute('href', target);
    return link;
  }

  #run(element: Element): Node[] {
    const properties = childOf(element, 'rPr');
    const look = { ...this.#styles.run(propertyOf(properties, 'rStyle')), ...runLook(properties) };
    const content = Array.from(element.children).flatMap(this.#runContent);
    return content.length && Object.keys(look).length ? [make('span', look, content)] : content;
  }

  readonly #runContent = (element: Element): Node[] => {
    switch (element.localName) {
      case 't':
        return [new Text(element.textContent)];
      case 'tab':
        return [new Text('\t')];
      case 'noBreakHyphen':
        return [new Text('\u2011')];
      case 'cr':
        return [make('br')];
      case 'br':
        return attributeOf(element, 'type') ? [] : [make('br')]; // a new page or column shows as none
      case 'AlternateContent':
        return Array.from(childOf(element, 'Choice')?.children ?? []).flatMap(this.#runContent);
      case 'drawing':
      case 'pict':
      case 'object':
        return this.#drawing(element);
      case 'footnoteReference':
        return this.#note('footnotes', element);
      case 'endnoteReference':
        return this.#note('endnotes', element);
      default:
        return [];
    }
  };

  /** Pictures, and boxes of text. */
  #drawing(element: Element): Node[] {
    const [box] = all(element, 'txbxContent');
    if (box) return [make('div', {}, Array.from(box.children).flatMap(this.#block))];
    const [size] = all(element, 'extent');
    const width = Number(size?.getAttribute('cx')) / PICTURE_UNITS_PER_POINT;
    const ids = [
      ...all(element, 'blip').map((picture) => picture.getAttribute('r:embed')),
      ...all(element, 'imagedata').map((picture) => picture.getAttribute('r:id')),
    ];
    return ids.flatMap((id) => {
      const address = this.pictureAt(this.part.target(id) ?? '');
      if (!address) return [];
      const picture = make('img', width ? { width: `${width}pt` } : {});
      picture.src = address;
      picture.alt = all(element, 'docPr')[0]?.getAttribute('descr') ?? '';
      return picture;
    });
  }

  /** A number in the text, and the note itself at the end. */
  #note(kind: 'footnotes' | 'endnotes', reference: Element): Node[] {
    const notes = Array.from(this.part.part(kind)?.root?.children ?? []);
    const note = notes.find((entry) => attributeOf(entry, 'id') === attributeOf(reference, 'id'));
    const number = String(this.#notes.length + 1);
    const text = make('div', {}, [make('sup', {}, [number])]);
    text.className = 'chat-sdk-word-note';
    this.#notes.push(text);
    text.append(...Array.from(note?.children ?? []).flatMap(this.#block));
    return [new Text(number)];
  }

  #table(element: Element): HTMLElement {
    const table = make('table');
    const properties = childOf(element, 'tblPr');
    const styles = this.#styles.chain(propertyOf(properties, 'tblStyle')).map((style) => childOf(style, 'tblPr'));
    const borders = [...styles, properties].map((entry) => childOf(entry, 'tblBorders')).findLast(Boolean);
    const hasLines = Array.from(borders?.children ?? []).some(
      (side) => !['none', 'nil'].includes(attributeOf(side) ?? ''),
    );
    if (hasLines) table.className = 'lined';
    const width = childOf(properties, 'tblW');
    if (attributeOf(width, 'type') === 'pct') table.style.width = percentage(attributeOf(width, 'w'));
    const columns = Array.from(childOf(element, 'tblGrid')?.children ?? []);
    const group = columns.map((column) => make('col', { width: `${Number(attributeOf(column, 'w')) / 20}pt` }));
    table.append(make('colgroup', {}, group));

    /** The cell above in each column, as far as it goes on. */
    const above: (HTMLTableCellElement | undefined)[] = [];
    for (const row of rowsOf(element)) {
      const line = table.insertRow();
      let column = Number(propertyOf(childOf(row, 'trPr'), 'gridBefore') ?? 0);
      for (const cell of Array.from(row.children).filter(({ localName }) => localName === 'tc')) {
        const own = childOf(cell, 'tcPr');
        const span = Number(propertyOf(own, 'gridSpan') ?? 1);
        const merge = childOf(own, 'vMerge');
        const upper = above[column];
        if (merge && attributeOf(merge) !== 'restart' && upper) {
          upper.rowSpan += 1;
        } else {
          const look = { ...paragraphLook(own), verticalAlign: propertyOf(own, 'vAlign') ?? 'top' };
          const drawn = make('td', look, Array.from(cell.children).flatMap(this.#block));
          drawn.colSpan = span;
          line.append(drawn);
          above[column] = merge && drawn;
        }
        column += span;
      }
    }
    return table;
  }
}

/** "100%", or in fiftieths: "5000". */
const percentage = (share = '') => (share.endsWith('%') ? share : `${Number(share) / 50}%`);

const rowsOf = (element: Element): Element[] =>
  Array.from(element.children).flatMap((child) => {
    if (child.localName === 'tr') return child;
    return ['sdt', 'sdtContent', 'ins'].includes(child.localName) ? rowsOf(child) : [];
  });
