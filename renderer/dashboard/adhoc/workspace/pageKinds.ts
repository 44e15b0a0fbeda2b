import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';

/** What designer and viewer of an analysis must know of a kind of page. Its view is the business of each of them. */
export interface PageKindEntry<Config> {
  label: string;
  tone: string;
  createConfig(): Config;
  /** Whether a page with this configuration shows the component page. */
  uses(config: Config, componentPageId: string): boolean;
  /** Brings the configuration in line with components and data sets that have changed: the same record when nothing has. */
  follow?(config: Config, pages: AdHocPage[], dataSets: AdHocDataSet[] | null): Config;
}
