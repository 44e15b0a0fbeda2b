import { lazy } from 'react';
import { lazyPart } from '../shell/core/lazyPart';
import './analysis/pageKind';

/** An analysis document as its readers see it. */
export const DocumentView = lazyPart(() => import('./analysis/DocumentView'));

/** Edits the title of a component: its text, its look, and the fields that it names. */
export const TitleDialog = lazy(() => import('./titles/TitleDialog').then((own) => ({ default: own.TitleDialog })));
