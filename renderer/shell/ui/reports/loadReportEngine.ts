/*
 * Imports the workbook factory only when the engine is asked for, and wraps it with defaults for
 * this client.
 */
import type { ReportDatasetEntry, SpreadsheetOptions } from '../../../contracts/sheet';
import { loadOnce } from '../../core/loadOnce';
import { serverAddress } from '../../core/serverAddress';

/**
 * Workbooks of spreadsheet reports:
 *
 *   const createSheet = await loadReportEngine();
 *   const workbook = createSheet(element, { onUpdateData }, setting.config, setting.data.dataConfig);
 */
export const loadReportEngine = loadOnce(async () => {
  const { spreadsheet } = await import('../../../report/grid/workbook/factory');
  return (
    element: HTMLElement,
    options: Partial<SpreadsheetOptions>,
    template: unknown,
    datasets: readonly ReportDatasetEntry[],
    defaultParams?: Readonly<Record<string, string>>,
  ) => {
    // The caller's options are spread last and so override both defaults.
    const given = { serverAddress, renderArrow: false, ...options };
    const workbook = spreadsheet(element, given, template, datasets, defaultParams);
    // Without a template the workbook is returned unopened. Opening is not awaited, so callers get
    // the workbook before it has finished.
    if (template) void workbook.open();
    return workbook;
  };
});
