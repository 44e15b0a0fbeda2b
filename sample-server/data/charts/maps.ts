import type { ChartSample } from './sample';

/** Maps and statistics. */
export const maps: readonly ChartSample[] = [];
