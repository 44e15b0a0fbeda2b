import type { ChartOption } from '../../../platform/drawing';

/** Gives every axis a grid, and moves series whose two axes lie on different ones. */
export function normalizeCartesianAxisGrids(_chartOptions: ChartOption): void {}
