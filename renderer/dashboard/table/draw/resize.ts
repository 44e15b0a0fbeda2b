export const LEAST_COLUMN_WIDTH = 40;

/**
 * The widths after one column was asked to be so wide. A table that fills its place keeps its width: the others give or
 * take in proportion to what they can.
 */
export function resizedWidths(
  widths: readonly number[],
  column: number,
  wanted: number,
  keepsTotal: boolean,
): readonly number[] {
  const least = LEAST_COLUMN_WIDTH;
  if (!keepsTotal || widths.length < 2) return widths.with(column, Math.max(least, wanted));
  const current = widths[column]!;
  const others = widths.reduce((sum, width) => sum + width, -current);
  const room = others - least * (widths.length - 1);
  const width = Math.min(Math.max(least, wanted), Math.max(least, current + room));
  const growth = width - current;
  if (growth === 0 || (growth > 0 && room <= 0)) return widths;
  return widths.map((own, place) => {
    if (place === column) return width;
    const share = growth > 0 ? (own - least) / room : others === 0 ? 1 / (widths.length - 1) : own / others;
    return own - growth * share;
  });
}
