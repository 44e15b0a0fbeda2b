import type { LMChart } from '../../charts/core/LMChart';
import type { FilterControl, LayoutContainer } from '../../contracts/dashboard';

/** A widget of a running dashboard. Containers and filter controls answer more than the others. */
export type RuntimeWidget = LMChart & Partial<LayoutContainer> & Partial<FilterControl>;

export type RuntimeWidgets = Record<string, RuntimeWidget>;
