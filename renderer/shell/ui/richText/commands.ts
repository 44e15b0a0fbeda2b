/** What the toolbar does to the text. */
import { lift, setBlockType, toggleMark, wrapIn } from 'prosemirror-commands';
import type { Attrs, MarkType, Node, NodeType } from 'prosemirror-model';
import { liftListItem, wrapInList } from 'prosemirror-schema-list';
import { type Command, type EditorState, TextSelection } from 'prosemirror-state';
import { schema } from './schema';

const { nodes, marks } = schema;

/** "color" → "red" of what is selected; nothing where it differs. */
export function styleOf(state: EditorState, property: string): string {
  const { from, to, empty, $from } = state.selection;
  const found = new Set<string>();
  const read = (node: Pick<Node, 'marks'>) => {
    const spans = node.marks.filter(({ type }) => type === marks.span);
    found.add(spans.map(({ attrs }) => stylesIn(attrs.style).getPropertyValue(property)).findLast(Boolean) ?? '');
  };
  if (empty) read({ marks: state.storedMarks ?? $from.marks() });
  else
    state.doc.nodesBetween(from, to, (node) => {
      if (node.isText) read(node);
    });
  return found.size === 1 ? [...found][0]! : '';
}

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
    const change = (node: Pick<Node, 'marks'>) => {
      const spans = node.marks.filter(({ type }) => type === marks.span);
      const style = stylesIn(spans.map(({ attrs }) => attrs.style).join(';'));
      style.setProperty(property, value);
      return { spans, mark: style.cssText ? marks.span!.create({ style: style.cssText }) : undefined };
    };
    if (!dispatch) return true;
    const { tr } = state;
    if (empty) {
      const current = state.storedMarks ?? $from.marks();
      const { mark } = change({ marks: current });
      const others = current.filter(({ type }) => type !== marks.span);
      dispatch(tr.setStoredMarks(mark ? mark.addToSet(others) : others));
      return true;
    }
    state.doc.nodesBetween(from, to, (node, position) => {
      if (!node.isText) return;
      const [start, end] = [Math.max(from, position), Math.min(to, position + node.nodeSize)];
      const { spans, mark } = change(node);
      for (const span of spans) tr.removeMark(start, end, span);
      if (mark) tr.addMark(start, end, mark);
    });
    dispatch(tr);
    return true;
  };

export const hasMark = ({ selection, storedMarks, doc }: EditorState, type: MarkType): boolean =>
  selection.empty
    ? Boolean(type.isInSet(storedMarks ?? selection.$from.marks()))
    : doc.rangeHasMark(selection.from, selection.to, type);

export const toggle = (name: 'strong' | 'em' | 'underline' | 'strike') => toggleMark(marks[name]!);

const isTextBlock = (node: Node) => node.type === nodes.paragraph || node.type === nodes.heading;

/** Changes a CSS property of the paragraphs and headings that are selected. */
export const setBlockStyle =
  (property: string, value: string): Command =>
  (state, dispatch) => {
    const { tr } = state;
    for (const { $from, $to } of state.selection.ranges) {
      state.doc.nodesBetween($from.pos, $to.pos, (node, position) => {
        if (!isTextBlock(node)) return;
        const style = stylesIn(node.attrs.style ?? '');
        style.setProperty(property, value);
        // A paragraph with a look needs an element that carries it.
        const attrs = { ...node.attrs, style: style.cssText || null, ...(node.attrs.bare && { bare: false }) };
        tr.setNodeMarkup(position, undefined, attrs);
      });
    }
    if (tr.docChanged) dispatch?.(tr);
    return tr.docChanged;
  };

export const blockStyleOf = ({ selection }: EditorState, property: string): string =>
  stylesIn(selection.$from.parent.attrs.style ?? '').getPropertyValue(property);

/** 0 makes it a paragraph. */
export const setHeading = (level: number): Command => {
  if (level === 0) return setBlockType(nodes.paragraph!);
  return setBlockType(nodes.heading!, { level });
};

export const headingOf = ({ selection }: EditorState): number => {
  const { type, attrs } = selection.$from.parent;
  return type === nodes.heading ? attrs.level : 0;
};

export function isInside({ selection }: EditorState, type: NodeType): boolean {
  for (let depth = selection.$from.depth; depth > 0; depth--) {
    if (selection.$from.node(depth).type === type) return true;
  }
  return false;
}

export const toggleList = (type: NodeType): Command => {
  const wrap = wrapInList(type);
  const takeOut = liftListItem(nodes.list_item!);
  return (state, dispatch) => (isInside(state, type) ? takeOut : wrap)(state, dispatch);
};

export const toggleQuote: Command = (state, dispatch) =>
  (isInside(state, nodes.blockquote!) ? lift : wrapIn(nodes.blockquote!))(state, dispatch);

/** The link at the cursor or in the selection. */
export function linkAt({ selection, doc }: EditorState): Attrs | undefined {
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
    const { tr, selection } = state;
    let { from, to } = selection;
    if (selection.empty) {
      const { $from } = selection;
      const parent = $from.parent;
      // The whole link around the cursor.
      parent.forEach((node, offset) => {
        const start = $from.start() + offset;
        if (marks.link!.isInSet(node.marks) && start <= from && start + node.nodeSize >= from) {
          from = start;
          to = start + node.nodeSize;
        }
      });
    }
    if (from === to && href) {
      tr.insertText(href, from);
      to = from + href.length;
    }
    tr.removeMark(from, to, marks.link!);
    if (href) tr.addMark(from, to, marks.link!.create({ href, target: '_blank', rel: 'noopener noreferrer' }));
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
    dispatch?.(state.tr.replaceSelectionWith(nodes.image!.create({ src, alt }), false).scrollIntoView());
    return true;
  };

/** Takes away all looks of the selected text; links stay. */
export const clearFormat: Command = (state, dispatch) => {
  const { tr, selection } = state;
  for (const type of Object.values(marks)) {
    if (type !== marks.link) tr.removeMark(selection.from, selection.to, type);
  }
  dispatch?.(tr);
  return true;
};
