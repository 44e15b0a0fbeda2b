import type { Axis } from '../contracts';

export interface LineHit {
  /** -1 in the header. */
  index: number;
  /** Where the line begins, in the coordinates of the point. */
  start: number;
  size: number;
  /** Behind the last line, which is then the answer. */
  isBeyond: boolean;
}

/**
 * The row or column under a point of the view. `header` is the room of the row numbers or column letters; what lies
 * behind the frozen lines is scrolled by `offset`.
 */
export function lineUnderPoint(axis: Axis, frozen: number, header: number, offset: number, point: number): LineHit {
  const isScrolled = point >= header + axis.start(frozen);
  const first = isScrolled ? header - offset : header;
  if (point < header || point < first) return { index: -1, start: 0, size: header, isBeyond: false };
  const { index, start, size, beyond } = axis.at(point - first);
  return { index, start: first + start, size, isBeyond: beyond };
}
