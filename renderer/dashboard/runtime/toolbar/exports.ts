/** A dashboard on paper and in files. */

import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import type { TextKey } from '../../../charts/core/definition/Block';
import type { Dashboard } from '../../../contracts/dashboard';
import { captureElement } from '../../../platform/capture';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { drawingsIn, withFineDrawings } from '../../../platform/drawing';
import { writePicturePdf } from '../../../platform/output/pdfPages';
import { printableCopy, printFrame } from '../../../platform/output/printFrame';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { choicesFor } from './choices';
import { writeDashboardWorkbook } from './exportData';

const SCALE = 2;

type DashboardExport = 'picture' | 'pdf' | 'workbook';

const FAILURES: Record<DashboardExport, TextKey> = {
  picture: 'daochutupianshibai',
  pdf: 'daochupdfshibai',
  workbook: 'daochuexcelshibai',
};
const ENDINGS: Record<DashboardExport, string> = { picture: 'png', pdf: 'pdf', workbook: 'xlsx' };

/** Saves the dashboard as a file. Answers whether there is one; the user hears why there is none. */
export async function exportDashboard(dashboard: Dashboard, kind: DashboardExport): Promise<boolean> {
  try {
    const isWhole = await dashboard.answered();
    const file = await writers[kind](dashboard);
    if (!file) {
      LmMessage.warning(chartshow.t('meiyoushujukedaochu'));
      return false;
    }
    downloadBlob(file, `${sanitizeFileName(dashboard.options.downloadFileName)}.${ENDINGS[kind]}`);
    dashboard.trigger('toolbar_download');
    // A picture shows what is missing, a workbook just has a sheet less.
    if (!isWhole && kind === 'workbook') LmMessage.warning(chartshow.t('wenjianbuwanzheng'));
    return true;
  } catch (error) {
    console.error(`[Dashboard] ${chartshow.t(FAILURES[kind])}`, error);
    LmMessage.error(chartshow.t(FAILURES[kind]));
    return false;
  }
}

const writers: Record<DashboardExport, (dashboard: Dashboard) => Promise<Blob | undefined>> = {
  picture: (dashboard) => capture(dashboard, 'png'),
  pdf: async (dashboard) => writePicturePdf(await capture(dashboard, 'jpeg')),
  workbook: (dashboard) =>
    writeDashboardWorkbook(Object.values(dashboard.charts), (widget) => choicesFor(dashboard, widget)),
};

/** As much as paper can show of a page of many screens. */
const MOST_POINTS = 48_000_000;

/** On paper and in files a page is as its author laid it out, whatever a phone makes of it. */
const asDesigned = <Result>({ options }: Dashboard, work: () => Promise<Result>): Promise<Result> =>
  options.asDesigned?.(work) ?? work();

/** The whole canvas, also what is scrolled away, as finely as the picture is. */
export const capture = (dashboard: Dashboard, format: 'png' | 'jpeg'): Promise<Blob> =>
  asDesigned(dashboard, () => captureCanvas(dashboard, format));

async function captureCanvas(dashboard: Dashboard, format: 'png' | 'jpeg'): Promise<Blob> {
  const canvas = dashboard.mainEl.el;
  const style = getComputedStyle(canvas);
  // A page without a ground of its own stands on that of the client. Without any, JPEG files are black.
  const isClear = style.backgroundColor === 'rgba(0, 0, 0, 0)';
  const background = isClear ? style.getPropertyValue('--lm-surface-bg') : style.backgroundColor;
  const enough = Math.sqrt(MOST_POINTS / (canvas.offsetWidth * canvas.offsetHeight));
  const scale = format === 'jpeg' ? Math.min(SCALE, enough) : SCALE;
  return withFineDrawings(drawingsIn(canvas), SCALE, () =>
    captureElement(canvas, { format, scale, background, without: NOT_PRINTED }),
  );
}

const NOT_PRINTED = ['.no-print', `.${cssPrefix}-chart_toolbar`];

/** Opens the system's dialog. The page is as wide as the paper, however wide that is. */
export async function printDashboard(dashboard: Dashboard): Promise<void> {
  try {
    await dashboard.answered();
    await asDesigned(dashboard, () =>
      withFineDrawings(drawingsIn(dashboard.mainEl.el), SCALE, async () => {
        const { width = 0, height = 0 } = sizeOf(dashboard.mainEl.el);
        const root = dashboard.rootEl.el.cloneNode(false) as HTMLElement;
        const page = printableCopy(dashboard.mainEl.el, { without: NOT_PRINTED.join() });
        page.style.transform = '';
        root.replaceChildren(page);
        const css = `@page { margin: 8mm }
        html, body { height: auto; margin: 0; overflow: visible; background: none; print-color-adjust: exact }
        body > * { all: revert }
        body > .${cssPrefix}-dashboard { position: relative; display: block; width: ${width}px; height: ${height}px;
          overflow: visible; zoom: tan(atan2(100vw, ${width}px)) }`;
        await printFrame({ content: [root], css, title: dashboard.options.downloadFileName, withPageStyles: true });
      }),
    );
    dashboard.trigger('toolbar_print');
  } catch (error) {
    console.error(`[Dashboard] ${chartshow.t('dayinshibai')}`, error);
    LmMessage.error(chartshow.t('dayinshibai'));
  }
}

const sizeOf = ({ offsetWidth: width, offsetHeight: height }: HTMLElement) => ({ width, height });
