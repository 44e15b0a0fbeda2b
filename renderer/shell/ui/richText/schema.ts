/**
 * What the editor can hold. Its rule: stored markup comes out as it went in, so every node and mark keeps the element and
 * the inline style that it was read from.
 */
import {
  type Attrs,
  DOMParser,
  DOMSerializer,
  type Fragment,
  type MarkSpec,
  type Node,
  type NodeSpec,
  Schema,
} from 'prosemirror-model';
import { tableNodes } from 'prosemirror-tables';
import { readMarkup as readElements } from '../../../kernel/html/markup';
import { h } from '../../../widgets/base/h';

type Attributes = Record<string, string | null>;

/**
 * A missing attribute is read as null, which written leaves out again. An empty one is read as an
 * empty text and so stays apart from a missing one.
 */
const read = (names: readonly string[]) => (element: HTMLElement) =>
  Object.fromEntries(names.map((name) => [name, element.getAttribute(name)]));

const written = (attrs: Attrs, names: readonly string[]): Attributes =>
  Object.fromEntries(names.filter((name) => attrs[name] !== null).map((name) => [name, String(attrs[name])]));

const absent = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, { default: null }]));

/** A block that keeps these attributes. */
function block(tag: string, names: readonly string[], spec: NodeSpec): NodeSpec {
  return {
    group: 'block',
    attrs: absent(names),
    parseDOM: [{ tag, getAttrs: read(names) }],
    toDOM: (node) => [tag, written(node.attrs, names), 0],
    ...spec,
  };
}

/** A mark that several elements stand for. */
function mark(tags: readonly string[], styles: MarkSpec['parseDOM'] = []): MarkSpec {
  // The element that was read is kept in tag, so that b comes back as b. A mark that a command
  // creates without attributes gets the first tag, such as strong.
  return {
    attrs: { tag: { default: tags[0] } },
    parseDOM: [...tags.map((tag) => ({ tag, attrs: { tag } })), ...styles],
    toDOM: ({ attrs }) => [attrs.tag, 0],
  };
}

const STYLE = ['style'];
const LINK = ['href', 'target', 'rel', 'title'];
const IMAGE = ['src', 'alt', 'title', 'width', 'height', 'style'];
const TABLE = ['style', 'border', 'width'];
const CELL = ['style', 'width', 'height'];
const HEADINGS = [1, 2, 3, 4, 5, 6];
const BLOCKS = 'p, div, h1, h2, h3, h4, h5, h6, blockquote, pre, hr, ul, ol, table, figure, figcaption, section';
/** Beside the whole text. */
const HOLDERS = 'li, td, th, blockquote, figure';

/** Text that stands in its cell, its list or the document without an element of its own. */
const BARE = 'data-bare';
/**
 * The serializer writes all rows into one tbody. These two attributes carry the section of a row
 * and the columns of a table until arrange uses and removes them, so they don't get into the
 * stored markup.
 */
const SECTION = 'data-section';
const COLUMNS = 'data-columns';

const tables = tableNodes({
  tableGroup: 'block',
  cellContent: 'block+',
  cellAttributes: Object.fromEntries(
    CELL.map((name) => [
      name,
      {
        default: null,
        getFromDOM: (cell) => cell.getAttribute(name),
        setDOMAttr: (value, attrs) => {
          if (value !== null) attrs[name] = value;
        },
      },
    ]),
  ),
});

export const schema = new Schema({
  nodes: {
    doc: { content: 'block+' },
    paragraph: {
      content: 'inline*',
      group: 'block',
      attrs: { tag: { default: 'p' }, style: { default: null }, bare: { default: false } },
      parseDOM: ['p', 'div'].map((tag) => ({
        tag,
        // false refuses the rule, and the parser goes on to the next one that fits. A div around a
        // line of text becomes a paragraph with the tag div, one with a block directly inside
        // becomes a division. This needs paragraph to stand before division.
        getAttrs: (element) =>
          element.querySelector(`:scope > :is(${BLOCKS})`)
            ? false
            : { tag, style: element.getAttribute('style'), bare: element.hasAttribute(BARE) },
      })),
      toDOM: ({ attrs: { tag, style, bare } }) => [
        tag,
        { ...(style !== null && { style }), ...(bare && { [BARE]: '' }) },
        0,
      ],
    },
    division: block('div', STYLE, { content: 'block+', defining: true }),
    heading: {
      content: 'inline*',
      group: 'block',
      defining: true,
      attrs: { level: { default: 1 }, style: { default: null } },
      parseDOM: HEADINGS.map((level) => ({
        tag: `h${level}`,
        getAttrs: (element) => ({ level, style: element.getAttribute('style') }),
      })),
      toDOM: ({ attrs }) => [`h${attrs.level}`, written(attrs, STYLE), 0],
    },
    blockquote: block('blockquote', STYLE, { content: 'block+', defining: true }),
    code_block: block('pre', STYLE, { content: 'text*', marks: '', code: true, defining: true }),
    horizontal_rule: block('hr', STYLE, { toDOM: ({ attrs }) => ['hr', written(attrs, STYLE)] }),
    ordered_list: block('ol', ['start', 'style'], { content: 'list_item+' }),
    bullet_list: block('ul', STYLE, { content: 'list_item+' }),
    list_item: block('li', STYLE, { content: 'block+', group: '', defining: true }),
    ...tables,
    table: {
      ...tables.table,
      attrs: { ...absent(TABLE), columns: { default: null } },
      parseDOM: [
        {
          tag: 'table',
          // The document has no nodes for columns, so the colgroup is kept as text and compared
          // with the cells only when the table is written.
          getAttrs: (table) => ({ ...read(TABLE)(table), columns: table.querySelector('colgroup')?.outerHTML ?? null }),
        },
      ],
      toDOM: ({ attrs }) => [
        'table',
        { ...written(attrs, TABLE), ...(attrs.columns && { [COLUMNS]: attrs.columns }) },
        ['tbody', 0],
      ],
    },
    table_row: {
      ...tables.table_row,
      attrs: { style: { default: null }, section: { default: 'tbody' } },
      parseDOM: [
        {
          tag: 'tr',
          // Rows stand directly in the table here, without the element that held them, so the row
          // itself has to remember whether it was in the head.
          getAttrs: (row) => ({
            style: row.getAttribute('style'),
            section: row.parentElement?.localName === 'thead' ? 'thead' : 'tbody',
          }),
        },
      ],
      toDOM: ({ attrs }) => ['tr', { ...written(attrs, STYLE), [SECTION]: attrs.section }, 0],
    },
    image: {
      group: 'inline',
      inline: true,
      draggable: true,
      attrs: absent(IMAGE),
      parseDOM: [{ tag: 'img[src]', getAttrs: read(IMAGE) }],
      toDOM: ({ attrs }) => ['img', written(attrs, IMAGE)],
    },
    hard_break: { group: 'inline', inline: true, selectable: false, parseDOM: [{ tag: 'br' }], toDOM: () => ['br'] },
    text: { group: 'inline' },
  },
  marks: {
    link: {
      attrs: absent(LINK),
      inclusive: false,
      parseDOM: [{ tag: 'a[href]', getAttrs: read(LINK) }],
      toDOM: ({ attrs }) => ['a', written(attrs, LINK), 0],
    },
    // Several lie within each other, each with its own part of the look.
    span: {
      attrs: { style: {} },
      excludes: '',
      parseDOM: [{ tag: 'span[style]', getAttrs: read(STYLE) }],
      // With an empty excludes, two spans on the same text are both kept and written within each
      // other, for example the colour outside and the font size inside.
      toDOM: ({ attrs }) => ['span', { style: attrs.style }, 0],
    },
    strong: mark(['strong', 'b']),
    em: mark(['em', 'i']),
    underline: mark(['u']),
    strike: mark(['s', 'del', 'strike']),
    sub: mark(['sub']),
    sup: mark(['sup']),
    code: mark(['code']),
  },
});

/** Reads markup that has been cleaned. `prepare` may change its elements before. */
export function readMarkup(markup: string, into: Schema = schema, prepare?: (content: DocumentFragment) => void): Node {
  return readElements(markup, (content) => {
    // Runs before the wrapping, so that bare text which it leaves behind gets its paragraph too.
    prepare?.(content);
    for (const holder of [content, ...content.querySelectorAll(HOLDERS)]) wrapBareText(holder);
    return DOMParser.fromSchema(into).parse(content);
  });
}

/** Gives each run of bare text a paragraph that says so. */
function wrapBareText(holder: ParentNode): void {
  let run: Element | undefined;
  // Walks a copy, since moving nodes into the run changes the live list.
  for (const node of [...holder.childNodes]) {
    const isBlock = node instanceof Element && node.matches(BLOCKS);
    // Blank text before a run starts none, but within a run it may be the space between two words.
    // With the text a, a strong b and a ul, the first two share one paragraph and the ul ends it.
    if (isBlock || (!run && node instanceof Text && !node.data.trim())) {
      run = undefined;
      continue;
    }
    if (!run) {
      run = document.createElement('p');
      run.setAttribute(BARE, '');
      node.before(run);
    }
    run.append(node);
  }
}

/** The markup to store; empty for a document without content. */
export function writeMarkup(doc: Node): string {
  const only = doc.childCount === 1 && doc.firstChild;
  // An emptied editor still holds one paragraph, because doc needs at least one block.
  if (only && only.type === schema.nodes.paragraph && only.childCount === 0) return '';
  return writeBlocks(doc.content);
}

/** The markup of a part of a text. `finish` may change its elements after all. */
export function writeBlocks(content: Fragment, finish?: (box: HTMLElement) => void): string {
  const box = document.createElement('div');
  if (content.firstChild) {
    // The schema is asked from the content, which may belong to another one than that of this
    // module. An empty fragment has no node to ask and gives an empty text.
    box.append(DOMSerializer.fromSchema(content.firstChild.type.schema).serializeFragment(content));
  }
  for (const paragraph of box.querySelectorAll(`[${BARE}]`)) unwrap(paragraph);
  for (const table of box.querySelectorAll('table')) arrange(table);
  // Comes last, so that it meets the elements as they will be stored, without the helping
  // attributes.
  finish?.(box);
  return box.innerHTML;
}

/** Beside another paragraph the text would run into that. */
function unwrap(paragraph: Element): void {
  const isText = (node: ChildNode | null) => node !== null && !(node instanceof Element && node.matches(BLOCKS));
  const beside = [paragraph.previousSibling, paragraph.nextSibling];
  // Paragraphs are judged one after the other, with earlier changes in place. Of two bare ones, a
  // and b, the first has a bare neighbour, so it keeps its element and loses the attribute. The
  // second then stands beside an ordinary paragraph and becomes plain text.
  const isAlone = !beside.some((node) => isText(node) || (node as Element | null)?.hasAttribute(BARE));
  if (isAlone) paragraph.replaceWith(...paragraph.childNodes);
  else paragraph.removeAttribute(BARE);
}

/** Puts the rows of the head and the widths of the columns back to where they were. */
function arrange(table: HTMLTableElement): void {
  const rows = [...table.rows];
  const heads = rows.filter((row) => row.getAttribute(SECTION) === 'thead');
  for (const row of rows) row.removeAttribute(SECTION);
  if (heads.length) {
    const head = document.createElement('thead');
    head.append(...heads);
    table.prepend(head);
    // When all rows have gone to the head, an empty tbody is left behind.
    if (heads.length === rows.length) table.tBodies[0]?.remove();
  }
  const columns = table.getAttribute(COLUMNS);
  if (!columns) return;
  table.removeAttribute(COLUMNS);
  // The first row tells how many columns there are now: two cells, one of them with a colspan of
  // 2, make 3.
  const width = [...(rows[0]?.cells ?? [])].reduce((sum, cell) => sum + cell.colSpan, 0);
  const attributes = (element: Element) =>
    Object.fromEntries([...element.attributes].map((one) => [one.name, one.value]));
  const group = readElements(columns, (content) => ({
    own: attributes(content.firstElementChild!),
    columns: [...content.querySelectorAll('col')].map(attributes),
  }));
  // Once the number of columns has changed, the stored widths no longer belong to the same places,
  // so they are left out.
  if (group.columns.length !== width) return;
  // Prepended after the head was, so that it ends up before it, where HTML expects it.
  table.prepend(
    h('colgroup')
      .attr(group.own)
      .children(...group.columns.map((own) => h('col').attr(own))).el,
  );
}
