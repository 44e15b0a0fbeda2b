/** Rows of one height need no search: the row after the one that the distance falls in, and that one's top and height. */
export function placeInEvenRows(
  first: number,
  end: number,
  distance: number,
  height: number,
): [next: number, top: number, height: number] {
  const passed = Math.max(0, Math.floor(distance / height));
  const count = Math.max(0, end - first);
  const top = Math.min(passed, Math.max(0, count - 1)) * height;
  return [Math.min(end, first + Math.min(passed, count) + 1), top, height];
}
