/** A size in percent, as the drawing library takes it: "30%" for 30 and for "30". */
export function toPct<Fallback>(value: unknown, fallback: Fallback): string | Fallback {
  if (typeof value === 'string' && /\d\s*%\s*$/.test(value)) return value.trim();
  const isNumber = (typeof value === 'string' && value.trim() !== '') || typeof value === 'number';
  return isNumber && Number.isFinite(Number(value)) ? `${Number(value)}%` : fallback;
}

/** The number of a size in percent, which may have its sign. */
export const percentOf = (value: unknown, fallback: number): number => {
  const number = value === null || value === '' ? Number.NaN : Number.parseFloat(String(value));
  return Number.isFinite(number) ? number : fallback;
};
