/**
 * Where groups begin among items in order, such as the rows of a table. There may be very many, so a group is only the
 * place of its first item.
 */

/** By item the outermost level at which it differs from the one before. `isSame` compares an item with that one. */
export function breaksOf(count: number, levels: number, isSame: (item: number, level: number) => boolean): Int32Array {
  const breaks = new Int32Array(count);
  for (let item = 1; item < count; item++) {
    let level = 0;
    while (level < levels && isSame(item, level)) level++;
    breaks[item] = level;
  }
  return breaks;
}

/** The first items of the groups, and behind them the count of all items. */
export function startsWhere(count: number, isStart: (item: number) => boolean): Int32Array {
  const starts: number[] = [];
  for (let item = 0; item < count; item++) if (item === 0 || isStart(item)) starts.push(item);
  return Int32Array.from([...starts, count]);
}

/** The place among the starts of the group that an item is in. */
export function groupAt(starts: Int32Array, item: number): number {
  let [low, high] = [0, starts.length - 2];
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (starts[middle]! <= item) low = middle;
    else high = middle - 1;
  }
  return low;
}
