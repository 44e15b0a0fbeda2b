import type { LMChart } from '../../charts/core/LMChart';
import type { FilterControl, LayoutContainer } from '../../contracts/dashboard';
import type { LMDashboard } from './LMDashboard';

/** A widget of a running dashboard. Containers and filter controls answer more than the others. */
export type RuntimeWidget = LMChart & Partial<LayoutContainer> & Partial<FilterControl>;

/** The dashboard in which a widget runs. */
export const dashboardOf = ({ $parent }: LMChart): LMDashboard | undefined => $parent as LMDashboard | undefined;

export type RuntimeWidgets = Record<string, RuntimeWidget>;
