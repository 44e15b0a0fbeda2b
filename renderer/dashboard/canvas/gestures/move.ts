import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import type { Point } from '../view/Stage';
import { type Lines, NO_LINES, type Snap, snapTo } from './snap';

export interface Moved {
  boxes: Box[];
  /** The lines at which the boxes were caught. */
  lines: Snap;
}

/** Boxes after the pointer has gone so far on the page. */
export function move(start: readonly Box[], travel: Point, lines: Lines = NO_LINES, reach = 0): Moved {
  const { x, y, width, height } = boundsOf(start);
  const along = (from: number, size: number, way: number, list: readonly number[]) => {
    const edges = [from, from + size / 2, from + size].map((edge) => edge + way);
    return snapTo(edges, list, reach);
  };
  const across = along(x, width, travel.x, lines.x);
  const down = along(y, height, travel.y, lines.y);
  return {
    boxes: start.map((box) => ({ ...box, x: box.x + travel.x + across.by, y: box.y + travel.y + down.by })),
    lines: { x: across.line, y: down.line },
  };
}
