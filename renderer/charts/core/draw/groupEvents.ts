import type { PointEvent } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import type { ClickData } from './clickDialog';

/** Completes the values of a click on a grouped chart, whose points stand for two dimensions. */
export const setGroupEventData = (data: ClickData, _widget: LMChart, _point: PointEvent): ClickData => data;
