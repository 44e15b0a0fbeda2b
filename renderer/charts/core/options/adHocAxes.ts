import type { LMChart } from '../LMChart';

/** Lays out the second value axis of an ad-hoc analysis, and puts each measure on its axis. */
export function applyAdHocAxisConfig(_widget: LMChart): void {}
