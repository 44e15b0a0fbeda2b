import type { PrintOptions } from '../../../contracts/sheet';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { writePdf } from '../../../platform/output/pdfPages';
import { printFrame } from '../../../platform/output/printFrame';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { TemplateValues } from '../../grid/cells/templates';
import type { DataProxy } from '../../grid/model/DataProxy';
import type { ChartPicture } from '../../grid/view/charts/ChartsElement';
import { keepSheets, shownSheets } from '../keepSheets';
import { coverOf } from './cover';
import { layOutSheet, printSettingsOf } from './layout';
import { PagePainter, type RunPaper } from './pagePictures';
import { getPaperWH, isLandscape } from './settings';

/** "print" opens the system's dialog, "pdf" saves a file, the others give its address. */
export type PrintMode = 'print' | 'pdf' | 'pdfBlobUrl' | 'pdfDataUrl';

export interface PrintRequest {
  mode?: PrintMode;
  fileName?: string;
  /** What a sheet was asked with. */
  parameters(data: DataProxy): TemplateValues['$PARAM'];
  /** What floats over a sheet. */
  charts?(data: DataProxy): Promise<readonly ChartPicture[]>;
  /** What lies over the report on the screen. */
  watermark?: Element | null;
  /** Hears of each page that is done. */
  progress?(done: number, total: number): void;
  signal?: AbortSignal;
}

/**
 * The pages of several sheets, with the settings that the caller gives for all of them. Without any they lie on the paper
 * of the first, and each keeps its margins, rows and direction.
 */
export function layOutRun(
  sheets: readonly DataProxy[],
  settings?: PrintOptions,
  charts: readonly (readonly ChartPicture[])[] = [],
) {
  const run = settings ?? (sheets[0] && printSettingsOf(sheets[0]));
  const { owidth, oheight } = getPaperWH(run);
  const paper: RunPaper = { owidth, oheight, isLandscape: isLandscape(run) };
  const layouts = sheets.map((data, place) => {
    const own = settings ?? (data.printOptions || !run ? printSettingsOf(data) : run);
    return layOutSheet(data, { ...own, paper: run?.paper }, charts[place]);
  });
  return { layouts, paper };
}

/** Prints sheets or writes them as PDF. Where a mode gives an address, the caller gets it. */
export async function printSheets(
  sheets: readonly DataProxy[],
  settings: PrintOptions | undefined,
  request: PrintRequest,
): Promise<string | undefined> {
  const { mode = 'print', fileName } = request;
  const printed = shownSheets(sheets);
  const { pictures, paper } = await keepSheets(printed, () => paintSheets(printed, settings, request));
  const { owidth: width, oheight: height } = paper;
  if (mode === 'print') {
    await printPictures(pictures, paper, fileName);
    return undefined;
  }
  const pages = pictures.map((picture) => ({ picture, width, height }));
  const file = await writePdf(pages, { unit: 'px', format: [width, height], isLandscape: width > height });
  if (mode === 'pdfBlobUrl') return URL.createObjectURL(file);
  if (mode === 'pdfDataUrl') return dataUrlOf(file);
  downloadBlob(file, `${sanitizeFileName(fileName)}.pdf`);
  return undefined;
}

async function paintSheets(
  sheets: readonly DataProxy[],
  settings: PrintOptions | undefined,
  { parameters, watermark, charts, progress, signal }: PrintRequest,
): Promise<{ pictures: Blob[]; paper: RunPaper }> {
  const pictured = charts && (await Promise.all(sheets.map(charts)));
  const { layouts, paper } = layOutRun(sheets, settings, pictured);
  const pictures: Blob[] = [];
  const painter = new PagePainter(layouts, paper, parameters, watermark ? await coverOf(watermark, paper) : undefined);
  try {
    for (let number = 1; number <= painter.total; number++) {
      signal?.throwIfAborted();
      pictures.push(await painter.paint(number));
      progress?.(number, painter.total);
    }
  } finally {
    painter.release();
  }
  return { pictures, paper };
}

const PAGE = `${REPORT_PREFIX}-paper`;

async function printPictures(pictures: readonly Blob[], { owidth, oheight }: RunPaper, title?: string): Promise<void> {
  const addresses = pictures.map((picture) => URL.createObjectURL(picture));
  const content = addresses.map((address) => Object.assign(new Image(), { src: address, className: PAGE }));
  const css = `@page { size: ${owidth}px ${oheight}px; margin: 0 }
    body { margin: 0 }
    .${PAGE} { display: block; width: ${owidth}px; height: ${oheight - 0.5}px; break-after: page }
    .${PAGE}:last-child { break-after: auto }`;
  try {
    await printFrame({ content, css, title, isPictures: true });
  } finally {
    // The frame has decoded them; some browsers come back while their dialog is still open.
    setTimeout(() => addresses.forEach(URL.revokeObjectURL), 60_000);
  }
}

const dataUrlOf = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
