import { turned } from '../../runtime/layout/angles';
import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import type { Point } from '../view/Stage';
import type { Moved } from './move';
import { type Lines, NO_LINES, type Snap, snapTo } from './snap';

/** Which sides of a frame the hand holds: -1 left or top, 1 right or bottom, 0 neither. */
export interface Grip {
  x: -1 | 0 | 1;
  y: -1 | 0 | 1;
}

/** No widget gets smaller. One that is already, stays so. */
const LEAST = 16;

interface ResizeRules {
  keepsRatio?: boolean;
  lines?: Lines;
  reach?: number;
}

/** Boxes after the pointer has pulled one grip of their frame so far. The sides across from it stay in place. */
export function resize(start: readonly Box[], grip: Grip, travel: Point, rules: ResizeRules = {}): Moved {
  const { keepsRatio = false, lines = NO_LINES, reach = 0 } = rules;
  const frame = start.length === 1 ? start[0]! : boundsOf(start);
  const pulled = turned(travel, -frame.rotate);
  const caught: Snap = {};
  const along = (axis: 'x' | 'y', side: 'width' | 'height'): number => {
    const size = frame[side];
    let way = pulled[axis];
    // The sides of a turned frame run along no line.
    if (grip[axis] !== 0 && frame.rotate === 0 && !keepsRatio) {
      const edge = frame[axis] + (grip[axis] > 0 ? size : 0) + way;
      const { by, line } = snapTo([edge], lines[axis], reach);
      way += by;
      caught[axis] = line;
    }
    // Either side of a turned member may run along the axis.
    const sideOf = (box: Box) => (start.length > 1 && box.rotate ? Math.min(box.width, box.height) : box[side]);
    const least = Math.max(...start.map((box) => Math.min(1, LEAST / sideOf(box))));
    return Math.max(least, (size + grip[axis] * way) / size);
  };
  let [across, down] = [along('x', 'width'), along('y', 'height')];
  if (keepsRatio) {
    const factor = grip.x === 0 ? down : grip.y === 0 ? across : Math.max(across, down);
    const least = Math.max(...start.map(({ width, height }) => Math.min(1, LEAST / Math.min(width, height))));
    across = Math.max(factor, least);
    down = across;
  }
  const grown = { x: frame.width * (across - 1), y: frame.height * (down - 1) };
  const shift = turned({ x: (grip.x * grown.x) / 2, y: (grip.y * grown.y) / 2 }, frame.rotate);
  const middle = { x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 };
  const boxes = start.map((box) => {
    const [width, height] = sizeOf(box, start.length === 1 ? 0 : box.rotate, across, down);
    const from = { x: box.x + box.width / 2 - middle.x, y: box.y + box.height / 2 - middle.y };
    const x = middle.x + shift.x + from.x * across - width / 2;
    const y = middle.y + shift.y + from.y * down - height / 2;
    return { ...box, x, y, width, height };
  });
  return { boxes, lines: caught };
}

/** A turned member of a group grows by as much as the group does along its own sides. */
function sizeOf({ width, height }: Box, rotate: number, across: number, down: number): [width: number, height: number] {
  const angle = (rotate * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [width * Math.hypot(cos * across, sin * down), height * Math.hypot(sin * across, cos * down)];
}
