import type { ChartSample } from './sample';

/** Lines, areas, pies, points and dials. */
export const lines: readonly ChartSample[] = [];
