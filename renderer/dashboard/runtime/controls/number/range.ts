/** Both ends of a range of numbers; an open one is null. */
export type NumberPair = readonly [low: number | null, high: number | null];

/** A saved number; nothing for an empty or unreadable one, which is no zero. */
export function numberOf(value: unknown): number | null {
  const isWritten = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isWritten && Number.isFinite(Number(value)) ? Number(value) : null;
}

/** "3,5" are two ends, "3" alone is both. */
export function readPair(text: string): NumberPair | undefined {
  const [low, high = low] = text.split(',').map(numberOf);
  return low == null && high == null ? undefined : [low ?? null, high ?? null];
}
