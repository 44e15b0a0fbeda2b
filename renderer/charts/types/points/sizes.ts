/**
 * The diameters of bubbles: their areas are to each other as the values. What would be too small to be seen gets the
 * least, and equal values the middle.
 */
export function sizesOf(values: readonly unknown[], [least, most]: readonly [number, number]): number[] {
  const numbers = values.map(Number);
  if (numbers.every((value) => Object.is(value, numbers[0]))) return numbers.map(() => (least + most) / 2);
  const largest = numbers.reduce((one, other) => Math.max(one, other || 0), 0);
  return numbers.map((value) => Math.max(least, most * Math.sqrt(Math.max(0, value / largest) || 0)));
}
