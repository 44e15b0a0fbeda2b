import type { LMChart } from '../LMChart';
import { createTooltip } from './defaultTooltip';

/** The tooltip that the author wrote, or the one with all values of the hovered point. */
export function setCustomTooltip({ that }: { that: LMChart }): void {
  createTooltip(that.dataHandler, that.dataConfig, that.chartOptions, that);
}
