import { downloadBlob } from '../../../platform/download';
import { drawingsIn, withFineDrawings } from '../../../platform/drawing';
import { workbookFile } from '../../../platform/workbook';
import type { ExportTableModel } from '../query/exportTable';
import { t } from '../texts';
import { addImageSheet, type ChartPicture, createWorkbook, writeDataSheet } from './sheets';

interface ComponentExport {
  table: ExportTableModel;
  /** Without its ending. */
  fileName: string;
  image?: ChartPicture;
}

/** Saves the data of a component as a workbook, with a picture of it. */
export async function exportAdHocComponentExcel({ table, fileName, image }: ComponentExport): Promise<void> {
  const workbook = await createWorkbook();
  await writeDataSheet(workbook.addWorksheet(t('component')), table);
  addImageSheet(workbook, image);
  downloadBlob(await workbookFile(workbook), `${fileName}.xlsx`);
}

/** Points of a picture for one pixel of the page. */
const SHARP = 2;

/**
 * A picture of the chart in an element, from all layers on which it is drawn; nothing where there is none. Waits until its
 * bars have grown to what they stand for.
 */
export async function captureChartImage(element: HTMLElement | null): Promise<ChartPicture | undefined> {
  return element ? withFineDrawings(drawingsIn(element), SHARP, async () => pictureOf(element)) : undefined;
}

function pictureOf(element: HTMLElement): ChartPicture | undefined {
  try {
    const layers = [...element.querySelectorAll('canvas')].filter(({ width, height }) => width > 0 && height > 0);
    const [first] = layers;
    if (!first) return undefined;
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(...layers.map(({ width }) => width));
    canvas.height = Math.max(...layers.map(({ height }) => height));
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    for (const layer of layers) context.drawImage(layer, 0, 0);
    const { offsetWidth, offsetHeight } = first;
    const base64 = canvas.toDataURL('image/png');
    return { base64, width: offsetWidth || first.width, height: offsetHeight || first.height };
  } catch (error) {
    console.warn('获取组件图表图片失败:', error);
    return undefined;
  }
}
