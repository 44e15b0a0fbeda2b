import type { DataSource } from '../../../contracts/dashboard';
import type { PickedData } from '../../../contracts/data';
import type { DesignerOptions } from '../../../contracts/designer';

/** What the page of the designer hands to it, beside what all designers get. */
export interface DashboardDesignerOptions extends DesignerOptions {
  /** Leaves out the centre of ready-made dashboards. */
  hideTemplateCenter?: boolean;
  /** The kinds of data that authors can add, with the words for each. Without them: rows that they type. */
  dataSet?: { id: number; value: string }[];
  /** The page's dialog in which data sheets are chosen. `submit` gets the whole choice. */
  pickData?(chosen: readonly DataSource[], submit: (picked: (PickedData | DataSource)[]) => void): void;
}
