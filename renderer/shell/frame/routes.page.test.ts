/*
 * Installs the real routes, then looks up a viewer or a designer for each kind; a failure names
 * the kinds without one.
 */
import { expect, test } from 'vitest';
import type { ReportKind } from '../../kernel/reportKind';
import { designerOf } from '../../portal/my-analysis/designers';
import { setRoutes } from '../core/routes';
import { type ViewedKind, viewerOf } from '../ui/viewers';
import { routes } from './routes';

/**
 * The Record type makes the compiler ask for every kind, so a new one cannot be left out here.
 * Only the keys are used.
 */
const reports: Record<ReportKind, true> = { dashboard: true, adHoc: true, spreadsheet: true, html: true };
const opened: Record<ViewedKind, true> = { ...reports, form: true, datasheet: true };

test('whatever people open has its viewer, and each kind of report its designer', () => {
  setRoutes(routes);
  expect((Object.keys(opened) as ViewedKind[]).filter((kind) => !viewerOf(kind))).toEqual([]);
  expect((Object.keys(reports) as ReportKind[]).filter((kind) => !designerOf(kind, 1))).toEqual([]);
});
