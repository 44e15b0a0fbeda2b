import type { LMChart } from '../LMChart';

/** Writes the author's label template on the points of the series that a type labels. */
export function setCustomLabel(_: { that: LMChart }): void {}
