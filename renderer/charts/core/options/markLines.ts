import type { LMChart } from '../LMChart';

/** Draws the reference lines of `extensions.referenceLines`. */
export function setMarkLine(_: { that: LMChart }): void {}
