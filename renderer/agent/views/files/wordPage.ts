/**
 * Draws a word-processor file as elements of the page: texts as texts, styles as properties, so that nothing in the file can
 * run or reach beyond its place. Headers, footers and comments are left out.
 */
import type { OfficePart } from './officeFile';
import { drawFormula } from './wordMath';
import { WordNumbering } from './wordNumbering';
import {
  attributeOf,
  childOf,
  isOn,
  type Look,
  outlineLevel,
  paragraphLook,
  propertyOf,
  runLook,
  WordStyles,
} from './wordStyles';
import { symbolOf } from './wordSymbols';
import { WordTableLook } from './wordTable';

/**
 * A cx of 1270000 thus comes out as 100pt.
 */
const PICTURE_UNITS_PER_POINT = 12_700;
/** Elements inside each other: the browser can't lay out any number of them. */
const DEEPEST = 60;

/**
 * The look goes on as style properties and strings join as text nodes, so neither is read as
 * markup. Appending a node that already stands elsewhere moves it.
 */
const make = <Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  look: Look = {},
  children: Iterable<Node | string> = [],
) => {
  const element = document.createElement(name);
  Object.assign(element.style, look);
  for (const child of children) element.append(child);
  return element;
};

const all = (element: Element, name: string) => Array.from(element.getElementsByTagNameNS('*', name));

interface Drawing {
  /** The address of a picture by its path in the file. */
  pictureAt(path: string): string | undefined;
  /** Stands in place of charts and pictures that the browser can't show. */
  missingPicture: string;
}

/**
 * Works by recursion: #blocks takes paragraphs and tables, #inline what stands in a line,
 * #runContent what stands in a run. The notes and the numbering object live as long as the page,
 * so all pieces of one file need the same WordPage and must be drawn in their order.
 */
export class WordPage {
  /** The notes of what was drawn so far. */
  readonly notes: HTMLElement[] = [];
  readonly #styles: WordStyles;
  readonly #numbering: WordNumbering;
  readonly #noteTexts = new Map<string, { part?: OfficePart; entries: Map<string | undefined, Element> }>();
  /** The part whose text is drawn: the document, or its notes. */
  #part: OfficePart;
  #depth = 0;
  #tableParagraph: Look = {};
  /** The fields that are open in a paragraph: what they do, then what they show. */
  #fields: { code: string; link?: HTMLElement }[] = [];

  constructor(
    private readonly document: OfficePart,
    private readonly drawing: Drawing,
  ) {
    this.#part = document;
    this.#styles = new WordStyles(document.part('styles')?.root);
    this.#numbering = new WordNumbering(document.part('numbering')?.root);
  }

  /** Draws the next piece of the text. */
  draw(root: Element): HTMLElement {
    const body = childOf(root, 'body');
    if (!body) throw new Error('The file holds no text');
    return make('div', this.#styles.base, this.#blocks(body));
  }

  #blocks(parent: Element | undefined): Node[] {
    // Deeper content is left out: with the counter at 61 a call returns nothing. The counter goes
    // up before the children and down after them, so that neighbours start from the same depth.
    if (!parent || this.#depth > DEEPEST) return [];
    this.#depth += 1;
    const blocks = Array.from(parent.children).flatMap((element): Node[] => {
      switch (element.localName) {
        case 'p':
          return [this.#paragraph(element)];
        case 'tbl':
          return [this.#table(element)];
        // Wrappers add no element of their own; their children are drawn as if they stood here.
        // Whatever this switch doesn't name, such as a deleted stretch, is dropped.
        case 'sdt':
        case 'sdtContent':
        case 'ins':
        case 'customXml':
          return this.#blocks(element);
        default:
          return [];
      }
    });
    this.#depth -= 1;
    return blocks;
  }

  #paragraph(element: Element): HTMLElement {
    const own = childOf(element, 'pPr');
    const style = this.#styles.paragraph(propertyOf(own, 'pStyle'));
    // The paragraph's own level wins, even a 9 that turns a heading style back into plain text.
    // Level 0 becomes h1, 7 is held at h6, and 9 gives a p.
    const level = outlineLevel(own) ?? style.level ?? 9;
    const item = this.#numbering.next(childOf(own, 'numPr') ?? style.numbering);
    // Later entries win, from the file's defaults through table, style and list to the paragraph
    // itself. Closeness comes last because it has to take away margins that the others set.
    const look = {
      ...this.#styles.paragraphBase,
      ...this.#tableParagraph,
      ...style.look,
      ...item?.look,
      ...paragraphLook(own),
      ...this.#closeness(element, own, style.isClose),
    };
    const paragraph = make(level < 9 ? (`h${Math.min(level + 1, 6)}` as 'h1') : 'p', look);
    if (item?.mark) {
      const mark = paragraph.appendChild(make('span', {}, [item.mark]));
      mark.className = 'chat-sdk-word-mark';
      // For a hanging indent of "-21pt" the mark gets a least width of 21pt, the room by which the
      // first line stands out.
      if (look.textIndent?.startsWith('-')) mark.style.minWidth = look.textIndent.slice(1);
    }
    // A field left open in one paragraph must not draw the next one's runs into its link.
    this.#fields = [];
    for (const node of this.#inline(element)) paragraph.append(node);
    // An empty paragraph would collapse to no height; the break gives it a line.
    if (!paragraph.hasChildNodes()) paragraph.append(make('br'));
    return paragraph;
  }

  /** Some styles leave no space between paragraphs of their own. */
  #closeness(element: Element, own: Element | undefined, isClose: boolean): Look {
    const choice = childOf(own, 'contextualSpacing');
    if (!(choice ? isOn(choice) : isClose)) return {};
    // A neighbour that isn't a paragraph gives undefined and so never matches. A paragraph that
    // names no style counts as one of the standard style, and thus matches one that names it.
    const styleOf = (other: Element | null) =>
      other?.localName === 'p' ? (propertyOf(childOf(other, 'pPr'), 'pStyle') ?? this.#styles.standard) : undefined;
    const style = styleOf(element);
    return {
      ...(styleOf(element.previousElementSibling) === style && { marginTop: '0' }),
      ...(styleOf(element.nextElementSibling) === style && { marginBottom: '0' }),
    };
  }

  #inline(parent: Element | undefined): Node[] {
    return Array.from(parent?.children ?? []).flatMap((element): Node[] => {
      switch (element.localName) {
        case 'r':
          return this.#run(element);
        case 'hyperlink':
          return [
            this.#link(
              this.#part.target(element.getAttribute('r:id')),
              attributeOf(element, 'anchor'),
              this.#inline(element),
            ),
          ];
        case 'bookmarkStart': {
          const place = make('span');
          place.id = `user-content-${attributeOf(element, 'name')}`; // never an id of the client's own
          return [place];
        }
        case 'oMath':
          return [drawFormula(element)];
        case 'oMathPara':
        case 'ins':
        case 'moveTo':
        case 'smartTag':
        case 'customXml':
        case 'fldSimple':
        case 'sdt':
        case 'sdtContent':
          return this.#inline(element);
        default:
          return [];
      }
    });
  }

  #link(address: string | undefined, anchor: string | undefined, children: Node[] = []): HTMLElement {
    const link = make('a', {}, children);
    const target = address ?? (anchor && `#${anchor}`) ?? '';
    // Any other scheme, such as javascript:, leaves an anchor without href: its words still show
    // but lead nowhere. An address goes before an anchor, which becomes "#name".
    if (/^(https?:|mailto:|#)/i.test(target)) link.setAttribute('href', target);
    return link;
  }

  #run(element: Element): Node[] {
    const properties = childOf(element, 'rPr');
    const look = { ...this.#styles.run(propertyOf(properties, 'rStyle')), ...runLook(properties) };
    const content = Array.from(element.children).flatMap(this.#runContent);
    const nodes = content.length && Object.keys(look).length ? [make('span', look, content)] : content;
    // Looked up after the content is drawn, because a fldChar in this very run may open or close a
    // field. With fields inside each other the innermost link wins.
    const link = this.#fields.findLast((field) => field.link)?.link;
    if (!link || nodes.includes(link)) return nodes;
    link.append(...nodes);
    return [];
  }

  readonly #runContent = (element: Element): Node[] => {
    switch (element.localName) {
      case 't':
        return [new Text(element.textContent)];
      case 'tab':
        return [new Text('\t')];
      case 'sym':
        // The code is hexadecimal and symbolOf keeps its lowest byte: F0FC in Wingdings becomes
        // 252, a tick. A missing code gives the bullet.
        return [
          new Text(symbolOf(Number.parseInt(attributeOf(element, 'char') ?? '', 16), attributeOf(element, 'font'))),
        ];
      case 'noBreakHyphen':
        return [new Text('\u2011')];
      case 'cr':
        return [make('br')];
      case 'br':
        return attributeOf(element, 'type') ? [] : [make('br')]; // a new page or column shows as none
      case 'ruby': {
        const above = make('rt', {}, this.#inline(childOf(element, 'rt')));
        return [make('ruby', {}, [...this.#inline(childOf(element, 'rubyBase')), above])];
      }
      case 'AlternateContent':
        // Just the first Choice is drawn; a Fallback beside it holds the same content for other
        // readers and would show it twice.
        return Array.from(childOf(element, 'Choice')?.children ?? []).flatMap(this.#runContent);
      case 'drawing':
      case 'pict':
      case 'object':
        return this.#drawing(element);
      case 'fldChar':
        return this.#field(attributeOf(element, 'fldCharType'));
      case 'instrText': {
        const field = this.#fields.at(-1);
        // One instruction may be spread over several runs, so its text is gathered here and read
        // by #field at the separate step.
        if (field) field.code += element.textContent;
        return [];
      }
      case 'footnoteReference':
        return this.#note('footnotes', element);
      case 'endnoteReference':
        return this.#note('endnotes', element);
      default:
        return [];
    }
  };

  /** Links may be written as fields: `HYPERLINK "https://…"`, or `HYPERLINK \l "a place"`. */
  #field(step: string | undefined): Node[] {
    if (step === 'begin') this.#fields.push({ code: '' });
    if (step === 'end') this.#fields.pop();
    const field = this.#fields.at(-1);
    if (step !== 'separate' || !field) return [];
    // For HYPERLINK \l "part2" the address is undefined and the anchor is part2. Other
    // instructions match nothing, and their results are drawn as ordinary text.
    const [, address, anchor] = /^\s*HYPERLINK\s+(?:"([^"]*)")?\s*(?:\\l\s+"([^"]*)")?/.exec(field.code) ?? [];
    if (!address && !anchor) return [];
    field.link = this.#link(address || undefined, anchor);
    return [field.link];
  }

  /** Pictures, and boxes of text. */
  #drawing(element: Element): Node[] {
    const boxes = all(element, 'txbxContent').map((box) => {
      const drawn = make('div', {}, this.#blocks(box));
      drawn.className = 'chat-sdk-word-box';
      return drawn;
    });
    const pictures = [
      ...all(element, 'blip').map((picture) => picture.getAttribute('r:embed')),
      ...all(element, 'imagedata').map((picture) => picture.getAttribute('r:id')),
      ...all(element, 'chart').map(() => null),
    ];
    return [...boxes, ...pictures.map((id) => this.#picture(this.#part.target(id), element))];
  }

  #picture(path: string | undefined, drawing: Element): HTMLElement {
    const [size] = all(drawing, 'extent');
    // Without an extent the result is NaN, which is falsy, so the width comes from the shape's
    // style, as in "width:120pt"; with neither, no width is set.
    const width = Number(size?.getAttribute('cx')) / PICTURE_UNITS_PER_POINT;
    const style = all(drawing, 'shape')[0]?.getAttribute('style') ?? '';
    const look = { width: width ? `${width}pt` : /(?:^|;)width:([\d.]+pt)/.exec(style)?.[1] };
    const address = this.drawing.pictureAt(path ?? '');
    const description = all(drawing, 'docPr')[0]?.getAttribute('descr') ?? '';
    if (address) return Object.assign(make('img', look), { src: address, alt: description });
    const place = make('span', look, [description || this.drawing.missingPicture]);
    place.className = 'chat-sdk-word-missing';
    return place;
  }

  /** A number in the text, and the note itself at the end. */
  #note(kind: 'footnotes' | 'endnotes', reference: Element): Node[] {
    if (this.#part !== this.document) return []; // a note has none of its own
    const known = this.#noteTexts.get(kind) ?? this.#readNotes(kind);
    // Footnotes and endnotes share one count: after two notes the next is 3, whatever its kind. A
    // second reference to the same note draws it again under a new number.
    const number = String(this.notes.length + 1);
    const note = make('div', {}, [make('sup', {}, [number])]);
    note.className = 'chat-sdk-word-note';
    this.notes.push(note);
    // The reference stands in the middle of a paragraph that is still being drawn, and #paragraph
    // empties the fields for each paragraph of the note. They are put back below together with the
    // table's look.
    const [fields, tableParagraph] = [this.#fields, this.#tableParagraph];
    this.#part = known.part ?? this.document;
    this.#tableParagraph = {};
    note.append(make('div', this.#styles.base, this.#blocks(known.entries.get(attributeOf(reference, 'id')))));
    this.#part = this.document;
    [this.#fields, this.#tableParagraph] = [fields, tableParagraph];
    return [new Text(number)];
  }

  #readNotes(kind: string) {
    const part = this.document.part(kind);
    const entries = Array.from(part?.root?.children ?? [], (entry) => [attributeOf(entry, 'id'), entry] as const);
    const notes = { part, entries: new Map(entries) };
    this.#noteTexts.set(kind, notes);
    return notes;
  }

  #table(element: Element): HTMLElement {
    const look = new WordTableLook(childOf(element, 'tblPr'), this.#styles);
    const columns = Array.from(childOf(element, 'tblGrid')?.children ?? []);
    const group = columns.map((column) => make('col', { width: `${Number(attributeOf(column, 'w')) / 20}pt` }));
    const table = make('table', look.table, [make('colgroup', {}, group)]);
    // A table inside a cell replaces this look for its own paragraphs, so the outer one is kept
    // and put back at the end.
    const around = this.#tableParagraph;
    this.#tableParagraph = look.paragraph;

    /** The cell above in each column, as far as it goes on. */
    const above: (HTMLTableCellElement | undefined)[] = [];
    for (const [index, row] of rowsOf(element).entries()) {
      const line = table.insertRow();
      const before = Math.min(Number(propertyOf(childOf(row, 'trPr'), 'gridBefore')) || 0, columns.length);
      if (before) line.insertCell().colSpan = before;
      let column = before;
      for (const cell of cellsOf(row)) {
        const own = childOf(cell, 'tcPr');
        const span = Math.min(Number(propertyOf(own, 'gridSpan')) || 1, MOST_COLUMNS);
        const merge = childOf(own, 'vMerge');
        const upper = above[column];
        // A vMerge without a value goes on with the cell above: three rows of restart, none and
        // none leave one cell with a rowSpan of 3. The contents of the joined cells aren't drawn.
        // Without a cell above, it is drawn as a cell of its own.
        if (merge && attributeOf(merge) !== 'restart' && upper) {
          upper.rowSpan += 1;
        } else {
          const drawn = make('td', look.cell(own, index, column), this.#blocks(cell));
          drawn.colSpan = span;
          line.append(drawn);
          // A cell without vMerge clears its column, so a later one can't join across it.
          above[column] = merge && drawn;
        }
        column += span;
      }
    }
    this.#tableParagraph = around;
    return table;
  }
}

const MOST_COLUMNS = 100;
const AROUND = ['sdt', 'sdtContent', 'ins', 'customXml'];

/**
 * Stops at the first match on each path and passes through the wrappers alone, so the rows of a
 * table within a cell stay with that table.
 */
const inside = (element: Element, name: string): Element[] =>
  Array.from(element.children).flatMap((child) => {
    if (child.localName === name) return child;
    return AROUND.includes(child.localName) ? inside(child, name) : [];
  });

/** Without those that somebody has deleted while changes were tracked. */
const rowsOf = (table: Element) => inside(table, 'tr').filter((row) => !childOf(childOf(row, 'trPr'), 'del'));
const cellsOf = (row: Element) => inside(row, 'tc');
