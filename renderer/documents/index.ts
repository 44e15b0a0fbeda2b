import { lazy } from 'react';
import './analysis/pageKind';

/** An analysis document as its readers see it. */
export const DocumentView = lazy(() => import('./analysis/DocumentView'));
