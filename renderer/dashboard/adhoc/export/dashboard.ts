/*
 * Turns a live dashboard into a download: a workbook with the data of its widgets, or a PDF with a
 * picture of its canvas. Both refuse when there is no dashboard, and wait for its answers before
 * they read the widgets. In the workbook, a widget that fails loses its own sheet but keeps a row
 * in the summary. The PDF may put another page on the same dashboard for a while, so it first
 * notes what was shown.
 */
import type { LMChart } from '../../../charts/core/LMChart';
import type { Dashboard, DashboardConfig, DashboardWidget } from '../../../contracts/dashboard';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { writePdf } from '../../../platform/output/pdfPages';
import { workbookFile } from '../../../platform/workbook';
import { showMeanwhile } from '../../phone/showMeanwhile';
import { choiceRows, choicesFor } from '../../runtime/toolbar/choices';
import { capture } from '../../runtime/toolbar/exports';
import { bindingOfPage } from '../query/binding';
import { shownTable } from '../query/exportTable';
import { DEFAULT_CHART_DATA_ROWS } from '../query/request';
import { t } from '../texts';
import {
  createWorkbook,
  makeWorksheetName,
  populateDashboardSummarySheet,
  type SummaryRow,
  writeDataSheet,
} from './sheets';

interface DashboardExport {
  /** Nothing while it is still being made. */
  dashboard: Dashboard | undefined;
  /** That of its page. */
  name: string;
  fileName?: string;
  /** On a phone the page for large screens: a table that is scrolled there would lack columns on paper. */
  designed?: DashboardConfig;
  /** Say what its components are called, and which data sets they ask. */
  pages?: readonly AdHocPage[];
  dataSets?: readonly AdHocDataSet[];
}

const partsOf = ({ canvas, layout, charts }: DashboardConfig) => ({ canvas, layout, charts });

/**
 * An empty file name counts as none, and the name of the page is used.
 */
const fileNameOf = ({ fileName, name }: DashboardExport) => sanitizeFileName(fileName || name, t('dashboard'));

/** A widget that has fields, and is no control. */
const hasData = (widget: DashboardWidget): widget is LMChart & DashboardWidget => {
  const { definitions, dataHandler } = widget as LMChart;
  // The test for a control comes first, so that its data handler is never asked for fields.
  return !definitions.isFilterChart && dataHandler.bindMeasures.length + dataHandler.bindDimensions.length > 0;
};

/** Saves what the widgets of a dashboard show as a workbook, with a sheet for each, and one that says what is missing. */
export async function exportDashboardExcel(request: DashboardExport): Promise<void> {
  const { dashboard, name, pages = [], dataSets = [] } = request;
  if (!dashboard) throw new Error(t('notLoaded'));
  await dashboard.answered();
  const workbook = await createWorkbook();
  // Added first to lead the workbook, and filled last, when the results are known. Its name is
  // taken from the start, so a component with the same title gets a suffix.
  const summary = workbook.addWorksheet(t('contents'));
  const taken = new Set([t('contents')]);
  const results: SummaryRow[] = [];
  const choices = new Map<string, ReturnType<typeof choicesFor>>();
  for (const widget of Object.values(dashboard.charts).filter(hasData)) {
    const page = pages.find(({ id }) => id === widget.extensions.adHocSource?.pageId);
    const binding = page?.pageKind === 'component' ? bindingOfPage(page.config, dataSets) : undefined;
    const title = page?.name || widget.container.title?.text || t('componentOf', { id: widget.id });
    // The data set that the page is bound to wins over the one noted in the widget. With neither,
    // the summary gets an empty text.
    const own = { name: title, dataSetId: String(binding?.dataSetId ?? widget.dataConfig.data_id ?? '') };
    const sheet = workbook.addWorksheet(makeWorksheetName(title, taken));
    try {
      const table = widget.dataHandler.error ? undefined : shownTable(widget.dataHandler);
      // No rows alone is no failure: such a table is lost only while the widget shows its error.
      // Otherwise it gets a sheet and counts 0 rows.
      const isLost = !table || (table.rows.length === 0 && widget.errorContainer.el.checkVisibility());
      if (isLost) throw new Error(widget.errorContainer.el.textContent?.trim());
      await writeDataSheet(sheet, table);
      // An answer with exactly as many rows as the limit is also marked as cut, since more rows
      // can't be ruled out.
      const isCut = widget.getData().data.length >= DEFAULT_CHART_DATA_ROWS;
      const status = isCut ? t('doneCut', { count: DEFAULT_CHART_DATA_ROWS }) : t('done');
      results.push({ ...own, rowCount: table.rows.length, status });
      choices.set(sheet.name, choicesFor(dashboard, widget));
    } catch (error) {
      // The sheet was added before its table was read, so it has to go again. Its name is freed
      // for a later component with the same title.
      workbook.removeWorksheet(sheet.id);
      taken.delete(sheet.name);
      results.push({ ...own, rowCount: 0, status: (error as Error).message || t('notExported') });
    }
  }
  if (results.length === 0) {
    results.push({ name: t('dashboardData'), dataSetId: '', rowCount: 0, status: t('nothingToExport') });
  }
  populateDashboardSummarySheet(summary, name, results, choiceRows(choices));
  downloadBlob(await workbookFile(workbook), `${fileNameOf(request)}.xlsx`);
}

/** Saves the whole canvas as a PDF with one page of its size. */
export async function exportDashboardPdf(request: DashboardExport): Promise<void> {
  const { dashboard, designed } = request;
  if (!dashboard) throw new Error(t('notLoaded'));
  await dashboard.answered();
  const write = async () => {
    // Measured only when the file is written, so that the size is that of the designed page where
    // there is one.
    const { offsetWidth: width, offsetHeight: height } = dashboard.mainEl.el;
    const picture = await capture(dashboard, 'jpeg');
    return writePdf([{ picture, width, height }], {
      unit: 'px',
      format: [width, height],
      isLandscape: width >= height,
    });
  };
  // Read before the designed page is put in, as this is what goes back afterwards.
  const { canvas, v2Layout: layout, v2Charts: charts } = dashboard;
  const shown = { canvas, layout, charts };
  const turn = (isForFile: boolean) => dashboard.update(isForFile ? partsOf(designed!) : shown);
  const file = await (designed ? showMeanwhile(dashboard, turn, write) : write());
  downloadBlob(file, `${fileNameOf(request)}.pdf`);
}
