import type { RefObject } from 'react';
import type { AdHocDataSet, AdHocPage, DeviceMode, PageKind } from '../../../contracts/workspace';
import { PAGE_KINDS } from '../../../documents';
import { type LazyPart, lazyPart } from '../../../shell/core/lazyPart';

/** What the designer hands to the page of any kind. A page is made anew for each id. */
export interface DesignerPageProps<Kind extends PageKind = PageKind> {
  page: Extract<AdHocPage, { pageKind: Kind }>;
  /** Of the whole analysis, in the order of their tabs. */
  componentPages: readonly Extract<AdHocPage, { pageKind: 'component' }>[];
  dataSets: readonly AdHocDataSet[];
  dataSetsLoading: boolean;
  onAddData(): void;
  /** For pages that take the keys of steps themselves. */
  onUndo(): void;
  onRedo(): void;
  /** For pages that are laid out for each device: the one on show, and nothing when they go. */
  onDevice(mode: DeviceMode | undefined): void;
  /** For what the page does before unsaved work is put aside: it hands on what is still being typed. */
  finishing: RefObject<(() => void) | undefined>;
  /** Opens the page of a component. */
  onEditComponent(pageId: string): void;
  /** Changes with the same key that follow each other are one step back: while they come quickly, or always. */
  onConfigChange(config: Extract<AdHocPage, { pageKind: Kind }>['config'], key?: string, joins?: 'always'): void;
}

type DesignerPage = LazyPart<DesignerPageProps>;

const PAGES: Record<PageKind, DesignerPage> = {
  component: lazyPart(() => import('./component/ComponentPage')) as unknown as DesignerPage,
  dashboard: lazyPart(() => import('./dashboard/DashboardPage')) as unknown as DesignerPage,
  analysis_document: lazyPart(
    () => import('../../../documents/analysis/designer/DocumentPage'),
  ) as unknown as DesignerPage,
};

/** Nothing for a kind that only newer clients know. */
export const designerPageOf = (kind: PageKind): DesignerPage | undefined => PAGES[kind];

/** Whether a page can wait behind another one. One that listens to the keys of the whole window can't. */
export const staysOpen = (kind: PageKind): boolean => kind === 'component';

/** The kinds that authors can add. */
export const OFFERED_KINDS = Object.keys(PAGE_KINDS) as PageKind[];
