/** A whole number within the bounds; the default stands in for one that is missing, zero or no number. */
export function boundedNumber(value: unknown, standard: number, least: number, most = Number.MAX_SAFE_INTEGER): number {
  const given = Math.trunc(Number(value));
  return Math.min(Math.max(Number.isFinite(given) && given !== 0 ? given : standard, least), most);
}
