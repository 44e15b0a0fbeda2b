import type { AdHocDataSet, AdHocPage, PageKind } from '../../../contracts/workspace';

/** What designer and viewer of an analysis must know of a kind of page. Its view is the business of each of them. */
export interface PageKindEntry<Config> {
  /** In the language of the moment. */
  readonly label: string;
  tone: string;
  createConfig(): Config;
  /** A stored configuration with all its parts; the same record when it has them. */
  read?(stored: unknown): Config;
  /** Whether a page with this configuration shows the component page. */
  uses(config: Config, componentPageId: string): boolean;
  /** Brings the configuration in line with components and data sets that have changed: the same record when nothing has. */
  follow?(config: Config, pages: AdHocPage[], dataSets: AdHocDataSet[] | null): Config;
}

export type ConfigOf<Kind extends PageKind> = Extract<AdHocPage, { pageKind: Kind }>['config'];

/** All kinds, each with its line: the compiler names those that are missing. */
export type PageKinds = { readonly [Kind in PageKind]: PageKindEntry<ConfigOf<Kind>> };

const kinds = new Map<string, PageKindEntry<never>>();

/** Each kind adds itself where its configuration is defined. `PAGE_KINDS` (`renderer/documents`) has them all. */
export function registerPageKind<Kind extends PageKind>(
  kind: Kind,
  entry: PageKindEntry<ConfigOf<Kind>>,
): PageKindEntry<ConfigOf<Kind>> {
  kinds.set(kind, entry as PageKindEntry<never>);
  return entry;
}

export const pageKindOf = (kind: string): PageKindEntry<AdHocPage['config']> | undefined =>
  kinds.get(kind) as PageKindEntry<AdHocPage['config']> | undefined;
