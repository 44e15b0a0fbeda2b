import { lazy } from 'react';
import { dashboardKind } from '../dashboard/adhoc/dashboards/pageConfig';
import type { PageKinds } from '../dashboard/adhoc/workspace/pageKinds';
import { componentKind } from '../dashboard/adhoc/workspace/pages';
import { lazyPart } from '../shell/core/lazyPart';
import { documentKind } from './analysis/pageKind';

/** What an analysis can have for pages, for its authors and its readers alike. */
export const PAGE_KINDS: PageKinds = {
  component: componentKind,
  dashboard: dashboardKind,
  analysis_document: documentKind,
};

/** An analysis document as its readers see it. */
export const DocumentView = lazyPart(() => import('./analysis/DocumentView'));

/** Edits the title of a component: its text, its look, and the fields that it names. */
export const TitleDialog = lazy(() => import('./titles/TitleDialog').then((own) => ({ default: own.TitleDialog })));
