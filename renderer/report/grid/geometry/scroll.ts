import type { Axis } from '../contracts';

/** How far a sheet is scrolled, counted from the first column and row that aren't frozen. */
export class ScrollState {
  x = 0;
  y = 0;
  /** The first row and column that show below and beside the frozen ones. */
  ri = 0;
  ci = 0;
  /** The part of them that is scrolled out of view: 0 or less. */
  subOffsetX = 0;
  subOffsetY = 0;
  /** What was asked for last. */
  fx = 0;
  fy = 0;
  XDirection: 1 | -1 = 1;
  YDirection: 1 | -1 = 1;
  lastX = 0;
  lastY = 0;
}

/** The first line in view at a distance, and how much of it is out of view. */
function lineAtScroll(axis: Axis, frozen: number, distance: number): [index: number, hidden: number] {
  const first = axis.start(frozen);
  const { index, start } = axis.at(first + distance);
  return [Math.max(index, frozen), start - first - distance];
}

/** Whether the sheet has moved. */
export function scrollColumns(scroll: ScrollState, axis: Axis, frozen: number, x: number): boolean {
  scroll.XDirection = x >= scroll.fx ? 1 : -1;
  scroll.fx = x;
  if (x === scroll.x) return false;
  scroll.lastX = scroll.x;
  scroll.x = x;
  placeColumns(scroll, axis, frozen);
  return true;
}

export function scrollRows(scroll: ScrollState, axis: Axis, frozen: number, y: number): boolean {
  scroll.YDirection = y >= scroll.fy ? 1 : -1;
  scroll.fy = y;
  if (y === scroll.y) return false;
  scroll.lastY = scroll.y;
  scroll.y = y;
  placeRows(scroll, axis, frozen);
  return true;
}

/** Which lines show at the same distance, after lines or their sizes have changed. */
export function placeColumns(scroll: ScrollState, axis: Axis, frozen: number): void {
  [scroll.ci, scroll.subOffsetX] = lineAtScroll(axis, frozen, scroll.x);
}

export function placeRows(scroll: ScrollState, axis: Axis, frozen: number): void {
  [scroll.ri, scroll.subOffsetY] = lineAtScroll(axis, frozen, scroll.y);
}
