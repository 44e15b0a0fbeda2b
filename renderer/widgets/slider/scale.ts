import { decimalsOf } from '../../kernel/numbers';

export interface Scale {
  min: number;
  max: number;
  step: number;
}

const tidy = (value: number, { min, step }: Scale): number =>
  Number(value.toFixed(Math.min(100, Math.max(decimalsOf(min), decimalsOf(step)))));

/** The nearest value that can be chosen: on the grid that counts from `min` in steps, or `max`, which may lie off it. */
export function toScale(value: number, scale: Scale): number {
  const { min, max, step } = scale;
  if (!(step > 0)) return Math.min(Math.max(value, min), max);
  const last = Math.floor((max - min) / step + 1e-9);
  const steps = Math.min(Math.max(Math.round((value - min) / step), 0), last);
  const onGrid = tidy(min + steps * step, scale);
  return Math.abs(max - value) < Math.abs(onGrid - value) || value > max ? max : onGrid;
}

/** The value so many steps away. From an end that lies off the grid the first step leads onto it. */
export function stepOnScale(value: number, steps: number, scale: Scale): number {
  const { min, max, step } = scale;
  const distance = step > 0 ? step : 1;
  const place = (value - min) / distance;
  const from = steps > 0 ? Math.floor(place + 1e-9) : Math.ceil(place - 1e-9);
  return toScale(Math.min(Math.max(min + (from + steps) * distance, min), max), scale);
}

/** The place of a value between the bounds, in percent. */
export function toPercent(value: number, { min, max }: Scale): number {
  return max > min ? Math.min(Math.max(((value - min) / (max - min)) * 100, 0), 100) : 0;
}
