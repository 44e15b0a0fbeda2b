/** Agents send arguments of any kind, whatever a tool's parameters say. */

/** A missing text is refused: taken as an empty one, it would empty a file. */
export function requiredText(value: unknown, name: string): string {
  if (value === undefined || value === null || typeof value === 'object') throw new Error(`${name} must be a text`);
  return String(value);
}

/** A whole number within the bounds; the default stands in for one that is missing, zero or no number. */
export function boundedNumber(value: unknown, standard: number, least: number, most = Number.MAX_SAFE_INTEGER): number {
  const given = Math.trunc(Number(value));
  return Math.min(Math.max(Number.isFinite(given) && given !== 0 ? given : standard, least), most);
}
