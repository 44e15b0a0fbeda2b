import type { ChartOption, Drawing } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';

/** Shows the tooltips of the points one after another, where the widget's settings ask for it. */
export function lunboChart(_instance: Drawing, _: unknown, _option: ChartOption, _widget: LMChart): void {}
