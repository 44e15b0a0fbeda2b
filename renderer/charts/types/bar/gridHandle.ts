import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { listenDrag } from '../../../widgets/base/drag';
import type { Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { cssPrefix } from '../../core/base/cssPrefix';

export type Side = 'left' | 'right';

/** Nearer to the edge an axis has no room for its labels. */
export const LEAST_OFFSET = 8;

/** The offset of a side of the first grid, where it is a number. */
export function marginOf(grid: unknown, side: Side): number {
  const first = Array.isArray(grid) ? grid[0] : grid;
  const value = Number(isRecord(first) ? first[side] : Number.NaN);
  return Number.isFinite(value) ? value : LEAST_OFFSET;
}

/** The grid setting with another offset of the first grid; the others stay. */
export function withMargin(grid: unknown, side: Side, value: number): PlainRecord | PlainRecord[] {
  const [first, ...others] = Array.isArray(grid) ? grid : [grid];
  const changed = { ...recordOf(first), [side]: value };
  return Array.isArray(grid) ? [changed, ...others] : changed;
}

interface HandleOptions {
  /** Called when a drag begins; returns what to do with the distance dragged, in pixels of the element. */
  start(): (distance: number) => void;
  /** Called when a drag has moved something. */
  end(): void;
}

/** A line over an axis that can be dragged sideways. */
export function createHandle(owner: ElementWrapper, options: HandleOptions): { handle: ElementWrapper; end: Release } {
  const handle = h('div', `${cssPrefix}-chart_axis_handle`).attr({ role: 'separator', 'aria-orientation': 'vertical' });
  let from = 0;
  let hasMoved = false;
  let move: (distance: number) => void;
  const end = listenDrag(handle.el, {
    start(event) {
      from = event.clientX;
      hasMoved = false;
      move = options.start();
    },
    move(event) {
      hasMoved = true;
      // The page of a designer may be scaled.
      move((event.clientX - from) / (owner.box().width / owner.el.offsetWidth || 1));
    },
    end: () => hasMoved && options.end(),
  });
  owner.child(handle);
  return { handle, end };
}
