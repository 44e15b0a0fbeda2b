/** What toolbars do to a text. Nodes and marks are those of its own schema, which may hold more than the editor's. */
import { lift, setBlockType, toggleMark, wrapIn } from 'prosemirror-commands';
import type { Attrs, Node } from 'prosemirror-model';
import { liftListItem, wrapInList } from 'prosemirror-schema-list';
import { type Command, type EditorState, TextSelection } from 'prosemirror-state';

/** "color" → "red" of what is selected; nothing where it differs. */
export function styleOf(state: EditorState, property: string): string {
  const { from, to, empty, $from } = state.selection;
  // Each selected piece of text adds its value, and a piece without one adds the empty string. Red
  // text beside plain text therefore gives two entries and no answer.
  const found = new Set<string>();
  const read = (node: Pick<Node, 'marks'>) => {
    const spans = node.marks.filter(({ type }) => type.name === 'span');
    // Spans can lie within each other. The later mark is the inner element, whose value is the one
    // that shows, so the last one that isn't empty counts: red outside and blue inside reads as
    // blue.
    found.add(spans.map(({ attrs }) => stylesIn(attrs.style).getPropertyValue(property)).findLast(Boolean) ?? '');
  };
  if (empty) read({ marks: state.storedMarks ?? $from.marks() });
  else
    state.doc.nodesBetween(from, to, (node) => {
      if (node.isText) read(node);
    });
  return found.size === 1 ? [...found][0]! : '';
}

/**
 * The browser parses the text on an element outside the page. Declarations that it doesn't know
 * are dropped, and several texts joined into one end up with a single value for each property.
 */
function stylesIn(text: string): CSSStyleDeclaration {
  const { style } = document.createElement('i');
  style.cssText = text;
  return style;
}

/** Gives the selected text one inline style, or takes it away; the others stay. */
export const setStyle =
  (property: string, value: string): Command =>
  (state, dispatch) => {
    const { from, to, empty, $from } = state.selection;
    const { span: type } = state.schema.marks;
    // Folds all spans of a piece into one. Outer styles stand first, so that inner ones win as
    // they do on the page. An empty value removes the property: color: red and font-size: 20px,
    // set to no color, leave only the font size. With no declaration left there is no mark at all.
    const change = (node: Pick<Node, 'marks'>) => {
      const spans = node.marks.filter((mark) => mark.type === type);
      const style = stylesIn(spans.map(({ attrs }) => attrs.style).join(';'));
      style.setProperty(property, value);
      return { spans, mark: style.cssText ? type!.create({ style: style.cssText }) : undefined };
    };
    if (!dispatch) return true;
    const { tr } = state;
    if (empty) {
      const current = state.storedMarks ?? $from.marks();
      const { mark } = change({ marks: current });
      const others = current.filter((one) => one.type !== type);
      dispatch(tr.setStoredMarks(mark ? mark.addToSet(others) : others));
      return true;
    }
    // Walks the old document while tr collects the changes. The positions stay valid because marks
    // don't alter sizes.
    state.doc.nodesBetween(from, to, (node, position) => {
      if (!node.isText) return;
      // Only the selected part of a piece changes: one at 5 with size 10, under a selection from 8
      // to 20, is changed from 8 to 15.
      const [start, end] = [Math.max(from, position), Math.min(to, position + node.nodeSize)];
      const { spans, mark } = change(node);
      // In the editor's schema spans don't exclude each other, so without this the new one would
      // just be added to the old ones.
      for (const span of spans) tr.removeMark(start, end, span);
      if (mark) tr.addMark(start, end, mark);
    });
    dispatch(tr);
    return true;
  };

export function hasMark({ selection, storedMarks, doc, schema }: EditorState, name: string): boolean {
  const type = schema.marks[name]!;
  if (selection.empty) return type.isInSet(storedMarks ?? selection.$from.marks()) !== undefined;
  return doc.rangeHasMark(selection.from, selection.to, type);
}

export const toggle =
  (name: 'strong' | 'em' | 'underline' | 'strike'): Command =>
  (state, dispatch) =>
    toggleMark(state.schema.marks[name]!)(state, dispatch);

const isTextBlock = ({ type }: Node) => type.name === 'paragraph' || type.name === 'heading';

/** Changes a CSS property of the paragraphs and headings that are selected. */
export const setBlockStyle =
  (property: string, value: string): Command =>
  (state, dispatch) => {
    const { tr } = state;
    // A selection of table cells has a range for each cell, so one from and to wouldn't do.
    for (const { $from, $to } of state.selection.ranges) {
      state.doc.nodesBetween($from.pos, $to.pos, (node, position) => {
        if (!isTextBlock(node)) return;
        const style = stylesIn(node.attrs.style ?? '');
        style.setProperty(property, value);
        // A paragraph with a look needs an element that carries it.
        const attrs = { ...node.attrs, style: style.cssText || null, ...(node.attrs.bare && { bare: false }) };
        // The type stays when undefined is given. Only attributes change, so positions taken from
        // the old document still hold for the next block.
        tr.setNodeMarkup(position, undefined, attrs);
      });
    }
    // Each matching block adds a step, even if its style stays the same, so the result says
    // whether the selection has a paragraph or heading at all.
    if (tr.docChanged) dispatch?.(tr);
    return tr.docChanged;
  };

export const blockStyleOf = ({ selection }: EditorState, property: string): string =>
  stylesIn(selection.$from.parent.attrs.style ?? '').getPropertyValue(property);

/** 0 makes it a paragraph. */
export const setHeading =
  (level: number): Command =>
  (state, dispatch) => {
    const { paragraph, heading } = state.schema.nodes;
    return (level === 0 ? setBlockType(paragraph!) : setBlockType(heading!, { level }))(state, dispatch);
  };

export const headingOf = ({ selection }: EditorState): number => {
  const { type, attrs } = selection.$from.parent;
  return type.name === 'heading' ? attrs.level : 0;
};

/** The innermost node of that name around the cursor. */
export function around({ selection: { $from } }: EditorState, name: string): Node | undefined {
  // Goes outwards from the cursor, so the first hit is the innermost. Depth 0 is the document
  // itself and isn't asked.
  for (let depth = $from.depth; depth > 0; depth--) {
    if ($from.node(depth).type.name === name) return $from.node(depth);
  }
  return undefined;
}

export const toggleList =
  (name: 'bullet_list' | 'ordered_list'): Command =>
  (state, dispatch) => {
    const { [name]: type, list_item } = state.schema.nodes;
    return (around(state, name) ? liftListItem(list_item!) : wrapInList(type!))(state, dispatch);
  };

export const toggleQuote: Command = (state, dispatch) =>
  (around(state, 'blockquote') ? lift : wrapIn(state.schema.nodes.blockquote!))(state, dispatch);

/** The link at the cursor or in the selection. */
export function linkAt({ selection, doc, schema: { marks } }: EditorState): Attrs | undefined {
  const { $from, from, to, empty } = selection;
  if (empty) return marks.link!.isInSet($from.marks())?.attrs;
  let found: Attrs | undefined;
  doc.nodesBetween(from, to, (node) => {
    found ??= marks.link!.isInSet(node.marks)?.attrs;
  });
  return found;
}

/** Links the selected text, or writes the address where nothing is selected; without an address the link goes. */
export const setLink =
  (href: string): Command =>
  (state, dispatch) => {
    const { tr, selection, schema } = state;
    const { link } = schema.marks;
    let { from, to } = selection;
    if (selection.empty) {
      const { $from } = selection;
      const parent = $from.parent;
      // The whole link around the cursor.
      parent.forEach((node, offset) => {
        const start = $from.start() + offset;
        // Both ends count, so that a cursor right before or behind the link still finds it: a link
        // from 5 to 9 is taken for the positions 5 to 9.
        if (link!.isInSet(node.marks) && start <= from && start + node.nodeSize >= from) {
          from = start;
          to = start + node.nodeSize;
        }
      });
    }
    // Still equal means that there is neither a selection nor a link here. The address itself
    // becomes the text: /ab written at 5 gives the range 5 to 8.
    if (from === to && href) {
      tr.insertText(href, from);
      to = from + href.length;
    }
    tr.removeMark(from, to, link!);
    if (href) tr.addMark(from, to, link!.create({ href, target: '_blank', rel: 'noopener noreferrer' }));
    dispatch?.(tr.scrollIntoView());
    return true;
  };

const CELL_STYLE = { border: '1px solid #d9d9d9', padding: '4px 8px' };
const styleText = (style: Record<string, string>) =>
  Object.entries(style)
    .map(([name, value]) => `${name}: ${value};`)
    .join(' ');

export const insertTable =
  (rows: number, columns: number): Command =>
  (state, dispatch) => {
    const { nodes } = state.schema;
    const style = styleText(CELL_STYLE);
    const cells = () =>
      Array.from({ length: columns }, () =>
        nodes.table_cell!.create({ style }, nodes.paragraph!.create({ bare: true })),
      );
    const table = nodes.table!.create(
      { style: styleText({ width: '100%', 'border-collapse': 'collapse' }) },
      Array.from({ length: rows }, () => nodes.table_row!.create(null, cells())),
    );
    const tr = state.tr.replaceSelectionWith(table);
    // The document may hold other tables, and replacing can put this one beside the cursor's old
    // place, so it is looked for by identity. Where it is found, the cursor goes to the nearest
    // place for text inside.
    tr.doc.descendants((node, position) => {
      if (node === table) tr.setSelection(TextSelection.near(tr.doc.resolve(position + 1)));
      return node !== table;
    });
    dispatch?.(tr.scrollIntoView());
    return true;
  };

export const insertImage =
  (src: string, alt: string): Command =>
  (state, dispatch) => {
    const image = state.schema.nodes.image!.create({ src, alt });
    // false keeps the picture from taking over the marks of the text around it, such as a link.
    dispatch?.(state.tr.replaceSelectionWith(image, false).scrollIntoView());
    return true;
  };

/** Takes away all looks of the selected text; links stay. */
export const clearFormat: Command = (state, dispatch) => {
  const { tr, selection, schema } = state;
  for (const type of Object.values(schema.marks)) {
    // Given a type instead of a single mark, removeMark takes away all marks of that type, nested
    // spans included.
    if (type !== schema.marks.link) tr.removeMark(selection.from, selection.to, type);
  }
  dispatch?.(tr);
  return true;
};
