import type { Node } from 'prosemirror-model';
import { type Command, NodeSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';

/** Where a component lands: in a cell, or before or after a block. The position is that of the cell or block. */
export interface DropTarget {
  position: number;
  side: 'before' | 'after' | 'inside';
}

/** What lies under the pointer, by the positions in the document. */
export interface Below {
  cell?: number;
  /** A block of the document itself. */
  block?: number;
  /** Whether the pointer is in the lower half of the block, or of the last one where there is none. */
  isLower: boolean;
}

/** `moved` is the component that leaves its place for it; none for a new one, which lands at the cursor unless a cell takes it. */
export function componentTarget(doc: Node, { cell, block, isLower }: Below, moved?: number): DropTarget | undefined {
  if (cell !== undefined) {
    const isOwn = moved !== undefined && moved > cell && moved < cell + doc.nodeAt(cell)!.nodeSize;
    return isOwn ? undefined : { position: cell, side: 'inside' };
  }
  const candidate = block ?? doc.content.size - (doc.lastChild?.nodeSize ?? 0);
  if (moved === undefined || candidate === moved) return undefined;
  return { position: candidate, side: isLower ? 'after' : 'before' };
}

/** Only an empty line: what comes takes its place. */
const isEmptyCell = ({ childCount, firstChild }: Node): boolean =>
  childCount === 1 && firstChild!.isTextblock && firstChild!.childCount === 0;

/** Puts a component there, and chooses it. */
export const placeComponent =
  (component: Node, { position, side }: DropTarget, moved?: number): Command =>
  ({ doc, tr }, dispatch) => {
    const target = doc.nodeAt(position)!;
    // A cell that is left empty gets a line again.
    if (moved !== undefined) tr.delete(moved, moved + component.nodeSize);
    const start = tr.mapping.map(position);
    const end = start + target.nodeSize;
    let place = side === 'before' ? start : end;
    if (side !== 'inside') tr.insert(place, component);
    else if (isEmptyCell(target)) {
      place = start + 1;
      tr.replaceWith(place, end - 1, component);
    } else {
      place = end - 1;
      tr.insert(place, component);
    }
    dispatch?.(tr.setSelection(NodeSelection.create(tr.doc, place)));
    return true;
  };

/** What lies under a pointer. */
export function readBelow(view: EditorView, { target, clientY }: Pick<DragEvent, 'target' | 'clientY'>): Below {
  const { dom, state } = view;
  const element = target instanceof Element ? target : dom;
  const cell = element.closest('td, th');
  if (cell && dom.contains(cell)) return { cell: view.posAtDOM(cell, 0) - 1, isLower: false };
  let block: Element | null = element;
  while (block && block.parentElement !== dom) block = block.parentElement;
  const { top, bottom } = (block ?? dom.lastElementChild ?? dom).getBoundingClientRect();
  const isLower = clientY > (top + bottom) / 2;
  if (!block) return { isLower };
  const $start = state.doc.resolve(view.posAtDOM(block, 0));
  return { block: $start.depth ? $start.before(1) : $start.pos, isLower };
}
