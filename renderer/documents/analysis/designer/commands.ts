import { lift } from 'prosemirror-commands';
import type { Node } from 'prosemirror-model';
import { liftListItem, sinkListItem, wrapInList } from 'prosemirror-schema-list';
import { type Command, type EditorState, NodeSelection, TextSelection, type Transaction } from 'prosemirror-state';
import { around, setHeading, toggleQuote } from '../../../shell/ui/richText/commands';
import { newTable } from '../markup';
import { documentSchema } from '../schema';

const { nodes } = documentSchema;

export function positionOf(doc: Node, wanted: Node): number {
  let found = -1;
  doc.descendants((node, position) => {
    if (node === wanted) found = position;
    return found < 0;
  });
  return found;
}

/** Puts the cursor into the line below a block, which is made where there is none. */
export function goBelow(tr: Transaction, block: Node): Transaction {
  const start = positionOf(tr.doc, block);
  if (start < 0) return tr;
  const below = start + block.nodeSize;
  if (!tr.doc.resolve(below).nodeAfter?.isTextblock) tr.insert(below, nodes.paragraph!.create());
  return tr.setSelection(TextSelection.create(tr.doc, below + 1));
}

/** Puts a block where the cursor is, and the cursor below it. A block that is chosen stays. */
export const insertBlock =
  (block: Node): Command =>
  ({ tr, selection }, dispatch) => {
    if (selection instanceof NodeSelection && selection.node.isBlock) tr.insert(selection.to, block);
    else tr.replaceSelectionWith(block);
    dispatch?.(goBelow(tr, block).scrollIntoView());
    return true;
  };

/** Puts a piece into the text, with the looks of what stands there. */
export const insertInline =
  (piece: Node): Command =>
  ({ tr }, dispatch) => {
    dispatch?.(tr.replaceSelectionWith(piece).scrollIntoView());
    return true;
  };

export const insertTable =
  (rows: number, columns: number): Command =>
  (state, dispatch) => {
    const table = newTable(rows, columns);
    return insertBlock(table)(state, (tr) => {
      // Writing goes on in its first cell.
      const start = positionOf(tr.doc, table);
      dispatch?.(tr.setSelection(TextSelection.near(tr.doc.resolve(start + 1))));
    });
  };

/** A picture with a line for a text below it. */
export const newPicture = (src: string, alt: string): Node =>
  nodes.media!.create(null, [
    nodes.paragraph!.create({ bare: true }, nodes.image!.create({ src, alt })),
    nodes.paragraph!.create({ tag: 'figcaption' }),
  ]);

export type ListKind = 'bullet' | 'ordered' | 'check';

const LISTS = {
  bullet: [nodes.bullet_list!, { isChecklist: false }],
  check: [nodes.bullet_list!, { isChecklist: true }],
  ordered: [nodes.ordered_list!, null],
} as const;

/** The innermost list around the cursor. */
function listAt({
  selection: { $from },
}: Pick<EditorState, 'selection'>): { kind: ListKind; position: number } | undefined {
  for (let depth = $from.depth; depth > 0; depth--) {
    const { type, attrs } = $from.node(depth);
    const position = $from.before(depth);
    if (type === nodes.ordered_list) return { kind: 'ordered', position };
    if (type === nodes.bullet_list) return { kind: attrs.isChecklist ? 'check' : 'bullet', position };
  }
  return undefined;
}

export const listKindOf = (state: EditorState): ListKind | undefined => listAt(state)?.kind;

/** Makes a list, makes another kind of one, or takes the lines out of it. */
export const toggleListKind =
  (kind: ListKind): Command =>
  (state, dispatch) => {
    const [type, attrs] = LISTS[kind];
    const list = listAt(state);
    if (!list) return wrapInList(type, attrs)(state, dispatch);
    if (list.kind === kind) return liftListItem(nodes.list_item!)(state, dispatch);
    dispatch?.(state.tr.setNodeMarkup(list.position, type, attrs));
    return true;
  };

/** Puts lines of a list below the one before them. A list that is made for them there is of the same kind. */
export const indentItems: Command = (state, dispatch) => {
  const finish = (tr: Transaction) => {
    const inner = listAt(tr)!;
    const isMade = tr.selection.from < inner.position + 1 + tr.doc.nodeAt(inner.position)!.firstChild!.nodeSize;
    if (isMade && listKindOf(state) === 'check') tr.setNodeMarkup(inner.position, undefined, LISTS.check[1]);
    dispatch?.(tr);
  };
  return sinkListItem(nodes.list_item!)(state, dispatch && finish);
};

/** Checks a thing off, or takes that back. */
export const toggleCheck =
  (position: number): Command =>
  ({ doc, tr }, dispatch) => {
    const item = doc.nodeAt(position)!;
    const isDone = item.attrs['data-checked'] === 'true';
    dispatch?.(tr.setNodeMarkup(position, undefined, { ...item.attrs, 'data-checked': isDone ? null : 'true' }));
    return true;
  };

/** 0 is a paragraph, 1 to 5 are headings. */
export type BlockStyle = number | 'quote';

export const setBlock =
  (style: BlockStyle): Command =>
  (state, dispatch) => {
    const isQuote = around(state, 'blockquote') !== undefined;
    if (style === 'quote') return isQuote || toggleQuote(state, dispatch);
    return (isQuote && style === 0 ? lift : setHeading(style))(state, dispatch);
  };

/** Changes what is kept of a block or a field. */
export const setAttributes =
  (position: number, attrs: object): Command =>
  ({ doc, tr }, dispatch) => {
    const node = doc.nodeAt(position);
    if (!node) return false;
    tr.setNodeMarkup(position, undefined, { ...node.attrs, ...attrs });
    dispatch?.(tr.setSelection(NodeSelection.create(tr.doc, position)));
    return true;
  };
