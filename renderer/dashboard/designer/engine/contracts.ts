import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import type { PickedData } from '../../../contracts/data';
import type { DesignerOptions } from '../../../contracts/designer';
import type { Json } from '../../../contracts/widget';
import type { Template } from '../left/templates';

/** What the page of the designer hands to it, beside what all designers get. */
export interface DashboardDesignerOptions extends DesignerOptions {
  /** Leaves out the centre of ready-made dashboards. */
  hideTemplateCenter?: boolean;
  /** Gives the catalogue of these dashboards. */
  onCustomTemplates?(): Promise<{ customTemplates: Template[] }>;
  /** Below which address the folder "customTemplates" lies; "/static" at first. */
  customTemplatePath?: string;
  /** Gives a dashboard in the whole style of a theme. Only those without a visual theme have such styles. */
  restyle?(
    config: DashboardConfig,
    theme: Json,
  ): Promise<{ success?: boolean; config?: DashboardConfig; message?: string }>;
  /** The kinds of data that authors can add, with the words for each. Without them: rows that they type. */
  dataSet?: { id: number; value: string }[];
  /** The page's dialog in which data sheets are chosen. `submit` gets the whole choice. */
  pickData?(chosen: readonly DataSource[], submit: (picked: (PickedData | DataSource)[]) => void): void;
}
