import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';

/** The places at which boxes are caught, in rising order: x of upright lines, y of level ones. */
export interface Lines {
  x: readonly number[];
  y: readonly number[];
}

/** The line at which something was caught, on each axis. */
export interface Snap {
  x?: number;
  y?: number;
}

export const NO_LINES: Lines = { x: [], y: [] };

const rising = (places: number[]): number[] => [...new Set(places)].sort((a, b) => a - b);

/** Edges and middles of boxes, and guides. */
export function linesOf(boxes: readonly Box[], guides: { horizontal: number[]; vertical: number[] }): Lines {
  const bounds = boxes.map((box) => boundsOf([box]));
  return {
    x: rising([...bounds.flatMap(({ x, width }) => [x, x + width / 2, x + width]), ...guides.vertical]),
    y: rising([...bounds.flatMap(({ y, height }) => [y, y + height / 2, y + height]), ...guides.horizontal]),
  };
}

/** By how much the nearest of some edges has to move to lie on a line within reach, and on which. */
export function snapTo(
  edges: readonly number[],
  lines: readonly number[],
  reach: number,
): { by: number; line?: number } {
  let best: { by: number; line?: number } = { by: 0 };
  let least = reach;
  for (const edge of edges) {
    const place = firstFrom(lines, edge);
    for (const line of [lines[place - 1], lines[place]]) {
      if (line === undefined || Math.abs(line - edge) > least) continue;
      if (best.line !== undefined && Math.abs(line - edge) === least) continue;
      least = Math.abs(line - edge);
      best = { by: line - edge, line };
    }
  }
  return best;
}

/** Where the first line at or beyond a place stands in the list. */
function firstFrom(lines: readonly number[], place: number): number {
  let [low, high] = [0, lines.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (lines[middle]! < place) low = middle + 1;
    else high = middle;
  }
  return low;
}
