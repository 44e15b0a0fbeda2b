import { Column } from '../../../kernel/frame/Column';
import { isEmpty } from './aggregate';
import type { ReadonlyDataFrame } from './store';

/** The columns that tell how deep a row stands in its tree, and how many rows follow that belong beneath it. */
export const TREE_DEPTH = '__depth';
export const TREE_DESCENDANTS = '__descendants';

/**
 * Puts each row behind its parent. Rows without a parent begin a tree, and so does the first row of a circle of parents.
 */
export function treeDfsReorder(frame: ReadonlyDataFrame, idField: string, parentField: string): ReadonlyDataFrame {
  const ids = frame.find(idField);
  const parents = frame.find(parentField);
  if (!ids || !parents || frame.rowCount === 0) return frame;

  const children = new Map<unknown, number[]>();
  for (let row = 0; row < frame.rowCount; row++) {
    const id = ids.at(row);
    if (!isEmpty(id)) children.set(id, []);
  }
  const roots: number[] = [];
  for (let row = 0; row < frame.rowCount; row++) {
    const parent = parents.at(row);
    const siblings = isEmpty(ids.at(row)) || ids.at(row) === parent ? undefined : children.get(parent);
    (siblings ?? roots).push(row);
  }

  const size = frame.rowCount;
  const order = new Int32Array(size);
  const depths = new Int32Array(size);
  const descendants = new Int32Array(size);
  const isPlaced = new Uint8Array(size);
  let count = 0;
  /** The nodes whose children are being placed. A chain of parents may be longer than calls can nest. */
  const open: { place: number; children: readonly number[]; next: number }[] = [];

  const place = (row: number) => {
    isPlaced[row] = 1;
    order[count] = row;
    depths[count] = open.length;
    open.push({ place: count, children: children.get(ids.at(row)) ?? [], next: 0 });
    count++;
  };
  const placeTree = (root: number) => {
    if (isPlaced[root]) return;
    place(root);
    while (open.length > 0) {
      const node = open.at(-1)!;
      const child = node.children[node.next++];
      if (child === undefined) {
        descendants[node.place] = count - node.place - 1;
        open.pop();
      } else if (!isPlaced[child]) place(child);
    }
  };
  roots.forEach(placeTree);
  for (let row = 0; row < size; row++) placeTree(row);

  return frame.take(order).with(
    new Map([
      [TREE_DEPTH, Column.of(size, (row) => depths[row])],
      [TREE_DESCENDANTS, Column.of(size, (row) => descendants[row])],
    ]),
  );
}
