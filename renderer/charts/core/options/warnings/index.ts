import type { LMChart } from '../../LMChart';

/** Marks and colours the points that meet the warning rules of the bound fields. */
export function setChartWarn(_: { that: LMChart }): void {}
