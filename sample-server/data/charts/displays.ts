import type { ChartSample } from './sample';

/** Display widgets, hierarchies and flows. */
export const displays: readonly ChartSample[] = [];
