import type { WidgetData } from '../../../contracts/dashboard';
import type { AdHocDataSet, AdHocPage, PageKind } from '../../../contracts/workspace';
import { DocumentView } from '../../../documents';
import { type LazyPart, lazyPart } from '../../../shell/core/lazyPart';
import type { ViewerProps } from '../../../shell/ui/viewers';

/** What the viewer of an analysis hands to the view of a page of any kind. Nobody can change anything there. */
export interface PageViewProps<Kind extends PageKind = PageKind>
  extends Pick<ViewerProps, 'id' | 'query' | 'permissions' | 'isPhone' | 'ref'> {
  page: Extract<AdHocPage, { pageKind: Kind }>;
  pages: readonly AdHocPage[];
  dataSets: readonly AdHocDataSet[];
  /** Brings the rows of the components. */
  widgetData: WidgetData;
}

type PageView = LazyPart<PageViewProps>;

const VIEWS: Record<PageKind, PageView> = {
  component: lazyPart(() => import('./ComponentView')) as unknown as PageView,
  dashboard: lazyPart(() => import('./DashboardPage')) as unknown as PageView,
  analysis_document: DocumentView as unknown as PageView,
};

/** Nothing for a kind that only newer clients know. */
export const viewOfKind = (kind: PageKind): PageView | undefined => VIEWS[kind];
