import type { LMChart } from '../LMChart';

/** Sets or removes the gradients that an author chose for single series. */
export function setChartColor(_: { that: LMChart }): void {}

/** Colours the series from the palette of the chart. */
export function setColor(_: { that: LMChart; customNewColor?: unknown }): void {}
