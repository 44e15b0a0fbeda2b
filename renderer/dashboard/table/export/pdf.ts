import { type PdfPage, writePdf } from '../../../platform/output/pdfPages';
import type { Range } from '../model/spans';
import { drawPage } from './drawPage';
import { type ExportSnapshot, heightOf } from './snapshot';

/** A4 in points, upright, and what stays free on each side. */
const [SHORT_SIDE, LONG_SIDE] = [595.28, 841.89];
const PDF_MARGIN = 28;

/** Finer pictures only make the file larger. */
const DOTS_PER_POINT = 200 / 72;
const SHARPEST = 2;

/** The rows of each page, and how the table lies on it. */
export interface PdfPlan {
  pages: Range[];
  isLandscape: boolean;
  /** Points for each pixel. */
  scale: number;
}

/** Each page repeats the header. A row that is higher than a page has one of its own. */
export function splitPdfRows(snapshot: ExportSnapshot): PdfPlan {
  const { model, columnWidths, headerHeight } = snapshot;
  const count = model.rows.length;
  const width = columnWidths.reduce((sum, own) => sum + own, 0);
  const header = headerHeight * model.headerRows.length;
  let height = header;
  for (let row = 0; row < count; row++) height += heightOf(snapshot, row);
  const isLandscape = width >= height;
  const [pageWidth, pageHeight] = isLandscape ? [LONG_SIDE, SHORT_SIDE] : [SHORT_SIDE, LONG_SIDE];
  const scale = Math.min(1, (pageWidth - 2 * PDF_MARGIN) / Math.max(1, width));
  const room = (pageHeight - 2 * PDF_MARGIN) / scale;
  const pages = [{ start: 0, end: 0 }];
  let used = header;
  for (let row = 0; row < count; row++) {
    const own = heightOf(snapshot, row);
    const page = pages.at(-1)!;
    if (used + own > room && page.end > page.start) {
      pages.push({ start: row, end: row + 1 });
      used = header + own;
    } else {
      page.end = row + 1;
      used += own;
    }
  }
  return { pages, isLandscape, scale };
}

/** The whole table as pages of a PDF. */
export async function writeTablePdf(snapshot: ExportSnapshot): Promise<Blob> {
  const { pages, isLandscape, scale } = splitPdfRows(snapshot);
  const sharpness = Math.min(SHARPEST, scale * DOTS_PER_POINT);
  const drawn: PdfPage[] = [];
  for (const page of pages) {
    const { picture, width, height } = await drawPage(snapshot, page, sharpness);
    drawn.push({ picture, x: PDF_MARGIN, y: PDF_MARGIN, width: width * scale, height: height * scale });
  }
  return writePdf(drawn, { unit: 'pt', format: 'a4', isLandscape });
}
