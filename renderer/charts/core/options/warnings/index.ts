import type { OptionTarget } from '../target';
import { warnColor, warnLabel } from './paint';
import { summarizeWarnings } from './summary';

/** Marks and colours the points that meet the warning rules of the bound fields. */
export function setChartWarn({ that }: { that: OptionTarget }): void {
  const summary = summarizeWarnings(that);
  if (!summary) return;
  if (that.SET_WARN) {
    that.SET_WARN(summary);
    return;
  }
  warnColor(that, summary.color);
  warnLabel(that, summary.label);
}
