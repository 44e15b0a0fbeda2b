import { type DragEvent, useEffect, useRef } from 'react';
import { findResource, type NodeKey, pathToResource, type ResourceNode } from './resourceNode';

export interface TreeDrop {
  dragged: NodeKey;
  target: NodeKey;
  /** Relative to the target. */
  place: 'before' | 'after' | 'inside';
}

export interface TreeDrag {
  mayDrag(node: ResourceNode): boolean;
  /** Whether others can lie in it. */
  holds(node: ResourceNode): boolean;
  /** Some rows keep their place, or take nothing in. */
  mayDrop?(drop: TreeDrop): boolean;
  onDrop(drop: TreeDrop): void;
}

interface RowDragOptions {
  drag: TreeDrag | undefined;
  nodes: readonly ResourceNode[];
  expandedKeys: readonly NodeKey[];
  onExpand(key: NodeKey): void;
}

/** The part of a row's height at each end that means the gap there. All else means the row itself. */
const GAP = 0.25;
const OPENING_MS = 600;
/** So close to the end of the tree it scrolls on. */
const EDGE = 28;

const rowOf = (target: EventTarget) => (target as Element).closest<HTMLElement>('.ant-tree-treenode');
const keyIn = (row: Element | null) => row?.querySelector<HTMLElement>('[data-node-key]')?.dataset.nodeKey;

/**
 * Rows of a tree that are dragged to others. Whoever points at a row means that row, wherever the drag began, and the one in
 * which the dragged row will lie is marked as a whole.
 */
export function useRowDrag({ drag, nodes, expandedKeys, onExpand }: RowDragOptions) {
  const dragged = useRef<ResourceNode>(undefined);
  const drop = useRef<TreeDrop>(undefined);
  const box = useRef<Element>(undefined);
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined);

  function unmark(): void {
    clearTimeout(opening.current);
    drop.current = undefined;
    for (const row of box.current?.querySelectorAll('[data-drop]') ?? []) row.removeAttribute('data-drop');
  }
  useEffect(() => () => clearTimeout(opening.current), []);
  if (!drag) return undefined;

  const nodeOf = (row: Element | null): ResourceNode | undefined => {
    const key = keyIn(row);
    return key === undefined ? undefined : (findResource(nodes, key) ?? findResource(nodes, Number(key)));
  };

  function placeIn(row: Element, node: ResourceNode, y: number): TreeDrop['place'] {
    const { top, height } = row.getBoundingClientRect();
    const part = (y - top) / height;
    const holds = drag!.holds(node);
    const isOnlyRoot = holds && nodes.length === 1 && nodes[0] === node;
    if (isOnlyRoot) return 'inside';
    if (part < (holds ? GAP : 0.5)) return 'before';
    // The gap below an open row is the one above what lies in it.
    const isOpen = Boolean(node.children?.length) && expandedKeys.includes(node.key);
    return holds && (isOpen || part < 1 - GAP) ? 'inside' : 'after';
  }

  function mark(row: Element, { target, place }: TreeDrop): void {
    const parent = place === 'inside' ? target : pathToResource(nodes, target).at(-2)?.key;
    if (place !== 'inside') row.setAttribute('data-drop', place);
    if (parent === undefined) return;
    for (const one of box.current!.querySelectorAll('.ant-tree-treenode'))
      if (keyIn(one) === String(parent)) one.setAttribute('data-drop', 'inside');
  }

  return {
    onDragStart({ target, currentTarget, dataTransfer }: DragEvent) {
      const node = nodeOf(rowOf(target));
      if (!node || !drag.mayDrag(node)) return;
      dragged.current = node;
      box.current = currentTarget;
      dataTransfer.effectAllowed = 'move';
      dataTransfer.setData('text/plain', node.title);
    },
    onDragOver(event: DragEvent) {
      const row = rowOf(event.target);
      const target = nodeOf(row);
      const moved = dragged.current;
      if (!moved) return;
      scrollOn(event);
      if (!row || !target || findResource([moved], target.key)) return unmark();
      const wanted: TreeDrop = { dragged: moved.key, target: target.key, place: placeIn(row, target, event.clientY) };
      // Whoever can't put it beside a folder means the folder.
      const next = [wanted, { ...wanted, place: 'inside' as const }].find((one) => drag.mayDrop?.(one) ?? true);
      if (!next) return unmark();
      event.preventDefault(); // it may be dropped here
      if (drop.current?.target === next.target && drop.current.place === next.place) return;
      unmark();
      drop.current = next;
      mark(row, next);
      const isClosed = Boolean(target.children?.length) && !expandedKeys.includes(target.key);
      if (next.place === 'inside' && isClosed) opening.current = setTimeout(() => onExpand(target.key), OPENING_MS);
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) unmark();
    },
    onDrop(event: DragEvent) {
      const made = drop.current;
      unmark();
      if (!made) return;
      event.preventDefault();
      dragged.current = undefined;
      drag.onDrop(made);
    },
    onDragEnd() {
      unmark();
      dragged.current = undefined;
    },
  };
}

/** The tree draws only the rows in view, and the browser doesn't scroll it by itself. */
function scrollOn({ currentTarget, clientY }: DragEvent): void {
  const holder = currentTarget.querySelector('.ant-tree-list-holder');
  const { top, bottom } = currentTarget.getBoundingClientRect();
  if (holder && clientY < top + EDGE) holder.scrollTop -= EDGE / 2;
  if (holder && clientY > bottom - EDGE) holder.scrollTop += EDGE / 2;
}
