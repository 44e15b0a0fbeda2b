import type { PointEvent } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';

/** What a click on a drawn point offers. */
export const chart_event = {
  createBtn(_widget: LMChart, _point: PointEvent): void {},

  resizeRemove(_element: HTMLElement): void {},
};
