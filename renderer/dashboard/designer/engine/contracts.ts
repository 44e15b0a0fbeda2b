import type { DesignerOptions } from '../../../contracts/designer';

/** What the page of the designer hands to it, beside what all designers get. */
export interface DashboardDesignerOptions extends DesignerOptions {
  /** Leaves out the centre of ready-made dashboards. */
  hideTemplateCenter?: boolean;
}
