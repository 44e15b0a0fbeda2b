interface Ratio {
  /** The value as it is shown. */
  shown: unknown;
  value: unknown;
  /** What the value is measured against. */
  reference: unknown;
  decimals?: unknown;
}

/** The share of a value in its reference, in percent; nothing where one of them is missing or the reference is 0. */
export function shareOf({ value, reference }: Pick<Ratio, 'value' | 'reference'>): number | undefined {
  const isMissing = [value, reference].some((number) => number === null || number === undefined || number === '');
  const share = isMissing ? Number.NaN : (Number(value) / Number(reference)) * 100;
  return Number.isFinite(share) ? share : undefined;
}

/** A value against its reference: 1 its share, 2 itself, anything else both. */
export function ratioText({ shown, value, reference, decimals }: Ratio, kind: unknown): string {
  const number = shareOf({ value, reference });
  const share = number === undefined ? '-' : `${number.toFixed(Number(decimals) || 0)}%`;
  const own = String(shown ?? '-');
  if (Number(kind) === 1) return share;
  return Number(kind) === 2 || number === undefined ? own : `${own}(${share})`;
}
