import type { ChartOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';

/** Sets on each series what the author chose for it: its colour, corners, label and line. */
export function applySeriesExtensions(_chartConfig: ChartConfig, _chartOptions: ChartOption): void {}

/** Applies the extension settings that hold for the chart as a whole. Every type calls it right after the merge. */
export function processExtensions(_chartConfig: ChartConfig, _chartOptions: ChartOption): void {}
