export interface Scale {
  min: number;
  max: number;
  step: number;
}

const decimals = (value: number): number => {
  const [digits = '', exponent = '0'] = String(value).split('e');
  return Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent));
};

/** The nearest value on the grid that counts from `min` in steps, within the bounds. */
export function toScale(value: number, { min, max, step }: Scale): number {
  if (!(step > 0)) return Math.min(Math.max(value, min), max);
  const last = Math.floor((max - min) / step + 1e-9);
  const steps = Math.min(Math.max(Math.round((value - min) / step), 0), last);
  return Number((min + steps * step).toFixed(Math.min(100, Math.max(decimals(min), decimals(step)))));
}

/** The place of a value between the bounds, in percent. */
export function toPercent(value: number, { min, max }: Scale): number {
  return max > min ? Math.min(Math.max(((value - min) / (max - min)) * 100, 0), 100) : 0;
}
